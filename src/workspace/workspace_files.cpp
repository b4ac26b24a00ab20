/*
 * Lays out a workspace's folders, tidies them, and hands out file names that are free there.
 * UniqueNames::first() counts up for both uniquePath() and place(): it asks the disk, then the
 * purge journal, then hasTwin(), and last the caller's own step, which for place() puts the file
 * there. The names that hasTwin() goes by are shared by the whole process under one mutex, while
 * the counters and the names to purge belong to one UniqueNames object.
 */
#include "workspace/workspace_files.h"

#include "base/disk_names.h"
#include "base/text.h"
#include "workspace/media_folder.h"
#include "workspace/purge_journal.h"
#include "workspace/work_file.h"

#include <QMutex>
#include <QSet>

namespace {

constexpr const char *mediaFolders[] = {"generated", "imported", "references", "thumbnails"};

// File systems allow 255 bytes, which 80 letters of some scripts exceed. This leaves room for a number and an extension.
QString shortened(const QString &name, const QString &suffix)
{
    // With an ASCII suffix of 10, up to 70 characters are tried. If each takes three bytes, that
    // makes 220 bytes with the suffix, so the loop drops one at a time until 63 are left, at 199
    // bytes.
    qsizetype count = 80 - suffix.size();
    QString text = firstCharacters(name, count);
    while (count > 0 && (text + suffix).toUtf8().size() > 200)
        text = firstCharacters(name, --count);
    return text;
}

QSet<QString> namesToPurge(const Folder &workspace)
{
    try {
        QSet<QString> names;
        for (const QString &path : PurgeJournal(workspace).pendingCleanupPaths())
            names.insert(withoutCase(path));
        return names;
    } catch (const PeloraError &) {
        return {}; // nothing is ever purged by a damaged journal
    }
}

// Two names with one hash only make a free name look taken, which costs a number but never gives a
// name twice.
size_t hashOf(const QString &name)
{
    return qHash(withoutCase(name));
}

QSet<size_t> hashesIn(const Folder &workspace, const QString &folder)
{
    QSet<size_t> hashes;
    try {
        for (const QString &name : workspace.names(folder))
            hashes.insert(hashOf(name));
    } catch (const PeloraError &) {
        // It may not be there yet, and one that can't be listed still takes files.
    }
    return hashes;
}

struct SeenNames {
    QMutex mutex;
    QHash<QString, QSet<size_t>> folders;
};
Q_GLOBAL_STATIC(SeenNames, seenNames)

} // namespace

WorkspaceFiles WorkspaceFiles::prepare(const QString &path)
{
    WorkspaceFiles files{Folder(path, true)};
    files.root.makeFolder(u".pelora"_s);
    return files;
}

void WorkspaceFiles::prepareInbox() const
{
    for (const char *name : mediaFolders)
        makeMediaFolder(root, u"Inbox/"_s + QLatin1String(name));
}

QString WorkspaceFiles::createProjectFolder(const QString &name) const
{
    // Part of a new UUID keeps projects of one name apart. safeName() lets no slash through, so
    // the folder lies directly below the root, where removeLeftovers() looks for it.
    const QString folder = safeName(name) + u'-' + uuidText(QUuid::createUuid()).left(8);
    for (const char *name : mediaFolders)
        root.makeFolder(folder + u'/' + QLatin1String(name));
    return folder;
}

void WorkspaceFiles::emptyWorkFolder() const
{
    try {
        root.removeAll(workFolder);
    } catch (const PeloraError &error) {
        qWarning("The work folder wasn't emptied: %s", error.what());
    }
}

void WorkspaceFiles::removeLeftovers() const
{
    removeLeftoversIn({});
    removeLeftoversIn(u".pelora"_s, true);
    removeLeftoversIn(u"Inbox/transfers"_s);
    for (const QString &folder : root.names({})) {
        for (const char *name : mediaFolders)
            removeLeftoversIn(folder + u'/' + QLatin1String(name));
    }
}

