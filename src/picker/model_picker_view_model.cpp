/*
 * Keeps the picker's rows in step with the catalog, the selection, the payer and the prices, and
 * carries out what the user chooses. There are two stages: `readCatalog()` rebuilds `m_rows`, then
 * `update()` turns them into the items on show, and changes outside the catalog need just the
 * second. Both do nothing while the picker is closed, so `setOpen()` reads everything anew. Models
 * that aren't in the catalog are fetched by coroutines: `addAll()` for the recommended ones of the
 * category, `addChosen()` for one that the user picked.
 */
#include "picker/model_picker_view_model.h"

#include "billing/payment.h"
#include "billing/payment_texts.h"
#include "picker/model_picker_pricing.h"
#include "providers/read_model.h"

#include <algorithm>

ModelPickerViewModel::ModelPickerViewModel(
    FalCatalog &catalog, ChosenModels &models, Payment &payment, const ModelPickerPricing &pricing)
    : m_catalog(catalog)
    , m_models(models)
    , m_payment(payment)
    , m_pricing(pricing)
{
    connect(&catalog, &FalCatalog::changed, this, &ModelPickerViewModel::readCatalog);
    connect(&models, &ChosenModels::changed, this, &ModelPickerViewModel::update);
    connect(&payment.billing(), &BillingState::changed, this, &ModelPickerViewModel::update);
    connect(&pricing, &ModelPickerPricing::changed, this, &ModelPickerViewModel::update);
}

ModelPickerViewModel::~ModelPickerViewModel()
{
    // Destroying a `std::stop_source` doesn't request a stop, so it has to be done here.
    m_recommended.request_stop();
}

void ModelPickerViewModel::setOpen(bool open)
{
    if (open == m_open)
        return;
    m_open = open;
    if (open) {
        m_comparing = m_models.wanted().size() > 1;
        const std::optional<FalModel> asked = m_catalog.model(m_models.first().model.id);
        const std::optional<QString> kind = this->kind();
        // The kind shared by all wanted models comes first, then that of the first model. If
        // neither is a category on offer, the picker keeps the one it had.
        const QString wanted = kind ? *kind : asked ? asked->category : QString();
        if (std::ranges::any_of(FalCatalog::categories(), [&](const auto &each) { return each.id == wanted; }))
            m_category = wanted;
        // `m_open` is set by now, or this would return early. `addRecommended()` comes after it
        // because it works on the rows just read.
        readCatalog();
        addRecommended();
    } else {
        // This ends the background fetching alone. A model that the user chose has no stop token
        // and is still added after closing.
        m_recommended.request_stop();
        m_failed.clear();
    }
    Q_EMIT openChanged();
}

void ModelPickerViewModel::openAt(const QString &category)
{
    // Opening picks a category from the selection, so the one asked for has to be set afterwards.
    setOpen(true);
    setCategory(category);
}

void ModelPickerViewModel::setHasReferences(bool has)
{
    if (std::exchange(m_hasReferences, has) != has)
        update();
}

// The one kind that all chosen models are of.
std::optional<QString> ModelPickerViewModel::kind() const
{
    QSet<QString> kinds;
    for (const QString &key : m_models.wanted()) {
        // A model that is still being added has no catalog entry, so its kind is the one that
        // `choose()` noted in `m_adding`.
        const std::optional<FalModel> held = m_catalog.model(ModelPickerRow{.id = key}.modelID());
        kinds.insert(held ? held->category : m_adding.value(key));
    }
    return kinds.size() == 1 ? std::optional(*kinds.begin()) : std::nullopt;
}

QList<ChipChoice> ModelPickerViewModel::payers() const
{
    const BillingState &billing = m_payment.billing();
    // With just one way to pay there is nothing to choose between.
    if (!billing.hasGateway() || !billing.ownKeyAllowed())
        return {};
    const auto choice = [](Billing payer, const char *symbol) {
        return ChipChoice{.value = rawText(payer), .label = payerTitle(payer), .symbol = QLatin1String(symbol)};
    };
    return {choice(Billing::credits, "c.circle"), choice(Billing::ownKey, "key")};
}

QString ModelPickerViewModel::payer() const
{
    return rawText(m_payment.billing().current());
}

void ModelPickerViewModel::setPayer(const QString &payer)
{
    if (const auto picked = fromRawText<Billing>(payer))
        m_payment.billing().setPicked(*picked);
}

QString ModelPickerViewModel::payerNote() const
{
    return payerExplanation(m_payment.billing().current());
}

