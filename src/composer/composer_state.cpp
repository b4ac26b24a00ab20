/*
 * Holds what stands in the prompt bar and keeps its parts in agreement. A new text passes through
 * storeText(), which lets the rewrites follow it. A new template passes through setRequest(),
 * which drops what makes no sense without references and names those that came. A choice of models
 * returns through fitOutputSettings() to the template. Messages pass through say(), which clears
 * the repairs, so repairs have to be offered after their message.
 */
#include "composer/composer_state.h"

#include "base/error.h"
#include "base/json.h"
#include "base/text.h"
#include "model/built_in_models.h"

#include <QTimer>

static GenerationRequest firstRequest()
{
    GenerationRequest request;
    request.model = builtIn().nanoBanana2.id;
    request.size = u"1536x864"_s;
    return request;
}

ComposerState::ComposerState(const FalCatalog &catalog)
    : m_models(catalog)
    , m_request(firstRequest())
{
    connect(&m_models, &ChosenModels::chose, this, &ComposerState::fitOutputSettings);
    // The catalog may have lost a chosen one, or know better what it takes.
    connect(&m_models, &ChosenModels::changed, this, &ComposerState::fitOutputSettings);
    connect(&m_models, &ChosenModels::gaveUp, this, &ComposerState::reportError);
}

void ComposerState::setMode(ComposerMode mode)
{
    if (std::exchange(m_mode, mode) != mode)
        Q_EMIT modeChanged();
}

void ComposerState::setText(const QString &text)
{
    storeText(text);
    // Comes on top of textChanged and tells the prompt field to take the text over. The field's
    // own typing arrives through updateLiveDraft(), which leaves this signal out, so it isn't
    // handed back what it just sent.
    Q_EMIT textReplaced();
}

void ComposerState::updateLiveDraft(const QString &text)
{
    if (text != m_text)
        storeText(text);
}

void ComposerState::beginPrompt(const QString &text)
{
    // Cleared before the text changes; otherwise the new text would be followed against the
    // rewrites of the old one.
    setImprovements({});
    setText(text);
}

void ComposerState::storeText(const QString &text)
{
    m_text = text;
    m_rewrites.follow(text);
    Q_EMIT textChanged();
}

void ComposerState::setImprovements(const QList<PromptImprovement> &improvements)
{
    m_rewrites.begin(improvements);
    Q_EMIT improvementsChanged();
}

void ComposerState::takeRewrite(const Rewrite &rewrite)
{
    // Recorded before the text is set, so that the list already holds this rewrite when
    // storeText() makes it follow the text.
    m_rewrites.add(rewrite);
    setText(rewrite.text);
}

void ComposerState::setRequest(const GenerationRequest &request)
{
    if (request == m_request)
        return;
    // Compared before the assignment, which overwrites the old list. The order counts too:
    // swapping two references is a change.
    const bool otherReferences = request.referenceIDs != m_request.referenceIDs;
    m_request = request;
    if (request.referenceIDs.isEmpty()) { // without an image it is another angle or a variation of nothing
        m_request.shot.reset();
        m_request.variance.reset();
        m_request.relationship = GenerationRequest().relationship;
    }
    // Runs before the signal, so listeners find the names of new references in place.
    if (otherReferences)
        nameReferences();
    Q_EMIT requestChanged();
}

// Returns how many references can't be used any more.
static qsizetype leaveOut(GenerationRequest &request, const std::function<bool(const QUuid &)> &usable)
{
    // Starts from all references and strikes the usable ones, so the rest is what has gone. Of A,
    // B and C with only B usable, A and C are left out and the result is 2.
    QList<QUuid> gone = request.referenceIDs;
    gone.removeIf(usable);
    const auto hasGone = [&](const QUuid &id) { return gone.contains(id); };
    request.referenceIDs.removeIf(hasGone);
    if (request.referenceBindings)
        request.referenceBindings->removeIf([&](const ReferenceBinding &binding) { return hasGone(binding.assetID); });
    if (request.referenceIDs.isEmpty()) {
        request.referenceBindings.reset();
        request.markup.reset();
        request.confineToMarks.reset();
    }
    return gone.size();
}

