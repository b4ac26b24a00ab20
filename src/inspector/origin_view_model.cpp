/*
 * Tells how the inspected item was generated: by what, with which figures and references, and how
 * its prompt was rewritten. Each change of the inspection refills the lists from the item's
 * generation, or empties them if it has none, and then emits changed(). The single texts aren't
 * stored but read from the current generation when asked for, except the line about rewriting,
 * which is put together along with its list.
 */
#include "inspector/origin_view_model.h"

#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/lookups.h"
#include "store/prompt_improvements.h"
#include "ui/isolated.h"

#include <QClipboard>
#include <QGuiApplication>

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
    // Cleared first, because updateRewrites() sets it only if it finds improvements; otherwise the
    // text of the item before would stay.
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
    return !generation ? QString() : generation->isImported() ? u"Recovered from File"_s : u"Generation"_s;
}

QList<DetailLine> OriginViewModel::makersOf(const Generation &generation) const
{
    const GenerationDetails &details = m_inspected.details();
    QList<DetailLine> lines;
    // An imported generation names its recorded provider, as nothing was paid for it here.
    if (generation.isImported())
        lines.append({u"Made with"_s, generation.provider, {}});
    else
        lines.append({u"Paid with"_s, generation.paidWith(m_inspected.ownKeyAllowed()), {}});
    // The third text is the model's own ID, kept beside the display name.
    lines.append({u"Model"_s, m_shell.catalog.displayName(generation.model), generation.model});
    // The shot's angle was either sent as a camera position or written into the prompt. The second
    // row tells which, by whether a position was recorded.
    if (details.shot) {
        lines.append({u"Shot Set"_s, *details.shot,
            u"Made with the Shot Set tool: the same subject from the %1 camera angle."_s.arg(*details.shot)});
        if (details.cameraPosition)
            lines.append(
                {u"Camera"_s, *details.cameraPosition, u"The camera position sent to the model, in place of a description."_s});
        else
            lines.append({u"Camera"_s, u"Described in words"_s, u"This model was told the angle in the prompt below."_s});
    }
    if (details.variance)
        lines.append({u"Variation"_s, label(*details.variance), u"Made with the Variation tool. "_s + hint(*details.variance)});
    return lines;
}

QList<DetailLine> OriginViewModel::figuresOf(const Generation &generation) const
{
    QList<DetailLine> lines;
    if (generation.negativePrompt)
        lines.append({u"Negative"_s, *generation.negativePrompt, {}});
    // Imported generations get neither this row nor the cost.
    if (!generation.isImported())
        lines.append({u"Created"_s, dateText(generation.createdAt, u"yMMMdjm"_s), {}});

    // Of clips and sounds, only some models take a seed.
    const bool picture = m_inspected.asset() && m_inspected.asset()->type() == MediaType::image;
    // The catalog is asked only if its answer matters: a recorded seed or a picture already
    // settles whether there is a row.
    const std::optional<FalModel> model = generation.seed || picture ? std::nullopt : m_shell.catalog.model(generation.model);
    // A seed of 42 shows "42", and an image without one shows "Not provided". A clip or sound
    // without one gets that row only if its model is in the catalog and takes a seed.
    if (generation.seed)
        lines.append({u"Seed"_s, QString::number(*generation.seed), {}});
    else if (picture || (model && model->hasSeed))
        lines.append({u"Seed"_s, u"Not provided"_s, {}});

    if (!generation.isImported())
        lines.append({u"Cost"_s, generation.costDisplay(m_inspected.ownKeyAllowed()), {}});
    return lines;
}

QString OriginViewModel::prompt() const
{
    const Generation *generation = m_inspected.generation();
    return generation ? generation->prompt : QString();
}

void OriginViewModel::copyPrompt()
{
    // Without a generation the clipboard keeps what it has.
    if (const Generation *generation = m_inspected.generation())
        QGuiApplication::clipboard()->setText(generation->prompt);
}