void ModelPickerViewModel::setComparing(bool comparing)
{
    if (comparing == m_comparing)
        return;
    m_comparing = comparing;
    const QList<ComparisonModel> chosen = m_models.chosenModels();
    // Leaving the comparison keeps the first of the chosen models. If there is none to keep, the
    // selection stays as it is.
    if (!comparing && m_models.wanted().size() > 1 && !chosen.isEmpty())
        m_models.chooseOnly(chosen.first());
    update();
}

QList<ChipChoice> ModelPickerViewModel::categories()
{
    QList<ChipChoice> choices;
    for (const FalCatalog::Category &category : FalCatalog::categories())
        choices.append({category.id, category.title});
    return choices;
}

void ModelPickerViewModel::setCategory(const QString &category)
{
    if (category == m_category)
        return;
    m_category = category;
    readCatalog();
    addRecommended();
}

void ModelPickerViewModel::readCatalog()
{
    // Nothing is lost by skipping this, since opening reads the catalog again.
    if (!m_open)
        return;
    m_rows.clear();
    for (const ModelPickerRow &row : ModelPickerRow::rows(m_category, FalCatalog::recommended(m_category), m_catalog.models())) {
        const std::optional<FalModel> held = m_catalog.model(row.modelID());
        const std::optional<ComparisonModel> model =
            held ? std::optional(ComparisonModel{.model = held->option()}) : std::nullopt;
        m_rows.append({row, model, ModelPickerRow::constraints(model ? &model->model : nullptr, m_category)});
    }
    update();
}

void ModelPickerViewModel::update()
{
    if (!m_open)
        return;
    QList<ModelPickerItem> items;
    for (const Row &row : std::as_const(m_rows))
        items.append(item(row));
    m_items.set(items);
    Q_EMIT changed();
}

ModelPickerItem ModelPickerViewModel::item(const Row &row) const
{
    const BillingState &billing = m_payment.billing();
    const QString id = row.row.id;
    const bool adding = m_adding.contains(id);
    // A model that is chosen already stays usable.
    const bool marked = m_models.wanted().contains(id);
    // Once the model is in the catalog its own option decides; until then the category does.
    const bool takesText = row.model ? !row.model->model.supportsReferences : m_category.startsWith(u"text-to-");
    const bool unpaid = !marked && billing.current() == Billing::credits && !billing.accepts(row.row.modelID());
    const bool blind = !marked && takesText && m_hasReferences;

    // One note is shown, the most pressing: a failure hides the payment problem, and that hides
    // the one about references.
    QString note = row.row.note;
    if (m_failed.contains(id))
        note = m_failed.value(id);
    else if (unpaid && billing.ownKeyAllowed())
        note = u"Needs your own fal.ai key; credits cannot pay for it yet"_s;
    else if (unpaid)
        note = u"Not available with credits yet"_s;
    else if (blind)
        note = u"Text-only; remove references to use it"_s;

    const std::optional<QString> price = m_pricing.text(row.row.modelID());
    // A missing price has three readings: still loading, not payable with credits, or just not
    // known.
    const QString unknown = m_pricing.busy() ? u"Loading price…"_s : unpaid ? u"Unavailable"_s : u"Price unavailable"_s;
    QStringList spoken{row.row.name};
    if (price)
        spoken += *price;
    return {.id = id,
        .name = row.row.name,
        .badge = row.row.badge.toUpper(),
        .price = price.value_or(unknown),
        .note = note,
        .failed = m_failed.contains(id),
        .constraints = row.constraints,
        .hint = row.row.hint,
        .spoken = (spoken + row.constraints).join(u", "_s),
        .marked = marked,
        .adding = adding,
        .available = !unpaid && !blind,
        .removable = row.row.removable};
}

int ModelPickerViewModel::firstChosen() const
{
    const QList<ModelPickerItem> &items = m_items.values();
    const auto chosen = std::ranges::find(items, true, &ModelPickerItem::marked);
    // Without a marked row this is 0 as well, so 0 alone doesn't tell that the first row is
    // chosen.
    return chosen == items.end() ? 0 : int(chosen - items.begin());
}

QString ModelPickerViewModel::summary() const
{
    const QStringList names = m_models.wantedNames();
    if (names.isEmpty())
        return u"Using no model"_s;
    return (names.size() > 1 ? u"Comparing "_s : u"Using "_s) + names.join(u", "_s);
}

const ModelPickerViewModel::Row *ModelPickerViewModel::find(const QString &id) const
{
    const auto row = std::ranges::find(m_rows, id, [](const Row &each) { return each.row.id; });
    return row == m_rows.end() ? nullptr : &*row;
}

