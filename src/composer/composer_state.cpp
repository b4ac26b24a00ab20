#include "composer/composer_state.h"

#include "base/error.h"
#include "base/json.h"
#include "model/built_in_models.h"
#include "model/image_format.h"
#include "model/video_length.h"
#include "providers/comparison_models.h"

#include <QRegularExpression>
#include <QTimer>

#include <algorithm>

static GenerationRequest firstRequest()
{
    GenerationRequest request;
    request.model = builtIn().nanoBanana2.id;
    request.size = u"1536x864"_s;
    return request;
}

QString ComposerState::defaultModel()
{
    return ComparisonModel{ProviderID::fal, builtIn().nanoBanana2.option()}.id();
}

ComposerState::ComposerState(const FalCatalog &catalog)
    : m_catalog(catalog)
    , m_request(firstRequest())
    , m_models(allComparisonModels(catalog))
{
    connect(&catalog, &FalCatalog::changed, this, &ComposerState::followCatalog);
}

void ComposerState::followCatalog()
{
    m_models = allComparisonModels(m_catalog);
    pruneModels();
    Q_EMIT modelsChanged();
}

void ComposerState::setMode(ComposerMode mode)
{
    if (std::exchange(m_mode, mode) != mode)
        Q_EMIT modeChanged();
}

void ComposerState::setText(const QString &text)
{
    storeText(text);
    Q_EMIT textReplaced();
}

void ComposerState::updateLiveDraft(const QString &text)
{
    if (text != m_text)
        storeText(text);
}

void ComposerState::storeText(const QString &text)
{
    m_text = text;
    if (text.isEmpty())
        setImprovements({});
    Q_EMIT textChanged();
}

void ComposerState::setImprovements(const QList<PromptImprovement> &improvements)
{
    if (std::exchange(m_improvements, improvements) != improvements)
        Q_EMIT improvementsChanged();
}

void ComposerState::setRequest(const GenerationRequest &request)
{
    if (request == m_request)
        return;
    const bool otherReferences = request.referenceIDs != m_request.referenceIDs;
    m_request = request;
    if (request.referenceIDs.isEmpty()) { // without an image it is another angle or a variation of nothing
        m_request.shot.reset();
        m_request.variance.reset();
    }
    if (otherReferences)
        nameReferences();
    Q_EMIT requestChanged();
}

void ComposerState::setImportingReferences(bool importing)
{
    if (std::exchange(m_importingReferences, importing) != importing)
        Q_EMIT importingReferencesChanged();
}

void ComposerState::setMarkup(const QList<MarkupBox> &boxes, const QUuid &assetID)
{
    m_markupAssetID = boxes.isEmpty() ? std::nullopt : std::optional(assetID);
    edit([&](GenerationRequest &request) { request.markup = boxes.isEmpty() ? std::nullopt : std::optional(boxes); });

    QStringList notes;
    for (const MarkupBox &box : boxes) {
        if (!box.note.trimmed().isEmpty())
            notes.append(box.note);
    }
    if (m_text.trimmed().isEmpty() && !notes.isEmpty())
        setText(notes.join(u". "_s));
}

void ComposerState::setProjectID(const std::optional<QUuid> &projectID)
{
    if (std::exchange(m_projectID, projectID) != projectID)
        Q_EMIT projectChanged();
}

void ComposerState::setSeedText(const QString &text)
{
    if (std::exchange(m_seedText, text) != text)
        Q_EMIT seedChanged();
}

QList<ComparisonModel> ComposerState::availableModels() const
{
    QList<ComparisonModel> chosen;
    for (const ComparisonModel &model : m_models) {
        if (m_selectedModels.contains(model.id()))
            chosen.append(model);
    }
    return chosen;
}

QList<FalModel> ComposerState::catalogModels() const
{
    QList<FalModel> models;
    for (const ComparisonModel &chosen : availableModels()) {
        if (const auto model = m_catalog.model(chosen.model.id))
            models.append(*model);
    }
    return models;
}

bool ComposerState::takesReferences() const
{
    QList<ComparisonModel> asked = m_models;
    asked.removeIf([this, several = m_selectedModels.size() > 1](const ComparisonModel &each) {
        return several ? !m_selectedModels.contains(each.id()) : each.model.id != m_request.model;
    });
    return !asked.isEmpty()
        && std::ranges::all_of(asked, [](const ComparisonModel &each) { return each.model.supportsReferences; });
}

// The request always names a chosen model, if there is one.
void ComposerState::setSelectedModels(const QSet<QString> &keys, bool fit)
{
    const bool changed = std::exchange(m_selectedModels, keys) != keys;
    const QList<ComparisonModel> chosen = availableModels();
    GenerationRequest request = m_request;
    if (!chosen.isEmpty()) {
        request.provider = chosen.first().provider;
        request.model = chosen.first().model.id;
    }
    setRequest(fit ? fitted(request) : request);
    if (changed)
        Q_EMIT modelsChanged();
}

