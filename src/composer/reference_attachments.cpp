/*
 * Adds images to the request in two ways: files go through the library one by one in a coroutine,
 * and saved references are attached at once. The composer state's importing flag steers the
 * coroutine: when it changes, the import is told to stop, and when it drops, the hold on the store
 * is released. Results and errors end up as messages of the composer state.
 */
#include "composer/reference_attachments.h"

#include "intake/media_import.h"
#include "references/attach_reference.h"
#include "store/lookups.h"
#include "store/saved_references.h"

#include <QDir>
#include <QFileInfo>

// tooMany() spells this number out in its message, so the two change together.
static constexpr int most = SavedReferences::mostImages;

static PeloraError tooMany()
{
    return PeloraError(u"Use up to 8 reference images. Remove an attachment before adding more."_s);
}

void ReferenceAttachments::importReferences(const QStringList &paths)
{
    QStringList files;
    for (const QString &path : paths)
        files.append(QDir::cleanPath(path));
    // Cleaning comes first, so that "/a/./b.png" and "/a/b.png" count as one file.
    files.removeDuplicates();
    // The sum is tested before anything is imported: with 6 images attached, 3 new files are
    // refused as a whole, rather than two of them getting in.
    if (m_shell.store.importing())
        m_state.reportError(u"Wait for the current import to finish."_s);
    else if (files.size() + m_state.request().referenceIDs.size() > most)
        m_state.reportError(tooMany().message());
    else
        import(files);
}

// Images may have been attached in other ways while the file was on its way.
void ReferenceAttachments::attach(const QUuid &assetID)
{
    QList<QUuid> ids = m_state.request().referenceIDs;
    // Tested before the limit, so that an image which is already there is no error even when the
    // prompt is full.
    if (ids.contains(assetID))
        return;
    if (ids.size() >= most)
        throw tooMany();
    ids.append(assetID);
    m_state.edit([&](GenerationRequest &request) { request.referenceIDs = ids; });
}

static QString failureOf(const QString &path, const std::exception_ptr &error)
{
    const QString name = QFileInfo(path).fileName();
    const QString message = messageOf(error);
    // An error that already names "cat.png" isn't given that name a second time.
    return message.contains(name) ? message : name + u": "_s + message;
}

// The paths are taken by value: a reference could dangle once the coroutine is suspended.
QCoro::Task<> ReferenceAttachments::import(QStringList paths)
{
    m_importing = m_shell.store.begin(LibraryStore::Work::Import);
    m_state.setImportingReferences(true);
    std::stop_source end; // requested when the prompt no longer waits for these images
    const std::stop_token stop = end.get_token();
    // Copies of a stop source share one state, so stopping this copy also reaches the token above.
    const auto giveUp = [end]() mutable { end.request_stop(); };
    // Connected after the flag was set. Earlier, setting it would already use up this single shot
    // and stop the import.
    connect(&m_state, &ComposerState::importingReferencesChanged, this, giveUp, Qt::SingleShotConnection);
    const Project *project = m_shell.store.tables().projects.record(m_state.projectID().value_or(QUuid()));
    // ID and name are copied before the first wait, during which the tables may change. All files
    // go to the project of the start, even if the user opens another one meanwhile.
    const std::optional<QUuid> projectID = project ? std::optional(project->id) : std::nullopt;
    const QString place = project ? project->name : u"Inbox"_s;

    QString failure;
    for (qsizetype i = 0; i < paths.size() && failure.isEmpty(); ++i) {
        try {
            const QUuid id = co_await m_whileAlive(m_shell.import.importReference(paths[i], projectID, stop));
            // The stop may have come during the wait, and the prompt may be another one by now.
            if (!stop.stop_requested())
                attach(id);
        } catch (const std::exception &) {
            failure = failureOf(paths[i], std::current_exception());
        }
        // Leaves without touching the flag or the status line, which may belong to another prompt.
        // This also passes over a failure that came after the stop.
        if (stop.stop_requested())
            co_return;
    }
    // Releases the store and also fires giveUp, which no longer matters as the loop is over.
    m_state.setImportingReferences(false);
    if (failure.isEmpty())
        m_state.report(u"References attached · Files saved in "_s + place + u". Type @ to use them in your prompt."_s);
    else
        m_state.reportError(failure);
}

QString ReferenceAttachments::attachReference(const SavedReference &reference)
{
    // An image that was attached before may still have the name of that time.
    m_state.synchronizeReferenceNames();
    // Works on a copy, so that an exception leaves the request as it was.
    GenerationRequest attached = m_state.request();
    const QString name = ::attachReference(m_shell, reference, attached);
    // Counted before the request is replaced: 2 images before and 5 after make 3.
    const qsizetype count = attached.referenceIDs.size() - m_state.request().referenceIDs.size();
    m_state.setRequest(attached);
    m_state.report(u"Attached @%1 · %2 image(s)."_s.arg(name, QString::number(count)));
    return name;
}

QList<SavedReferenceSuggestion> ReferenceAttachments::referenceSuggestions() const
{
    return savedReferenceSuggestions(m_shell, m_state.projectID(), m_state.request().referenceIDs);
}

std::optional<QString> ReferenceAttachments::attachMentioned(const QUuid &referenceID)
{
    const SavedReference *reference = m_shell.store.tables().savedReferences.record(referenceID);
    if (!reference)
        return std::nullopt;
    try {
        return attachReference(*reference);
    } catch (const PeloraError &error) {
        m_state.reportError(error.message());
        return std::nullopt;
    }
}

void ReferenceAttachments::attachSaved(const QUuid &referenceID)
{
    // On failure, mode and focus stay where they are.
    if (!attachMentioned(referenceID))
        return;
    m_state.setMode(ComposerMode::generation);
    m_state.focus();
}