QString ComposerState::leftOut(qsizetype references)
{
    return references == 1 ? u"1 reference is no longer available and was left out."_s
                           : u"%1 references are no longer available and were left out."_s.arg(references);
}

void ComposerState::loseReferences(const std::function<bool(const QUuid &assetID)> &usable)
{
    GenerationRequest request = m_request;
    const qsizetype gone = leaveOut(request, usable);
    if (gone == 0)
        return;
    // The marks are missing here if no reference is left. If only the first one went, they are
    // still there, and nameReferences() drops them by way of setRequest().
    if (!request.markup)
        m_markupAssetID.reset();
    setRequest(request);
    reportError(leftOut(gone));
}

void ComposerState::setImportingReferences(bool importing)
{
    if (std::exchange(m_importingReferences, importing) != importing)
        Q_EMIT importingReferencesChanged();
}

void ComposerState::setMarkup(const QList<MarkupBox> &boxes, const QUuid &assetID)
{
    // Stored before the request changes, so that a listener of requestChanged finds the marks and
    // their image in agreement.
    m_markupAssetID = boxes.isEmpty() ? std::nullopt : std::optional(assetID);
    edit([&](GenerationRequest &request) {
        request.markup = boxes.isEmpty() ? std::nullopt : std::optional(boxes);
        if (boxes.isEmpty())
            request.confineToMarks.reset();
    });

    QStringList notes;
    for (const MarkupBox &box : boxes) {
        if (!box.note.trimmed().isEmpty())
            notes.append(box.note);
    }
    // Only a blank prompt is filled, so nothing typed is lost. The notes "red" and "larger" become
    // "red. larger"; blank notes are left out.
    if (!hasPrompt() && !notes.isEmpty())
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

void ComposerState::reset()
{
    m_markupAssetID.reset();
    beginPrompt({});
    setRequest(firstRequest());
    m_models.choose({});
    setSeedText({});
    setImportingReferences(false);
    dismissMessage();
}

bool ComposerState::isUntouched() const
{
    // Mode and project aren't looked at, just as reset() leaves them alone.
    const GenerationRequest first = firstRequest();
    return !hasPrompt() && !m_importingReferences && m_request.referenceIDs.isEmpty()
        && m_models.wanted() == QSet{ChosenModels::defaultModel()} && m_request.size == first.size
        && m_request.count == first.count && m_request.options.value_or(QMap<QString, QString>()).isEmpty()
        && m_seedText.isEmpty() && !m_request.markup;
}

void ComposerState::fitOutputSettings()
{
    // If the template fits already, setRequest() finds it equal and emits nothing.
    setRequest(m_models.fitted(m_request));
}

void ComposerState::nameReferences()
{
    GenerationRequest &request = m_request;
    const QList<QUuid> &ids = request.referenceIDs;
    // With marks drawn on A, the references A, B keep them, while B, A or an empty list drops
    // them, because the first ID no longer equals m_markupAssetID.
    if (request.markup && (ids.isEmpty() ? std::nullopt : std::optional(ids.first())) != m_markupAssetID) {
        request.markup.reset(); // marks belong to the first reference
        request.confineToMarks.reset();
        m_markupAssetID.reset();
    }
    ReferenceNames names = referenceNames();
    names.complete(ids);
    // Missing bindings and an empty list give equal names, so a request without bindings isn't
    // turned into a different one for nothing.
    if (names != referenceNames())
        request.referenceBindings = names.bindings;
}

ReferenceNames ComposerState::referenceNames() const
{
    return {m_text, m_request.referenceBindings.value_or(QList<ReferenceBinding>())};
}

void ComposerState::setReferenceNames(const ReferenceNames &names)
{
    if (names == referenceNames())
        return;
    edit([&](GenerationRequest &request) { request.referenceBindings = names.bindings; });
    // The text is replaced only if a mention in it changed; a new role alone needn't disturb the
    // prompt field.
    if (names.text != m_text)
        setText(names.text);
}

void ComposerState::synchronizeReferenceNames()
{
    // nameReferences() writes to the template directly and emits nothing, so a copy is needed to
    // find out whether to tell.
    const GenerationRequest before = m_request;
    nameReferences();
    if (m_request != before)
        Q_EMIT requestChanged();
}

void ComposerState::renameReference(const QUuid &assetID, const QString &label, const std::optional<QString> &role)
{
    // Completes the names first, so that the rename starts from bindings for the current
    // references. It then works on a copy: if rename() throws, the new name has reached neither
    // the text nor the template.
    synchronizeReferenceNames();
    ReferenceNames names = referenceNames();
    names.rename(assetID, label, role);
    setReferenceNames(names);
}

SavedComposer ComposerState::saved() const
{
    QStringList models = m_models.selectedModels().values();
    // Sorted so that the same choice gives the same form whatever order the models come in.
    // ComposerKeeper compares forms to decide whether to write.
    models.sort();
    return {m_text, encodeJson(m_request), models, m_projectID, m_seedText, improvements(), m_markupAssetID};
}

bool ComposerState::restore(const SavedComposer &form, const std::function<bool(const QUuid &assetID)> &usable,
    const std::function<bool(const QUuid &projectID)> &project)
{
    GenerationRequest request;
    try {
        // Decoded into a local before any member is touched, which is what leaves the state whole
        // when this fails.
        request = decodeJson<GenerationRequest>(form.request);
    } catch (const JsonError &) {
        return false;
    }
    const qsizetype gone = leaveOut(request, usable);
    // These belong to a request that has been sent.
    request.creditRequestID.reset();
    request.comparisonID.reset();
    request.comparisonOrder.reset();

    // Must precede setRequest(): nameReferences() compares this ID with the first reference, and
    // one left from an earlier prompt would cost the restored marks.
    m_markupAssetID = request.markup ? form.markupAssetID : std::nullopt;
    setText(form.text);
    setRequest(request);
    setSeedText(form.seedText);
    if (form.projectID && project(*form.projectID))
        setProjectID(form.projectID);
    // Follows the template, so that fitting to these models works on the restored request and not
    // on the one it replaces.
    m_models.choose({form.selectedModels.begin(), form.selectedModels.end()});
    // Follows setText(), which would otherwise run the restored list through a change of text.
    if (!form.text.isEmpty())
        setImprovements(form.improvements);
    if (gone > 0)
        reportError(leftOut(gone));
    return true;
}

void ComposerState::say(const QString &text, bool isError)
{
    m_message = firstCharacters(text, 1000); // a server may answer with megabytes
    m_isError = isError;
    // The old repairs belong to the message that is being replaced.
    offerRepairs({});
    Q_EMIT messageChanged();
}

void ComposerState::offerRepairs(const QList<Choice> &repairs)
{
    if (m_repairs.isEmpty() && repairs.isEmpty())
        return;
    m_repairs = repairs;
    Q_EMIT repairsChanged();
}

void ComposerState::reportError(const QString &text)
{
    say(text, true);
}

void ComposerState::reportErrorsOf(ViewModel &owner)
{
    // For each owner, said remembers the message as it was stored, perhaps shortened. When the
    // owner's error clears, the line goes only if it still shows that message; whatever was said
    // since stays.
    connect(&owner, &ViewModel::errorChanged, this, [this, &owner, said = std::optional<QString>()]() mutable {
        if (!owner.error().isEmpty()) {
            reportError(owner.error());
            said = m_message;
        } else if (m_message == said) {
            dismissMessage();
        }
    });
}

void ComposerState::report(const QString &text)
{
    say(text, false);
    // Captures m_message instead of the argument, since say() may have shortened it and the
    // comparison would then fail. A different text or an error is left standing when the time is
    // up.
    QTimer::singleShot(noteTime, this, [this, text = m_message] {
        if (m_message == text && !m_isError)
            dismissMessage();
    });
}

void ComposerState::dismissMessage()
{
    if (!m_message)
        return;
    m_message.reset();
    offerRepairs({});
    Q_EMIT messageChanged();
}
