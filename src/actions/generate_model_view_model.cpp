/*
 * Keeps the models a panel can use, the chosen one and its setting chips in step with the draft,
 * the catalog and the billing. A change in one of these leads to update(), which rebuilds rows,
 * row, model and chips in that order, then lets read() fetch a listed model that the catalog
 * lacks. A fetched model goes into the catalog, whose change signal leads back to update(). The
 * chips' setters write to the draft alone, so a new value shows once the draft reports its change.
 */
#include "actions/generate_model_view_model.h"

#include "base/settings.h"
#include "billing/payment.h"
#include "composer/output_settings.h"
#include "providers/read_model.h"
#include "store/library_store.h"

GenerateModelViewModel::GenerateModelViewModel(const Shell &shell, Payment &payment, GenerateDraft &draft)
    : m_shell(shell)
    , m_payment(payment)
    , m_draft(draft)
{
    connect(&draft, &GenerateDraft::changed, this, &GenerateModelViewModel::update);
    connect(&shell.catalog, &FalCatalog::changed, this, &GenerateModelViewModel::update);
    connect(&payment.billing(), &BillingState::changed, this, &GenerateModelViewModel::update);
    update();
}

void GenerateModelViewModel::update()
{
    // The wanted row may be missing from the rows. A preferred row then stands in for it, but the
    // draft is left as it was, so the wanted one is taken up again when it returns.
    const QString &wanted = m_draft.choices().model;
    m_rows = GenerateModels::rows(m_draft.kind, m_shell.catalog);
    const auto chosen = std::ranges::find(m_rows, wanted, &ModelPickerRow::id);
    if (chosen != m_rows.end())
        m_row = *chosen;
    else if (!wanted.isEmpty() && wanted == m_unsuited)
        m_row.reset(); // the user chooses another, rather than this panel
    else
        m_row = GenerateModels::preferred(m_rows);
    m_model = m_row ? m_shell.catalog.model(m_row->modelID()) : std::nullopt;
    // Needs m_row and m_model from above, since the chips are those of that very model.
    m_settings = findSettings();
    // Comes before the signal, as it may set m_isReading or clear m_problem, and listeners should
    // see that too.
    read();
    Q_EMIT changed();
}

void GenerateModelViewModel::choose(const QString &rowID)
{
    m_shell.settings.set(modelKey(m_draft.kind), rowID);
    m_read.clear(); // choosing a model again tries again to read it
    m_unsuited.clear();
    m_draft.change([&](GenerateChoices &choices) {
        // A shape picked for one model may not exist in another, so it is dropped on a switch.
        // Picking the same model again keeps it.
        if (!choices.model.isEmpty() && choices.model != rowID)
            choices.shape.clear();
        choices.model = rowID;
    });
    // Runs even if the draft reports no change, so that picking the same row again retries the
    // read. If an update has already begun that read, m_read holds the row's id and nothing starts
    // twice.
    update();
}

void GenerateModelViewModel::read()
{
    // Stores the row's id and compares the one before it in a single step. Updates that leave the
    // row alone, such as a new count in the draft, therefore neither restart a read nor wipe its
    // problem.
    if (!m_row || std::exchange(m_read, m_row->id) == m_row->id)
        return;
    // The stop must be requested before the source is replaced: assigning a new source doesn't
    // stop those who hold a token of the old one.
    m_stop.request_stop();
    m_stop = {};
    m_isReading = false;
    m_problem.clear();
    if (!m_model && m_row->listing)
        read(*m_row->listing, m_stop.get_token());
}

// Takes its arguments by value, because m_row and m_stop can be replaced while it is suspended.
QCoro::Task<> GenerateModelViewModel::read(FalListing listing, std::stop_token stop)
{
    m_isReading = true;
    const auto [model, failure] = co_await m_whileAlive(readModel(listing, m_payment.providerSession(), stop));
    // Returns without touching m_isReading or m_problem, which by now belong to the row chosen
    // after this one.
    if (stop.stop_requested())
        co_return; // another one is chosen
    m_isReading = false;
    if (!model) {
        m_problem = u"Could not read %1's settings: %2"_s.arg(listing.name, failure);
        Q_EMIT changed();
        co_return;
    }
    const QString rowID = m_row ? m_row->id : QString();
    // True if the draft names this row, false if it was merely preferred. A preferred row that
    // drops out may be replaced silently, a chosen one may not.
    const bool wasChosen = rowID == m_draft.choices().model;
    if (wasChosen)
        m_unsuited = rowID; // until it is among the rows again
    // m_unsuited has to be set before this. If the new model turns out not to fit, update() finds
    // its row gone and leaves m_row empty instead of preferring another, which is what the next
    // check looks for.
    m_shell.catalog.add(*model);
    if (wasChosen && !m_row) {
        m_problem = (makesClip(m_draft.kind) ? u"%1 can't animate an image. Choose another model."_s
                                             : u"%1 can't edit an image. Choose another model."_s)
                        .arg(model->name);
    }
    Q_EMIT changed();
}

QString GenerateModelViewModel::title() const
{
    return m_row ? m_row->name : u"Select Model"_s;
}

QString GenerateModelViewModel::note() const
{
    if (!isOffered())
        return u"No model for this is available. Add one from the model picker in the composer."_s;
    if (m_isReading)
        return u"Reading this model's settings…"_s;
    return m_row ? m_row->note : QString();
}

QList<Choice> GenerateModelViewModel::menu()
{
    QList<Choice> choices;
    for (const ModelPickerRow &row : std::as_const(m_rows)) {
        const QString title = row.name + (row.badge.isEmpty() ? QString() : u"  ·  "_s + row.badge);
        // Captures the id by value: choose() leads to update(), which replaces m_rows and with it
        // the row referred to here.
        choices.append({.title = title, .action = [this, id = row.id] { choose(id); }, .selected = row == m_row});
    }
    return choices;
}

