#include "composer/reference_attachments.h"

#include "base/text.h"
#include "intake/media_import.h"
#include "store/lookups.h"
#include "store/saved_references.h"

#include <QDir>
#include <QFileInfo>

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
    files.removeDuplicates();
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
    return message.contains(name) ? message : name + u": "_s + message;
}

QCoro::Task<> ReferenceAttachments::import(QStringList paths)
{
    LibraryStore::Running running = m_shell.store.begin(LibraryStore::Work::Import);
    m_state.setImportingReferences(true);
    const Project *project = m_shell.store.tables().projects.record(m_state.projectID().value_or(QUuid()));
    const std::optional<QUuid> projectID = project ? std::optional(project->id) : std::nullopt;
    const QString place = project ? project->name : u"Inbox"_s;

    QString failure;
    for (qsizetype i = 0; i < paths.size() && failure.isEmpty(); ++i) {
        try {
            const QUuid id = co_await m_whileAlive(m_shell.import.importReference(paths[i], projectID));
            attach(id);
        } catch (const std::exception &) {
            failure = failureOf(paths[i], std::current_exception());
        }
    }
    running.reset();
    m_state.setImportingReferences(false);
    if (failure.isEmpty())
        m_state.report(u"References attached · Files saved in "_s + place + u". Type @ to use them in your prompt."_s);
    else
        m_state.reportError(failure);
}

// The first of "Name", "Name_2", "Name_3" … that leaves all images a name of their own. Several are called "Name1", "Name2" …
static QString freeName(const QString &name, qsizetype images, const QList<ReferenceBinding> &bindings)
{
    QSet<QString> taken;
    for (const ReferenceBinding &binding : bindings) {
        taken.insert(ReferenceMentions::key(ReferenceBinding::handle(binding.label)));
        taken.insert(ReferenceMentions::key(binding.group.value_or(QString())));
    }
    const auto isFree = [&](const QString &base) {
        bool free = !taken.contains(ReferenceMentions::key(base));
        for (qsizetype number = 1; images > 1 && number <= images; ++number)
            free &= !taken.contains(ReferenceMentions::key(base + QString::number(number)));
        return free;
    };
    QString base = name;
    for (int next = 2; !isFree(base); ++next)
        base = u"%1_%2"_s.arg(name).arg(next);
    return base;
}

QString ReferenceAttachments::attachReference(const SavedReference &reference)
{
    const Library &library = m_shell.store.requireLibrary();
    QList<QUuid> images = m_shell.savedReferences.liveImages(reference);
    images.removeIf(
        [&](const QUuid &id) { return !library.workspace().isFile(library.tables().assets.record(id)->localFilePath); });
    const QList<QUuid> &attached = m_state.request().referenceIDs;
    if (images.isEmpty())
        throw PeloraError(
            u"This reference's images are missing or in Trash. Restore one, or edit the reference and choose others."_s);
    if (std::ranges::any_of(images, [&](const QUuid &id) { return attached.contains(id); }))
        throw PeloraError(u"An image from this group is already attached. Remove it before attaching the saved group."_s);
    if (attached.size() + images.size() > most)
        throw PeloraError(u"Use up to 8 reference images per prompt."_s);

    // An image that was attached before may still have the name of that time.
    m_state.synchronizeReferenceNames();
    QList<ReferenceBinding> bindings = m_state.request().referenceBindings.value_or(QList<ReferenceBinding>());
    bindings.removeIf([&](const ReferenceBinding &binding) { return images.contains(binding.assetID); });
    const QString name = freeName(ReferenceBinding::handle(reference.name), images.size(), bindings);
    if (characterCount(name) > 47)
        throw PeloraError(u"Shorten the saved reference name before attaching it."_s);
    const auto unless = [](const QString &text, const QString &none) {
        return text == none ? std::nullopt : std::optional(text);
    };
    for (const QUuid &id : std::as_const(images)) {
        const bool single = images.size() == 1;
        bindings.append({.assetID = id,
            .label = single ? name : name + QString::number(images.indexOf(id) + 1),
            .role = unless(reference.kind, u"Generic"_s),
            .group = single ? std::nullopt : std::optional(name),
            .subject = unless(reference.subject, QString())});
    }
    ReferenceMentions::resolve({}, bindings);
    m_state.edit([&](GenerationRequest &request) {
        request.referenceBindings = bindings;
        request.referenceIDs += images;
    });
    m_state.report(u"Attached @%1 · %2 image(s)."_s.arg(name, QString::number(images.size())));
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
    if (!attachMentioned(referenceID))
        return;
    m_state.setMode(ComposerMode::generation);
    m_state.focus();
}