void WorkspaceFiles::removeLeftoversIn(const QString &folder, bool deep) const
{
    try {
        const auto found = root.info(folder);
        // A linked folder isn't entered, so tidying neither leaves the workspace nor runs in a
        // circle.
        if (!found || found->kind != FileInfo::Kind::Folder || found->link)
            return;
        root.removeLeftovers(folder);
        if (!deep)
            return;
        // Each call catches its own errors, so one unreadable folder doesn't keep its neighbours
        // from being tidied.
        for (const QString &name : root.names(folder))
            removeLeftoversIn(folder + u'/' + name, true);
    } catch (const PeloraError &error) {
        qWarning("%s wasn't tidied up: %s", qPrintable(folder), error.what()); // a disk's "lost+found" can't be read
    }
}

QString WorkspaceFiles::safeName(const QString &text, const QString &suffix)
{
    QString safe;
    bool gap = false;
    for (const char32_t c : text.toUcs4()) {
        const bool kept = QChar::isLetterOrNumber(c) || QChar::isMark(c) || c == U'-' || c == U'_';
        if (kept) {
            // A run of other characters becomes one "-", and only when a kept one follows: " My
            // fox! " gives "My-fox".
            if (gap && !safe.isEmpty())
                safe += u'-';
            safe += QChar::fromUcs4(c);
        }
        gap = !kept;
    }
    safe = shortened(safe, suffix);
    return (safe.isEmpty() ? u"Untitled"_s : safe) + suffix;
}

// Whether a file there has this name but for case. Listing a large folder takes longer than all else that is done for a new file,
// so what was seen is kept, and the folder listed again only when a name seems to be taken: its file may be gone by now.
bool UniqueNames::hasTwin(const QString &folder, const QString &name)
{
    const size_t hash = hashOf(name);
    const QMutexLocker lock(&seenNames->mutex);
    QSet<size_t> &hashes = seenNames->folders[m_workspace.path() + u'/' + folder];
    if (hashes.isEmpty() || (hashes.contains(hash) && !m_listed.contains(folder))) {
        hashes = hashesIn(m_workspace, folder);
        m_listed.insert(folder);
    }
    if (hashes.contains(hash))
        return true;
    // Taken before the file exists, so that another thread asking meanwhile gets another name. If
    // the caller's step then fails, the name stays taken until the folder is listed again.
    hashes.insert(hash);
    return false;
}

void UniqueNames::note(const Folder &workspace, const QString &path)
{
    const QMutexLocker lock(&seenNames->mutex);
    // A folder that wasn't listed yet needs no entry: its first listing will find the file.
    const auto seen = seenNames->folders.find(workspace.path() + u'/' + path.section(u'/', 0, -2));
    if (seen != seenNames->folders.end())
        seen->insert(hashOf(path.section(u'/', -1)));
}

template<class Take>
QString UniqueNames::first(const QString &folder, const QString &stem, const QString &extension, Take take)
{
    const QString start = WorkspaceFiles::safeName(stem) + u'-';
    const QString end = isExtension(extension) ? u'.' + extension.toLower() : QString();
    if (!m_toPurge)
        m_toPurge = namesToPurge(m_workspace);
    int &number = m_counted[withoutCase(folder + u'/' + start + end)];
    for (;;) {
        const QString name = start + QString::number(++number).rightJustified(3, u'0') + end;
        const QString path = folder + u'/' + name;
        // The order matters: hasTwin() records the name as taken, so it comes after the checks
        // that change nothing, and take() may move the file, so it comes last.
        if (!m_workspace.exists(path) && !m_toPurge->contains(withoutCase(path)) && !hasTwin(folder, name) && take(path))
            return path;
    }
}

QString UniqueNames::uniquePath(const QString &folder, const QString &stem, const QString &extension)
{
    return first(folder, stem, extension, [](const QString &) { return true; });
}

QString UniqueNames::place(NewFile &file, const QString &folder, const QString &stem, const QString &extension)
{
    return first(folder, stem, extension, [&](const QString &path) { return m_workspace.place(file, path); });
}