void ComposerState::selectModel(const ComparisonModel &model, bool selected)
{
    QSet<QString> keys = m_selectedModels;
    if (selected)
        keys.insert(model.id());
    else
        keys.remove(model.id());
    setSelectedModels(keys);
}

void ComposerState::chooseOnly(const ComparisonModel &model)
{
    setSelectedModels({model.id()});
}

void ComposerState::pruneModels()
{
    setSelectedModels(known(m_selectedModels), false);
}

// The keys of models that the catalog has. A choice of which nothing is left becomes the default model.
QSet<QString> ComposerState::known(const QSet<QString> &keys) const
{
    QSet<QString> kept;
    for (const ComparisonModel &model : m_models) {
        if (keys.contains(model.id()))
            kept.insert(model.id());
    }
    return kept.isEmpty() && !keys.isEmpty() ? QSet{defaultModel()} : kept;
}

bool ComposerState::useModel(bool forVideo)
{
    const MediaType wanted = forVideo ? MediaType::video : MediaType::image;
    const auto qualifies = [&](const ComparisonModel &each) {
        const ModelOption &model = each.model;
        return model.supportsReferences && model.mediaType == wanted && (forVideo || model.needsPrompt);
    };
    const QList<ComparisonModel> chosen = availableModels();
    if (m_selectedModels.size() == 1 && !chosen.isEmpty() && qualifies(chosen.first()))
        return true;
    const auto model = std::ranges::find_if(m_models, qualifies);
    if (model == m_models.end())
        return false;
    chooseOnly(ComparisonModel(*model));
    return true;
}

void ComposerState::reset()
{
    m_markupAssetID.reset();
    setText({});
    setRequest(firstRequest());
    setSelectedModels({defaultModel()});
    setSeedText({});
    dismissMessage();
}

bool ComposerState::isUntouched() const
{
    const GenerationRequest first = firstRequest();
    return m_text.trimmed().isEmpty() && m_request.referenceIDs.isEmpty() && m_selectedModels == QSet{defaultModel()}
    && m_request.size == first.size && m_request.count == first.count
        && m_request.options.value_or(QMap<QString, QString>()).isEmpty() && m_seedText.isEmpty() && !m_request.markup;
}

