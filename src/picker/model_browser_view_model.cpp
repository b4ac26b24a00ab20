#include "picker/model_browser_view_model.h"

#include "base/task.h"
#include "billing/payment.h"
#include "model/built_in_models.h"
#include "picker/model_picker_view_model.h"
#include "providers/read_model.h"

#include <algorithm>

using namespace std::chrono_literals;

ModelBrowserViewModel::ModelBrowserViewModel(FalCatalog &catalog, Payment &payment)
    : m_catalog(catalog)
    , m_payment(payment)
{
    connect(&catalog, &FalCatalog::changed, this, &ModelBrowserViewModel::update);
}

ModelBrowserViewModel::~ModelBrowserViewModel()
{
    m_search.request_stop();
}

// Each time it begins anew.
void ModelBrowserViewModel::setOpen(bool open)
{
    if (open == m_open)
        return;
    m_open = open;
    m_category = FalCatalog::categories().first().id;
    m_query.clear();
    m_listings.clear();
    m_message.clear();
    m_problems.clear();
    update();
    startSearch();
    Q_EMIT openChanged();
}

QString ModelBrowserViewModel::introduction() const
{
    const QString text = u"Add the models you want in the composer."_s;
    return m_payment.billing().hasGateway() ? text + u" Each is paid for the way you choose under Pay With."_s : text;
}

QList<ChipChoice> ModelBrowserViewModel::categories()
{
    return ModelPickerViewModel::categories();
}

void ModelBrowserViewModel::setCategory(const QString &category)
{
    if (std::exchange(m_category, category) != category)
        startSearch();
}

void ModelBrowserViewModel::setQuery(const QString &query)
{
    if (std::exchange(m_query, query) != query)
        startSearch();
}

void ModelBrowserViewModel::startSearch()
{
    m_search.request_stop();
    m_search = {};
    m_loading = false;
    if (m_open)
        search(m_search.get_token());
    Q_EMIT changed();
}

// Waits until the user pauses, so that not every key asks the provider.
QCoro::Task<> ModelBrowserViewModel::search(std::stop_token stop)
{
    QList<FalListing> found;
    QString failure;
    try {
        co_await m_whileAlive(pause(300ms, stop));
        m_loading = true;
        Q_EMIT changed();
        found = co_await m_whileAlive(FalCatalog::search(m_category, m_query, 100, m_payment.providerSession(), stop));
    } catch (const std::exception &) {
        failure = messageOf(std::current_exception());
    }
    if (stop.stop_requested())
        co_return;
    m_loading = false;
    if (!failure.isEmpty()) {
        m_message = u"Could not load the model list: "_s + failure;
    } else {
        m_listings = found;
        m_message = found.isEmpty() ? u"No models match."_s : QString();
    }
    update();
}

void ModelBrowserViewModel::update()
{
    QList<ModelBrowserItem> items;
    for (const FalListing &listing : std::as_const(m_listings)) {
        const bool builtIn = std::ranges::any_of(::builtIn().all, [&](const FalModel &each) { return each.id == listing.id; });
        items.append({.id = listing.id,
            .name = listing.name,
            .summary = listing.summary,
            .problem = m_problems.value(listing.id),
            .builtIn = builtIn,
            .added = m_catalog.model(listing.id).has_value(),
            .adding = m_adding == listing.id});
    }
    m_items.set(items);
    Q_EMIT changed();
}

void ModelBrowserViewModel::add(const QString &id)
{
    const auto listing = std::ranges::find(m_listings, id, &FalListing::id);
    if (!canAdd() || listing == m_listings.end())
        return;
    m_adding = id;
    m_problems.remove(id);
    load(*listing);
    update();
}

// Goes on when the sheet is closed.
QCoro::Task<> ModelBrowserViewModel::load(FalListing listing)
{
    const auto [model, failure] = co_await m_whileAlive(readModel(listing, m_payment.providerSession()));
    m_adding.clear();
    if (model)
        m_catalog.add(*model);
    else
        m_problems.insert(listing.id, failure);
    update();
}
