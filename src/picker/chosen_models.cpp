#include "picker/chosen_models.h"

#include "model/built_in_models.h"
#include "model/image_format.h"
#include "model/video_length.h"
#include "providers/comparison_models.h"

#include <algorithm>

QString ChosenModels::defaultModel()
{
    return ComparisonModel{ProviderID::fal, builtIn().nanoBanana2.option()}.id();
}

ChosenModels::ChosenModels(const FalCatalog &catalog)
    : m_catalog(catalog)
    , m_models(allComparisonModels(catalog))
{
    setSelected({defaultModel()});
    connect(&catalog, &FalCatalog::changed, this, &ChosenModels::followCatalog);
}

void ChosenModels::followCatalog()
{
    m_models = allComparisonModels(m_catalog);
    setSelected(known(m_selected));
    if (isWaiting())
        want(held(m_beside) + m_coming);
    Q_EMIT changed();
}

void ChosenModels::setSelected(const QSet<QString> &keys)
{
    m_selected = keys;
    const QList<ComparisonModel> chosen = chosenModels();
    if (!chosen.isEmpty())
        m_first = chosen.first();
}

// Those of the models that the catalog has.
QSet<QString> ChosenModels::held(const QSet<QString> &keys) const
{
    QSet<QString> held;
    for (const ComparisonModel &model : m_models) {
        if (keys.contains(model.id()))
            held.insert(model.id());
    }
    return held;
}

// The same, but a choice of which nothing is left becomes the default model.
QSet<QString> ChosenModels::known(const QSet<QString> &keys) const
{
    const QSet<QString> kept = held(keys);
    return kept.isEmpty() && !keys.isEmpty() ? QSet{defaultModel()} : kept;
}

QList<ComparisonModel> ChosenModels::chosenModels() const
{
    QList<ComparisonModel> chosen;
    for (const ComparisonModel &model : m_models) {
        if (m_selected.contains(model.id()))
            chosen.append(model);
    }
    return chosen;
}

QList<FalModel> ChosenModels::catalogModels() const
{
    QList<FalModel> models;
    for (const ComparisonModel &chosen : chosenModels()) {
        if (const auto model = m_catalog.model(chosen.model.id))
            models.append(*model);
    }
    return models;
}

bool ChosenModels::takeReferences() const
{
    const QList<ComparisonModel> asked = chosenModels() << m_first;
    return isWaiting() || std::ranges::all_of(asked, [](const ComparisonModel &each) { return each.model.supportsReferences; });
}

QSet<QString> ChosenModels::wanted() const
{
    return isWaiting() ? m_beside + m_coming : m_selected;
}

QStringList ChosenModels::wantedNames() const
{
    const QSet<QString> wanted = this->wanted();
    QStringList names;
    for (const ComparisonModel &model : m_models) {
        if (wanted.contains(model.id()))
            names.append(model.model.name);
    }
    QStringList coming;
    for (const QString &key : m_coming)
        coming.append(m_catalog.displayName(key.section(u':', 1)));
    coming.sort();
    return names + coming;
}

void ChosenModels::want(const QSet<QString> &keys)
{
    const bool waited = isWaiting();
    const QSet<QString> before = wanted();
    m_beside = held(keys);
    m_coming = keys - m_beside;
    if (!isWaiting()) {
        setSelected(keys);
        Q_EMIT chose();
    }
    if (waited || wanted() != before)
        Q_EMIT changed();
}

void ChosenModels::giveUp(const QString &key, const QString &reason)
{
    if (!m_coming.contains(key))
        return; // another one has been chosen meanwhile
    const QSet<QString> others = wanted() - QSet{key};
    want(others.isEmpty() ? m_selected : others);
    Q_EMIT gaveUp(reason);
}

void ChosenModels::selectModel(const ComparisonModel &model, bool selected)
{
    QSet<QString> keys = wanted();
    if (selected)
        keys.insert(model.id());
    else
        keys.remove(model.id());
    want(keys);
}

void ChosenModels::chooseOnly(const ComparisonModel &model)
{
    want({model.id()});
}

void ChosenModels::choose(const QSet<QString> &keys)
{
    want(keys.isEmpty() ? QSet{defaultModel()} : known(keys));
}

bool ChosenModels::useModel(bool forVideo)
{
    const MediaType wanted = forVideo ? MediaType::video : MediaType::image;
    const auto qualifies = [&](const ComparisonModel &each) {
        const ModelOption &model = each.model;
        return model.supportsReferences && model.mediaType == wanted && (forVideo || model.needsPrompt)
            && !FalCatalog::tool(model.id);
    };
    const QList<ComparisonModel> chosen = chosenModels();
    if (m_selected.size() == 1 && !chosen.isEmpty() && qualifies(chosen.first())) {
        if (isWaiting())
            want(m_selected); // and no longer the one that was on its way
        return true;
    }
    const auto model = std::ranges::find_if(m_models, qualifies);
    if (model == m_models.end()) {
        if (FalCatalog::tool(m_first.model.id)) // whose settings somebody has used again
            choose({});
        return false;
    }
    chooseOnly(ComparisonModel(*model));
    return true;
}

template<class Keep>
static void keepOnly(std::optional<QMap<QString, QString>> &map, Keep keep)
{
    if (!map)
        return;
    map->removeIf([&](const auto &entry) { return !keep(entry.key(), entry.value()); });
    if (map->isEmpty())
        map.reset();
}

GenerationRequest ChosenModels::fitted(GenerationRequest request) const
{
    const QList<ComparisonModel> chosen = chosenModels();
    if (chosen.isEmpty())
        return request;
    request.provider = m_first.provider;
    request.model = m_first.model.id;
    for (const ComparisonModel &each : chosen)
        request.count = std::min(request.count, each.model.maxCount);
    request.count = std::max<qint64>(request.count, 1);

    const QList<FalModel> models = catalogModels();
    const QList<FalModel::Setting> settings = FalModel::sharedSettings(models);
    keepOnly(request.options, [&](const QString &field, const QString &value) {
        const bool ofEach = field == u"duration" && models.size() > 1; // each of them makes that length if it can
        return std::ranges::any_of(settings,
            [&](const FalModel::Setting &setting) { return setting.field == field && (ofEach || setting.allows(value)); });
    });

    const QList<VideoLength::Choice> lengths = VideoLength::plan(request, models, false);
    keepOnly(request.lengthByModel, [&](const QString &model, const QString &length) {
        return chosen.size() > 1 && std::ranges::any_of(lengths, [&](const VideoLength::Choice &choice) {
            return choice.id == model && choice.values.contains(length);
        });
    });

    const auto suits = [&](const ImageFormat &format) {
        return std::ranges::all_of(
            chosen, [&](const ComparisonModel &each) { return !each.model.ratios || each.model.ratios->contains(format.ratio); });
    };
    const ImageFormat *format = ImageFormat::find(request.size);
    if (!format || suits(*format))
        return request;
    const auto other = std::ranges::find_if(ImageFormat::all(), suits);
    if (other != ImageFormat::all().end())
        request.size = other->size;
    return request;
}