void ComposerState::fitOutputSettings()
{
    setRequest(fitted(m_request));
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

GenerationRequest ComposerState::fitted(GenerationRequest request) const
{
    const QList<ComparisonModel> chosen = availableModels();
    if (chosen.isEmpty())
        return request;
    for (const ComparisonModel &each : chosen)
        request.count = std::min(request.count, each.model.maxCount);
    request.count = std::max<qint64>(request.count, 1);

    const QList<FalModel> models = catalogModels();
    const QList<FalModel::Setting> settings = FalModel::sharedSettings(models);
    keepOnly(request.options, [&](const QString &field, const QString &) {
        return std::ranges::any_of(settings, [&](const FalModel::Setting &setting) { return setting.field == field; });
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

// Two names are the same if their keys are.
static QString nameKey(const ReferenceBinding &reference)
{
    return ReferenceBinding::handle(reference.label).toLower();
}

// Returns the first of "Reference1", "Reference2" … that isn't taken, and takes it.
static QString freeName(QSet<QString> &taken)
{
    for (int number = 1;; ++number) {
        const QString name = u"Reference%1"_s.arg(number);
        if (!taken.contains(name.toLower())) {
            taken.insert(name.toLower());
            return name;
        }
    }
}

// Marks belong to the first reference. While the prompt has text, an image that has left keeps its name: the text may still
// mention it, and the image may come back.
void ComposerState::nameReferences()
{
    GenerationRequest &request = m_request;
    const QList<QUuid> &ids = request.referenceIDs;
    if (request.markup && (ids.isEmpty() ? std::nullopt : std::optional(ids.first())) != m_markupAssetID) {
        request.markup.reset();
        m_markupAssetID.reset();
    }
    QList<ReferenceBinding> bindings = request.referenceBindings.value_or(QList<ReferenceBinding>());
    if (m_text.trimmed().isEmpty())
        bindings.removeIf([&](const ReferenceBinding &binding) { return !ids.contains(binding.assetID); });
    QSet<QString> taken;
    QSet<QUuid> named;
    for (const ReferenceBinding &binding : std::as_const(bindings)) {
        taken.insert(nameKey(binding));
        named.insert(binding.assetID);
    }
    for (const QUuid &id : ids) {
        if (!named.contains(id))
            bindings.append({.assetID = id, .label = freeName(taken)});
        named.insert(id);
    }
    if (bindings != request.referenceBindings.value_or(QList<ReferenceBinding>()))
        request.referenceBindings = bindings;
}

void ComposerState::synchronizeReferenceNames()
{
    const GenerationRequest before = m_request;
    nameReferences();
    if (m_request != before)
        Q_EMIT requestChanged();
}

void ComposerState::resetReferenceNamesForNewPrompt()
{
    static const QRegularExpression unnamed(u"\\AReference[0-9]+\\z"_s);
    QList<ReferenceBinding> references = m_request.orderedReferences();
    QSet<QString> taken;
    for (const ReferenceBinding &reference : std::as_const(references)) {
        if (!unnamed.match(reference.label).hasMatch())
            taken.insert(nameKey(reference));
    }
    // A new name may be the old one of another image, so all mentions first get a name that no image has.
    QString text = m_text;
    QList<std::pair<QString, QString>> renamed;
    for (ReferenceBinding &reference : references) {
        if (!unnamed.match(reference.label).hasMatch())
            continue;
        const QString before = std::exchange(reference.label, freeName(taken));
        if (before == reference.label)
            continue;
        const QString between = u"PeloraRef"_s + QUuid::createUuid().toString(QUuid::Id128);
        text = ReferenceMentions::replace(text, before, u'@' + between);
        renamed.append({between, reference.label});
    }
    for (const auto &[between, label] : std::as_const(renamed))
        text = ReferenceMentions::replace(text, between, u'@' + label);
    edit([&](GenerationRequest &request) { request.referenceBindings = references; });
    if (text != m_text)
        setText(text);
}

void ComposerState::renameReference(const QUuid &assetID, const QString &label, const std::optional<QString> &role)
{
    synchronizeReferenceNames();
    QList<ReferenceBinding> bindings = m_request.referenceBindings.value_or(QList<ReferenceBinding>());
    const auto reference = std::ranges::find(bindings, assetID, &ReferenceBinding::assetID);
    if (reference == bindings.end())
        return;
    const QString before = ReferenceBinding::handle(reference->label);
    reference->label = label.trimmed();
    reference->role = role;
    const QString after = ReferenceBinding::handle(reference->label);
    ReferenceMentions::resolve({}, bindings);
    edit([&](GenerationRequest &request) { request.referenceBindings = bindings; });
    if (after != before)
        setText(ReferenceMentions::replace(m_text, before, u'@' + after));
}

SavedComposer ComposerState::saved() const
{
    QStringList models(m_selectedModels.begin(), m_selectedModels.end());
    models.sort();
    return {m_text, encodeJson(m_request), models, m_projectID, m_seedText, m_improvements, m_markupAssetID};
}

bool ComposerState::restore(const SavedComposer &form, const std::function<bool(const QUuid &assetID)> &usable,
    const std::function<bool(const QUuid &projectID)> &project)
{
    GenerationRequest request;
    try {
        request = decodeJson<GenerationRequest>(form.request);
    } catch (const JsonError &) {
        return false;
    }
    QList<QUuid> gone = request.referenceIDs;
    gone.removeIf(usable);
    const auto hasGone = [&](const QUuid &id) { return gone.contains(id); };
    request.referenceIDs.removeIf(hasGone);
    if (request.referenceBindings)
        request.referenceBindings->removeIf([&](const ReferenceBinding &binding) { return hasGone(binding.assetID); });
    if (request.referenceIDs.isEmpty()) {
        request.referenceBindings.reset();
        request.markup.reset();
        request.relationship = GenerationRequest().relationship;
    }
    // These belong to a request that has been sent.
    request.creditRequestID.reset();
    request.comparisonID.reset();
    request.comparisonOrder.reset();

    m_markupAssetID = request.markup ? form.markupAssetID : std::nullopt;
    setText(form.text);
    setRequest(request);
    setSeedText(form.seedText);
    if (form.projectID && project(*form.projectID))
        setProjectID(form.projectID);
    QSet<QString> keys(form.selectedModels.begin(), form.selectedModels.end());
    setSelectedModels(keys.isEmpty() ? QSet{defaultModel()} : known(keys));
    if (!form.text.isEmpty())
        setImprovements(form.improvements);
    return true;
}

void ComposerState::report(const QString &text, bool error)
{
    m_message = text;
    m_isError = error;
    Q_EMIT messageChanged();
    if (error)
        return;
    QTimer::singleShot(noteTime, this, [this, text] {
        if (m_message == text && !m_isError)
            dismissMessage();
    });
}

void ComposerState::dismissMessage()
{
    if (!m_message)
        return;
    m_message.reset();
    Q_EMIT messageChanged();
}
