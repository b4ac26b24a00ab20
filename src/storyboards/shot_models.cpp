/*
 * Finds the models that a film's stills and clips need, and has them read and priced. list()
 * builds the rows from the catalog, and row() and rowWithReferences() pick from them. prepare()
 * names the film; update() then collects the needed ids, asks for prices and starts read() for
 * models without settings. It runs again when the catalog, the billing, the sequences or the saved
 * references change.
 */
#include "storyboards/shot_models.h"

#include "actions/generate_kind.h"
#include "billing/payment.h"
#include "providers/read_model.h"
#include "store/library_store.h"
#include "storyboards/shot_requests.h"

ShotModels::ShotModels(const Shell &shell, Payment &payment)
    : m_shell(shell)
    , m_payment(payment)
{
    list();
    connect(&shell.catalog, &FalCatalog::changed, this, [this] {
        // The rows come first, because update() picks from them.
        list();
        update();
        Q_EMIT changed();
    });
    connect(&payment.billing(), &BillingState::changed, this, &ShotModels::update); // the prices are those of who pays
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & (LibraryTable::sequences | LibraryTable::savedReferences))
            update();
    });
}

void ShotModels::list()
{
    const QList<FalModel> models = m_shell.catalog.models();
    const auto rows = [&](const QString &category) {
        return ModelPickerRow::rows(category, FalCatalog::recommended(category), models);
    };
    m_painters = rows(u"text-to-image"_s);
    m_editors = rows(u"image-to-image"_s);
    m_cameras = GenerateModels::rows(GenerateKind::animate, m_shell.catalog);
}

std::optional<ModelPickerRow> ShotModels::row(ShotPart part, const Storyboard &plan) const
{
    const QList<ModelPickerRow> &rows = this->rows(part);
    const auto chosen = std::ranges::find(rows, plan.*field(part), &ModelPickerRow::modelID);
    // The preferred row also steps in when the plan names a model that is no longer among the
    // rows.
    return chosen == rows.end() ? GenerateModels::preferred(rows) : std::optional(*chosen);
}

std::optional<FalModel> ShotModels::modelOf(const std::optional<ModelPickerRow> &row) const
{
    return row ? m_shell.catalog.model(row->modelID()) : std::nullopt;
}

std::optional<FalModel> ShotModels::model(ShotPart part, const Storyboard &plan) const
{
    return modelOf(row(part, plan));
}

// Without a counterpart the model stays, and refuses the references itself.
std::optional<ModelPickerRow> ShotModels::rowWithReferences(const Storyboard &plan) const
{
    const std::optional<ModelPickerRow> row = this->row(ShotPart::still, plan);
    const std::optional<FalModel> model = modelOf(row);
    // A model that hasn't been read yet keeps its row too, as its options can't be asked.
    if (!model || model->option().supportsReferences)
        return row;
    // The counterpart is found by its exact name: for a row named "Some Model" it is the editor
    // named "Some Model Edit".
    const auto counterpart = std::ranges::find(m_editors, row->name + u" Edit"_s, &ModelPickerRow::name);
    return counterpart == m_editors.end() ? row : std::optional(*counterpart);
}

std::optional<FalModel> ShotModels::modelWithReferences(const Storyboard &plan) const
{
    return modelOf(rowWithReferences(plan));
}

void ShotModels::prepare(const QUuid &filmID)
{
    m_filmID = filmID;
    // With the list emptied, update() takes whatever the film needs for new and forgets the old
    // problems, so that a failed reading is tried again.
    m_needed.clear();
    update();
}

void ShotModels::update()
{
    const Tables &tables = m_shell.store.tables();
    const ClipSequence *film = tables.sequences.record(m_filmID);
    const std::optional<Storyboard> plan = film ? film->storyboard() : std::nullopt;
    if (!plan)
        return;
    QList<std::optional<ModelPickerRow>> rows{row(ShotPart::still, *plan), row(ShotPart::clip, *plan)};
    const bool hasReferences = std::ranges::any_of(
        plan->shots, [&](const StoryShot &shot) { return !stillReferences(tables, *film, *plan, shot).isEmpty(); });
    if (hasReferences)
        rows.append(rowWithReferences(*plan));
    rows.removeIf([](const auto &row) { return !row; });

    QStringList needed;
    for (const auto &row : std::as_const(rows))
        needed.append(row->modelID());
    const bool isOther = std::exchange(m_needed, needed) != needed;
    if (isOther)
        m_problems.clear();
    m_payment.spending().askForPrices(needed);
    for (const auto &row : std::as_const(rows)) {
        // read() enters the id before it first waits, so a model that stands twice in the list, as
        // one without a counterpart does, is read once. A failed one is left alone until the
        // needed models change or prepare() is called; otherwise each change in the library would
        // start it anew.
        if (row->listing && !m_reading.contains(row->modelID()) && !m_problems.contains(row->modelID()))
            read(*row->listing);
    }
    if (isOther)
        Q_EMIT changed();
}

// The listing is a copy, because the row it came from may be replaced during the wait.
QCoro::Task<> ShotModels::read(FalListing listing)
{
    m_reading.insert(listing.id);
    const auto [model, failure] = co_await m_whileAlive(readModel(listing, m_payment.providerSession()));
    m_reading.remove(listing.id);
    if (model) {
        m_shell.catalog.add(*model);
    } else {
        m_problems.insert(listing.id, u"Could not read %1's settings: %2"_s.arg(listing.name, failure));
        Q_EMIT changed();
    }
}

QString ShotModels::problem() const
{
    // Looks only at what is needed now, so a reading that failed for an earlier film isn't
    // reported for this one. The model for stills comes before the one for clips.
    const auto unread = std::ranges::find_if(m_needed, [this](const QString &id) { return m_problems.contains(id); });
    return unread == m_needed.end() ? QString() : m_problems.value(*unread);
}
