#include "shell/file_chooser.h"

QString filePatterns(const QStringList &extensions)
{
    QStringList patterns;
    for (const QString &extension : extensions)
        patterns << u"*."_s + extension << u"*."_s + extension.toUpper();
    return patterns.join(u' ');
}

void FileChooser::chooseFile(const FileQuestion &question, const std::function<void(const QString &)> &then)
{
    ask(ForFile, question, [then](const QStringList &paths) { then(paths.first()); });
}

void FileChooser::chooseFiles(const FileQuestion &question, std::function<void(const QStringList &)> then)
{
    ask(ForFiles, question, std::move(then));
}

void FileChooser::chooseFolder(const FileQuestion &question, const std::function<void(const QString &)> &then)
{
    ask(ForFolder, question, [then](const QStringList &paths) { then(paths.first()); });
}

void FileChooser::chooseName(const FileQuestion &question, const std::function<void(const QString &)> &then)
{
    ask(ForName, question, [then](const QStringList &paths) { then(paths.first()); });
}

void FileChooser::ask(Asking asking, const FileQuestion &question, std::function<void(const QStringList &)> then)
{
    if (m_asking != Nothing)
        return Q_EMIT changed(); // the dialog comes to the front
    m_asking = asking;
    m_question = question;
    m_then = std::move(then);
    Q_EMIT changed();
}

void FileChooser::answer(const QList<QUrl> &chosen)
{
    if (std::exchange(m_asking, Nothing) == Nothing)
        return;
    const auto then = std::exchange(m_then, {});
    Q_EMIT changed();
    QStringList paths;
    for (const QUrl &url : chosen) {
        if (url.isLocalFile())
            paths.append(url.toLocalFile());
    }
    if (!paths.isEmpty())
        then(paths);
}