void OriginViewModel::updateRewrites(const Generation &generation)
{
    const bool ownKeyAllowed = m_inspected.ownKeyAllowed();
    // The cost is optional, and without one the text stands alone, with no separator left over.
    const auto withCost = [](const QString &text, const std::optional<QString> &cost) {
        return cost ? text + u" · "_s + *cost : text;
    };
    const QList<PromptImprovement> found = improvements(m_shell.store, generation, m_inspected.details().improvements);
    QList<DetailLine> lines;
    for (qsizetype i = 0; i < found.size(); ++i) {
        // A single improvement has the heading "Original prompt". Of three, the headings are
        // "Original prompt · improve 1", "Before improve 2" and "Before improve 3". Each row shows
        // the text from which that improvement started.
        const QString heading = i > 0 ? u"Before improve %1"_s.arg(i + 1)
            : found.size() > 1        ? u"Original prompt · improve 1"_s
                                      : u"Original prompt"_s;
        lines.append({withCost(heading, found[i].costText(ownKeyAllowed)), found[i].from, {}});
    }
    m_rewrites.set(lines);
    // One improvement gives "Improved with AI", three give "Improved with AI 3 times", each
    // followed by the total cost if there is one.
    if (!found.isEmpty()) {
        const QString times = found.size() > 1 ? u" %1 times"_s.arg(found.size()) : QString();
        m_rewritten = withCost(u"Improved with AI"_s + times, PromptImprovement::total(found, ownKeyAllowed));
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
    // Without a recorded duration the line is empty in all its parts. Otherwise it has one
    // decimal: 12.34 becomes "12.3 seconds".
    if (!generation || !generation->generationDuration)
        return {};
    return {u"Took"_s, QString::number(*generation->generationDuration, 'f', 1) + u" seconds"_s, {}};
}

QString OriginViewModel::parameters() const
{
    const Generation *generation = m_inspected.generation();
    const Asset *asset = m_inspected.asset();
    // Both are needed: the parameters come from the generation, and how they are told depends on
    // the type of the asset.
    if (!generation || !asset)
        return {};
    try {
        // The JSON is read from the library only when this text is asked for, and reading can
        // fail. The error's message then stands where the parameters would.
        return Spend::details(m_shell.store.requireLibrary().read(generation, &Generation::parametersJSON), asset->type(),
            m_inspected.ownKeyAllowed());
    } catch (const PeloraError &error) {
        return error.message();
    }
}

QString OriginViewModel::requestID() const
{
    const Generation *generation = m_inspected.generation();
    // The request ID is optional even for a generation that is there, and without one the text is
    // empty.
    return generation && generation->providerRequestID ? u"Request: "_s + *generation->providerRequestID : QString();
}

QList<Link> OriginViewModel::referencesOf(const Generation &generation) const
{
    const QList<ReferenceBinding> &names = m_inspected.details().referenceDetails;
    QList<Link> links;
    for (const ReferenceAsset *reference : ::references(m_shell.store.tables(), generation)) {
        // Positions count from 0, the labels from 1.
        const QString number = QString::number(reference->position + 1);
        // Names are matched by asset, not by position, so if one asset is used twice, both rows
        // get its first name.
        const auto name = std::ranges::find(names, reference->assetID, &ReferenceBinding::assetID);
        // Without a recorded name the reference at position 0 becomes "1 · @Reference1". A
        // recorded role is added after the name.
        QString label = number + u" · @"_s
            + (name == names.end() ? u"Reference"_s + number : isolated(ReferenceBinding::handle(name->label)));
        if (name != names.end() && name->role)
            label += u" · "_s + *name->role;
        // The second text repeats the label, so a reference that is gone can still be matched with
        // its mention in the prompt.
        links.append({int(links.size()), reference->assetID, label, label + u" · File unavailable"_s});
    }
    return links;
}
