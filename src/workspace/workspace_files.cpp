#include "workspace/workspace_files.h"

#include "base/text.h"
#include "workspace/media_folder.h"
#include "workspace/purge_journal.h"
#include "workspace/work_file.h"

#include <QSet>

namespace {

constexpr const char *mediaFolders[] = {"generated", "imported", "references", "thumbnails"};

// File systems allow 255 bytes, which 80 letters of some scripts exceed. This leaves room for a number and an extension.
QString shortened(const QString &name, const QString &suffix)
{
    qsizetype count = 80 - suffix.size();
    QString text = firstCharacters(name, count);
    while (count > 0 && (text + suffix).toUtf8().size() > 200)
        text = firstCharacters(name, --count);
    return text;
}

QSet<QString> namesToPurge(const Folder &workspace)
{
    try {
        const QStringList paths = PurgeJournal(workspace).pendingCleanupPaths();
        return {paths.begin(), paths.end()};
    } catch (const PeloraError &) {
        return {}; // nothing is ever purged by a damaged journal
    }
}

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
        if (!found || found->kind != FileInfo::Kind::Folder || found->link)
            return;
        root.removeLeftovers(folder);
        if (!deep)
            return;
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
            if (gap && !safe.isEmpty())
                safe += u'-';
            safe += QChar::fromUcs4(c);
        }
        gap = !kept;
    }
    safe = shortened(safe, suffix);
    return (safe.isEmpty() ? u"Untitled"_s : safe) + suffix;
}

template<class Take>
QString UniqueNames::first(const QString &folder, const QString &stem, const QString &extension, Take take)
{
    const QString start = folder + u'/' + WorkspaceFiles::safeName(stem) + u'-';
    const QString end = isExtension(extension) ? u'.' + extension.toLower() : QString();
    if (!m_toPurge)
        m_toPurge = namesToPurge(m_workspace);
    int &number = m_counted[start + end];
    for (;;) {
        const QString path = start + QString::number(++number).rightJustified(3, u'0') + end;
        if (!m_toPurge->contains(path) && take(path))
            return path;
    }
}

QString UniqueNames::uniquePath(const QString &folder, const QString &stem, const QString &extension)
{
    return first(folder, stem, extension, [&](const QString &path) { return !m_workspace.exists(path); });
}

QString UniqueNames::place(NewFile &file, const QString &folder, const QString &stem, const QString &extension)
{
    return first(folder, stem, extension, [&](const QString &path) { return m_workspace.place(file, path); });
}
