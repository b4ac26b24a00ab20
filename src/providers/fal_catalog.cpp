/*
 * Keeps the models in an immutable snapshot behind an atomic pointer. Readers take the current
 * snapshot and copy from it, while each change builds a new list of added models, stores it in the
 * settings, swaps the snapshot and then emits the signal. Models from the network take the same
 * way: a listing is loaded, its schema is turned into a model, and add() puts it in. Built-in
 * models come first in every snapshot and aren't stored, and the code that separates the added
 * ones relies on that.
 */
#include "providers/fal_catalog.h"

#include "base/settings.h"
#include "model/built_in_models.h"
#include "model/fal_schema.h"

#include <QPointer>

#include <algorithm>

static const auto modelsKey = u"falModels.v2"_s;
static const auto unreadableKey = u"falModels.v2.unreadable"_s;
static const auto readerKey = u"falReaderVersion"_s;
// Raised when FalSchema learns to read more, so that added models gain from it.
static constexpr int readerVersion = 5;

static bool isBuiltIn(const QString &id)
{
    const QList<FalModel> &models = builtIn().all;
    return std::any_of(models.begin(), models.end(), [&](const FalModel &model) { return model.id == id; });
}

FalCatalog::Models::Models(const QList<FalModel> &added)
    : all(builtIn().all + added)
{
    // Backwards, because a later insertion replaces an earlier one: where an id occurs twice, the
    // first place wins.
    for (qsizetype i = all.size() - 1; i >= 0; --i)
        places.insert(all[i].id, i);
}

// The pointer leads into this snapshot, so the caller must hold the snapshot for as long as it
// uses the result.
const FalModel *FalCatalog::Models::find(const QString &id) const
{
    const auto place = places.constFind(id);
    return place == places.cend() ? nullptr : &all[*place];
}

FalCatalog::FalCatalog(Settings &settings, QObject *parent)
    : QObject(parent)
    , m_settings(settings)
{
    QList<FalModel> added;
    if (auto stored = settings.get<QList<FalModel>>(modelsKey))
        added = *std::move(stored);
    else if (const QJsonValue unreadable = settings.value(modelsKey); !unreadable.isUndefined())
        settings.setValue(unreadableKey, unreadable); // the next change replaces the list
    // A model that was added once and is built in now would otherwise be listed twice. The stored
    // list keeps it until the next change.
    added.removeIf([](const FalModel &model) { return isBuiltIn(model.id); });
    m_models = std::make_shared<const Models>(added);
}

std::optional<FalModel> FalCatalog::model(const QString &id) const
{
    // Holding the pointer keeps the snapshot alive until the model is copied, even if a change
    // swaps in another meanwhile.
    const std::shared_ptr<const Models> models = m_models;
    const FalModel *found = models->find(id);
    return found ? std::optional(*found) : std::nullopt;
}

QList<FalModel> FalCatalog::models() const
{
    return m_models.load()->all;
}

// Of models that may not be in the catalog.
static const QHash<QString, QString> &listedNames()
{
    static const QHash<QString, QString> names = [] {
        QHash<QString, QString> names{
            {"gpt-image-1.5", "GPT Image 1.5"}, {"gpt-image-1", "GPT Image 1"}, {"gpt-image-1-mini", "GPT Image Mini"}};
        QList<FalListing> listings;
        for (const FalCatalog::Category &category : FalCatalog::categories())
            listings += FalCatalog::recommended(category.id);
        listings += FalCatalog::cutOutTools() + FalCatalog::upscaleTools() + QList{FalCatalog::cameraTool()};
        for (const FalListing &listing : listings) {
            // The first name for an id stays, so the three above take precedence over the
            // listings, and recommended models over the tools.
            if (!names.contains(listing.id))
                names.insert(listing.id, listing.name);
        }
        return names;
    }();
    return names;
}

QString FalCatalog::displayName(const QString &id) const
{
    const std::shared_ptr<const Models> models = m_models;
    if (const FalModel *found = models->find(id))
        return found->name;
    const QString prefix = u"fal-ai/"_s;
    // An unknown id is shown itself, without the prefix: "fal-ai/some/model" becomes "some/model".
    return listedNames().value(id, id.startsWith(prefix) ? id.mid(prefix.size()) : id);
}

QList<FalModel> FalCatalog::added() const
{
    return models().mid(builtIn().all.size());
}

