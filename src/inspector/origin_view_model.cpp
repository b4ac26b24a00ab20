#include "inspector/origin_view_model.h"

#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/lookups.h"
#include "store/prompt_improvements.h"

#include <QClipboard>
#include <QGuiApplication>

static bool isImported(const Generation &generation)
{
    return generation.status == QLatin1String("imported");
}

OriginViewModel::OriginViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &OriginViewModel::update);
}

void OriginViewModel::update()
{
    const Generation *generation = m_inspected.generation();
    m_makers.set(generation ? makersOf(*generation) : QList<DetailLine>());
    m_figures.set(generation ? figuresOf(*generation) : QList<DetailLine>());
    m_references.show(generation ? referencesOf(*generation) : QList<Link>());
    m_rewritten.clear();
    if (generation)
        updateRewrites(*generation);
    else
        m_rewrites.set({});
    Q_EMIT changed();
}

QString OriginViewModel::title() const
{
    const Generation *generation = m_inspected.generation();
    return !generation            ? QString()
        : isImported(*generation) ? QStringLiteral("Recovered from File")
                                  : QStringLiteral("Generation");
}

QList<DetailLine> OriginViewModel::makersOf(const Generation &generation) const
{
    const GenerationDetails &details = m_inspected.details();
    QList<DetailLine> lines;
    if (isImported(generation))
        lines.append({QStringLiteral("Made with"), generation.provider, {}});
    else
        lines.append({QStringLiteral("Paid with"), generation.paidWith(m_inspected.ownKeyAllowed()), {}});
    lines.append({QStringLiteral("Model"), m_shell.catalog.displayName(generation.model), generation.model});
    if (details.shot) {
        lines.append({QStringLiteral("Shot Set"), *details.shot,
            QStringLiteral("Made with the Shot Set tool: the same subject from the %1 camera angle.").arg(*details.shot)});
        if (details.cameraPosition)
            lines.append({QStringLiteral("Camera"), *details.cameraPosition,
                QStringLiteral("The camera position sent to the model, in place of a description.")});
        else
            lines.append({QStringLiteral("Camera"), QStringLiteral("Described in words"),
                QStringLiteral("This model was told the angle in the prompt below.")});
    }
    if (details.variance)
        lines.append({QStringLiteral("Variation"), label(*details.variance),
            QStringLiteral("Made with the Variation tool. ") + hint(*details.variance)});
    return lines;
}

QList<DetailLine> OriginViewModel::figuresOf(const Generation &generation) const
{
    QList<DetailLine> lines;
    if (generation.negativePrompt)
        lines.append({QStringLiteral("Negative"), *generation.negativePrompt, {}});
    if (!isImported(generation))
        lines.append({QStringLiteral("Created"), dateText(generation.createdAt, QStringLiteral("yMMMdjm")), {}});

    // Of clips and sounds, only some models take a seed.
    const bool picture = m_inspected.asset() && m_inspected.asset()->type() == MediaType::image;
    const std::optional<FalModel> model = generation.seed || picture ? std::nullopt : m_shell.catalog.model(generation.model);
    if (generation.seed)
        lines.append({QStringLiteral("Seed"), QString::number(*generation.seed), {}});
    else if (picture || (model && model->hasSeed))
        lines.append({QStringLiteral("Seed"), QStringLiteral("Not provided"), {}});

    if (!isImported(generation))
        lines.append({QStringLiteral("Cost"), generation.costDisplay(m_inspected.ownKeyAllowed()), {}});
    return lines;
}

QString OriginViewModel::prompt() const
{
    const Generation *generation = m_inspected.generation();
    return generation ? generation->prompt : QString();
}

void OriginViewModel::copyPrompt()
{
    if (const Generation *generation = m_inspected.generation())
        QGuiApplication::clipboard()->setText(generation->prompt);
}

void OriginViewModel::updateRewrites(const Generation &generation)
{
    const bool ownKeyAllowed = m_inspected.ownKeyAllowed();
    const auto withCost = [](const QString &text, const std::optional<QString> &cost) {
        return cost ? text + QStringLiteral(" · ") + *cost : text;
    };
    const QList<PromptImprovement> found = improvements(m_shell.store, generation, m_inspected.details().improvements);
    QList<DetailLine> lines;
    for (qsizetype i = 0; i < found.size(); ++i) {
        const QString heading = i > 0 ? QStringLiteral("Before improve %1").arg(i + 1)
            : found.size() > 1        ? QStringLiteral("Original prompt · improve 1")
                                      : QStringLiteral("Original prompt");
        lines.append({withCost(heading, found[i].costText(ownKeyAllowed)), found[i].from, {}});
    }
    m_rewrites.set(lines);
    if (!found.isEmpty()) {
        const QString times = found.size() > 1 ? QStringLiteral(" %1 times").arg(found.size()) : QString();
        m_rewritten = withCost(QStringLiteral("Improved with AI") + times, PromptImprovement::total(found, ownKeyAllowed));
    }
}

QString OriginViewModel::costNote() const
{
    const std::optional<GenerationCost> &cost = m_inspected.details().costRecord;
    return cost ? Spend::note(cost->note) : QString();
}

DetailLine OriginViewModel::took() const
{
    const Generation *generation = m_inspected.generation();
    if (!generation || !generation->generationDuration)
        return {};
    return {QStringLiteral("Took"), QString::number(*generation->generationDuration, 'f', 1) + QStringLiteral(" seconds"), {}};
}

QString OriginViewModel::parameters() const
{
    const Generation *generation = m_inspected.generation();
    const Asset *asset = m_inspected.asset();
    if (!generation || !asset)
        return {};
    try {
        return Spend::details(m_shell.store.requireLibrary().read(generation, &Generation::parametersJSON), asset->type(),
            m_inspected.ownKeyAllowed());
    } catch (const PeloraError &error) {
        return error.message();
    }
}

QString OriginViewModel::requestID() const
{
    const Generation *generation = m_inspected.generation();
    return generation && generation->providerRequestID ? QStringLiteral("Request: ") + *generation->providerRequestID : QString();
}

QList<Link> OriginViewModel::referencesOf(const Generation &generation) const
{
    const QList<ReferenceBinding> &names = m_inspected.details().referenceDetails;
    QList<Link> links;
    for (const ReferenceAsset *reference : ::references(m_shell.store.tables(), generation)) {
        const QString number = QString::number(reference->position + 1);
        const auto name = std::ranges::find(names, reference->assetID, &ReferenceBinding::assetID);
        QString label = number + QStringLiteral(" · @")
            + (name == names.end() ? QStringLiteral("Reference") + number : ReferenceBinding::handle(name->label));
        if (name != names.end() && name->role)
            label += QStringLiteral(" · ") + *name->role;
        links.append({int(links.size()), reference->assetID, label, label + QStringLiteral(" · File unavailable")});
    }
    return links;
}