void ModelPickerViewModel::choose(const QString &id)
{
    const Row *row = find(id);
    if (!row || !item(*row).available)
        return;
    // Copied, because a change of the catalog rebuilds `m_rows` and would leave `row` dangling.
    const ModelPickerRow chosen = row->row;
    const ComparisonModel model = row->model.value_or(ComparisonModel{.model = {.id = chosen.modelID()}});
    const std::optional<FalModel> held = m_catalog.model(model.model.id);
    // `rows()` gives a listing to each recommended model that the catalog lacks, and the user's
    // own models come from the catalog, so one of the two is there as long as `m_rows` is up to
    // date.
    const QString kind = held ? held->category : chosen.listing->category;
    const bool isMarked = m_models.wanted().contains(id);
    // A marked model can leave the comparison whatever its kind. One of another kind replaces the
    // selection: with two text-to-image models compared, choosing an image-to-video model leaves
    // that one alone.
    const bool joins = m_comparing && (isMarked || this->kind() == kind); // only models of one kind can be compared
    const bool isNew = !held && !m_adding.contains(id);
    // Noted before the selection changes, because `update()` and `kind()` read `m_adding` when
    // `ChosenModels` reports the change.
    if (isNew)
        m_adding.insert(id, kind);
    // Choosing a failed model again is the way to retry: its note goes, and as `addChosen()` took
    // it off `m_adding`, it counts as new.
    m_failed.remove(id);
    if (joins)
        m_models.selectModel(model, !isMarked);
    else
        m_models.chooseOnly(model);
    if (isNew)
        addChosen(chosen);
    update();
}

// Takes the row by value, since the coroutine runs on after `choose()` has returned and its local
// copy is gone.
QCoro::Task<> ModelPickerViewModel::addChosen(ModelPickerRow row)
{
    const auto [model, failure] = co_await m_whileAlive(readModel(*row.listing, m_payment.providerSession()));
    // Taken off before the catalog or the selection changes, so that rows rebuilt by that change
    // no longer show the model as being added.
    m_adding.remove(row.id);
    if (model) {
        m_catalog.add(*model);
    } else {
        m_failed.insert(row.id, failure);
        m_models.giveUp(row.id, u"Could not read %1's settings: %2"_s.arg(row.name, failure));
    }
    update();
}

void ModelPickerViewModel::addRecommended()
{
    // The old source is stopped before it is replaced, as assigning a new one wouldn't stop the
    // running `addAll()`. A fresh one is needed because a stop can't be taken back.
    m_recommended.request_stop();
    m_recommended = {};
    // `addAll()` works on its own copy, because each model it adds to the catalog can cause
    // `m_rows` to be rebuilt.
    QList<ModelPickerRow> missing;
    for (const Row &row : std::as_const(m_rows)) {
        if (row.row.listing)
            missing.append(row.row);
    }
    addAll(missing, m_recommended.get_token());
}

// One after another, and only while their kind is shown.
QCoro::Task<> ModelPickerViewModel::addAll(QList<ModelPickerRow> rows, std::stop_token stop)
{
    for (const ModelPickerRow &row : rows) {
        // Checked again for each row: while an earlier one was read, the user may have chosen this
        // one, and `addChosen()` is then in charge of it.
        if (m_adding.contains(row.id) || m_catalog.model(row.modelID()))
            continue;
        const auto [model, failure] = co_await m_whileAlive(readModel(*row.listing, m_payment.providerSession(), stop));
        // The category may have changed or the picker closed during the read, and the result is
        // then dropped.
        if (stop.stop_requested())
            co_return;
        if (model)
            m_catalog.add(*model); // or else whoever chooses it learns why
    }
}

void ModelPickerViewModel::remove(const QString &id)
{
    const Row *row = find(id);
    if (!row || !row->row.removable)
        return;
    const QString modelID = row->row.modelID();
    // The selection lets go of the model before the catalog does. Removable rows are built from
    // catalog models, so `row->model` is set here.
    if (m_models.wanted() == QSet{id})
        m_models.choose({});
    else
        m_models.selectModel(ComparisonModel(*row->model), false);
    m_catalog.remove(modelID);
}

QList<Choice> ModelPickerViewModel::menu(const QString &id)
{
    const Row *row = find(id);
    if (!row || !row->row.removable)
        return {};
    // The action holds the ID and not the row, and `remove()` looks it up again, as the rows may
    // have been rebuilt while the menu was open.
    return {
        {.title = u"Remove from My Models"_s, .action = [this, id] { remove(id); }, .symbol = u"xmark"_s, .destructive = true}};
}