// Serves adding, replacing and removing, the last with an empty replacement. A replaced model
// moves to the end of the list.
void FalCatalog::replace(const QString &id, const QList<FalModel> &replacement)
{
    QList<FalModel> added = this->added();
    added.removeIf([&](const FalModel &model) { return model.id == id; });
    added += replacement;
    m_settings.set(modelsKey, added);
    // Swapped before the signal, so that whoever answers it by calling models() gets the new list.
    m_models = std::make_shared<const Models>(added);
    Q_EMIT changed();
}

void FalCatalog::add(const FalModel &model)
{
    // A second model with a built-in id would be stored and listed, but find() would never reach
    // it.
    if (!isBuiltIn(model.id))
        replace(model.id, {model});
}

// A built-in id isn't among the added models, so its model stays; changed() is emitted all the
// same.
void FalCatalog::remove(const QString &id)
{
    replace(id, {});
}

QCoro::Task<> FalCatalog::provide(FalListing listing, ProviderSession session, std::stop_token stop)
{
    // This is checked only before the wait. If two calls for one id overlap, both load it, and the
    // later add() replaces the earlier model.
    if (model(listing.id))
        co_return;
    const FalModel read = co_await m_whileAlive(load(listing, session, stop));
    add(read);
}

QCoro::Task<> FalCatalog::rereadIfStale(ProviderSession session)
{
    // Without a stored version it counts as 0, so everything is read again.
    if (m_settings.get<int>(readerKey).value_or(0) >= readerVersion)
        co_return;
    bool complete = true;
    // The loop needs a list of its own, since add() replaces the catalog's during it. Each model
    // read moves to the end, so when all succeed they are back in their old order.
    const QList<FalModel> old = added();
    for (const FalModel &model : old) {
        const FalListing listing{.id = model.id, .name = model.name, .category = model.category, .summary = model.summary};
        try {
            const FalModel read = co_await m_whileAlive(load(listing, session));
            if (this->model(model.id)) // else the user has removed it meanwhile
                add(read);
        } catch (const PeloraError &) {
            // The model keeps its earlier reading and the others go on. The version isn't stored
            // then, so the next run reads all of them again, including those that succeeded now.
            complete = false;
        } catch (const Cancelled &) {
            co_return; // the application is closing
        }
    }
    if (complete)
        m_settings.set(readerKey, readerVersion);
}

// Only the schema comes from the network. Name, category and summary are passed on from the
// listing, which is how a model that is read again keeps them.
QCoro::Task<FalModel> FalCatalog::load(FalListing listing, ProviderSession session, std::stop_token stop)
{
    const QUrl url =
        ProviderHTTP::address(session.hosts.web, u"/api/openapi/queue/openapi.json"_s, {{u"endpoint_id"_s, listing.id}});
    const HttpRequest request{.url = url};
    const QJsonObject document = co_await ProviderHTTP::sendForObject(request, session, stop);
    co_return FalSchema::model(listing.id, listing.name, listing.category, listing.summary, document);
}

QCoro::Task<QList<FalListing>> FalCatalog::search(
    QString category, QString query, int limit, ProviderSession session, std::stop_token stop)
{
    QList<std::pair<QString, QString>> items{
        {u"limit"_s, QString::number(limit)}, {u"status"_s, u"active"_s}, {u"category"_s, category}};
    // A blank query is left out, and the request then lists the category without a search term.
    if (const QString words = query.trimmed(); !words.isEmpty())
        items.append({u"q"_s, words});
    const HttpRequest request{.url = ProviderHTTP::address(session.hosts.api, u"/v1/models"_s, items)};
    const QJsonObject reply = co_await ProviderHTTP::sendForObject(request, session, stop);

    QList<FalListing> listings;
    for (const QJsonValue &entry : reply[u"models"].toArray()) {
        const QString id = entry[u"endpoint_id"].toString();
        const QJsonValue about = entry[u"metadata"];
        // An entry without an id or metadata is skipped, so there may be fewer listings than the
        // reply has entries. A missing name falls back to the id, a missing category to the one
        // asked for; the badge stays empty.
        if (!id.isEmpty() && about.isObject())
            listings.append({.id = id,
                .name = about[u"display_name"].toString(id),
                .category = about[u"category"].toString(category),
                .summary = about[u"description"].toString()});
    }
    co_return listings;
}