SettingChip GenerateModelViewModel::difference() const
{
    QList<ChipChoice> choices;
    for (const Variance variance : {Variance::subtle, Variance::noticeable, Variance::bold})
        choices.append({rawText(variance), label(variance)});
    const Variance chosen = m_draft.choices().difference;
    return {.shortText = label(chosen),
        .title = u"How different"_s,
        .choices = choices,
        .value = rawText(chosen),
        .set = [&draft = m_draft](const QString &value) {
            draft.change([&](GenerateChoices &choices) { choices.difference = *fromRawText<Variance>(value); });
        }};
}

QList<SettingChip> GenerateModelViewModel::findSettings() const
{
    const Asset *asset = m_shell.store.tables().assets.record(m_draft.itemID);
    if (!m_model || !asset)
        return {};
    QList<SettingChip> settings;
    if (m_draft.kind == GenerateKind::animate)
        settings.append(shape(*asset));
    if (m_draft.kind == GenerateKind::variation && m_model->maxCount > 1)
        settings.append(count());

    const bool creditsPay = m_payment.billing().creditsChosen();
    // The offers depend on the whole request, so one is built from the draft as it stands, with
    // the model and the way of paying.
    const GenerationRequest request = m_draft.choices().request(m_draft.kind, *asset, *m_model, {}, creditsPay);
    for (const OutputSettings::Offer &offer : OutputSettings::offers({*m_model}, request, creditsPay)) {
        settings.append(SettingChip::of(offer.setting, offer.value, [&draft = m_draft, field = offer.setting.field](auto &value) {
            draft.change([&](GenerateChoices &choices) { choices.options.insert(field, value); });
        }));
    }
    return settings;
}

static QString display(const ImageFormat &format)
{
    return OutputSettings::display(format);
}

SettingChip GenerateModelViewModel::shape(const Asset &image) const
{
    const QString same = u"Same as the image"_s;
    const FalModel::Sizing &sizing = m_model->sizing;
    SettingChip chip{.shortText = same, .title = u"Shape"_s};
    if (sizing.kind != FalModel::Sizing::Kind::aspect) {
        chip.tip = u"This model always keeps the shape of the image it starts from."_s;
        chip.fixed = true;
        return chip;
    }
    // A model that accepts an automatic ratio can follow the image by itself, whatever its other
    // ratios are.
    const bool adapts =
        std::ranges::any_of(FalModel::automaticRatios(), [&](const QString &ratio) { return sizing.values.contains(ratio); });
    const ImageFormat *nearest = ImageFormat::closest(image.width, image.height, {m_model->option()});
    const bool keeps = adapts || !m_model->reshapes(image.width, image.height);
    // The empty value stands for no choice. Its label promises the image's own shape only if the
    // model keeps it, and otherwise names the nearest format.
    chip.choices.append({QString(), keeps ? same : (nearest ? display(*nearest) : u"Nearest"_s) + u" · nearest to the image"_s});
    for (const ImageFormat &format : ImageFormat::all()) {
        // The nearest format is left out where the first choice already amounts to it. A model
        // that adapts lists it, since there the first choice means an automatic ratio.
        if (offersShape(*m_model, format.size) && (adapts || !nearest || format != *nearest))
            chip.choices.append({format.size, display(format)});
    }
    const QString &chosen = m_draft.choices().shape;
    // An empty shape matches the first choice. A stored shape that this model doesn't offer is
    // shown as that first choice too, while the draft keeps it.
    const auto shown = std::ranges::find(chip.choices, chosen, &ChipChoice::value);
    chip.value = shown == chip.choices.end() ? QString() : chosen;
    chip.shortText = shown == chip.choices.end() ? chip.choices.first().label : shown->label;
    chip.tip = u"The shape of the clip. Left alone it keeps the image's shape where this model can."_s;
    chip.set = [&draft = m_draft](const QString &size) { draft.change([&](GenerateChoices &choices) { choices.shape = size; }); };
    return chip;
}

SettingChip GenerateModelViewModel::count() const
{
    // Shows at most four: with a maxCount of 6 the choices are 1 to 4, and a stored count of 9
    // appears as 4. The clamp needs a maximum of at least 1, which findSettings() ensures by
    // asking only above 1.
    const qint64 most = std::min<qint64>(m_model->maxCount, 4);
    QList<ChipChoice> choices;
    for (qint64 each = 1; each <= most; ++each)
        choices.append({QString::number(each), QString::number(each)});
    const QString chosen = QString::number(std::clamp<qint64>(m_draft.choices().count, 1, most));
    return {.shortText = chosen,
        .title = u"Images"_s,
        .choices = choices,
        .value = chosen,
        .set = [&draft = m_draft](const QString &value) {
            draft.change([&](GenerateChoices &choices) { choices.count = value.toLongLong(); });
        }};
}

QString GenerateModelViewModel::reframing() const
{
    const Asset *asset = m_shell.store.tables().assets.record(m_draft.itemID);
    // Stays silent when the model offers the shape in the draft, because the result then follows
    // the user's own choice.
    if (m_draft.kind != GenerateKind::animate || !m_model || !asset || offersShape(*m_model, m_draft.choices().shape))
        return {};
    const auto ratios = m_model->reshapes(asset->width, asset->height);
    if (!ratios)
        return {};
    return u"%1 makes %2 clips. This image is another shape, so the clip will be reframed to fit. A model that lists no ratio, "
           "such as MiniMax H3 Max, keeps the image's shape."_s.arg(m_model->name, ratios->join(u" or "_s));
}
