#include "workspace/work_file.h"

#include "base/descriptor.h"
#include "base/text.h"

#include <QFile>
#include <QThreadPool>
#include <QUuid>

#include <fcntl.h>

struct WorkFile::State {
    Folder workspace;
    QString name;

    // Removing a large file can take a while.
    ~State()
    {
        QThreadPool::globalInstance()->start([workspace = workspace, name = name] {
            try {
                workspace.remove(name);
            } catch (const PeloraError &error) {
                qWarning("%s", error.what()); // it goes at the next opening
            }
        });
    }
};

WorkFile::WorkFile(const Folder &workspace, const QString &extension)
{
    workspace.makeFolder(workFolder);
    const QString end = isExtension(extension) ? u'.' + extension : QString();
    m_state.reset(new State{workspace, workFolder + u'/' + uuidText(QUuid::createUuid()) + end});
}

WorkFile WorkFile::withContentsOf(
    const Folder &workspace, const QString &keptFile, const QString &extension, const std::stop_token &stop)
{
    const WorkFile file(workspace, extension);
    if (link(QFile::encodeName(keptFile).constData(), QFile::encodeName(file.path()).constData()) != 0)
        file.take(workspace.copy(keptFile, workFolder, stop));
    return file;
}

const Folder &WorkFile::workspace() const
{
    return m_state->workspace;
}

const QString &WorkFile::name() const
{
    return m_state->name;
}

QString WorkFile::path() const
{
    return workspace().absolute(name());
}

void WorkFile::take(NewFile file, Folder::Sync sync) const
{
    if (!workspace().place(file, name(), sync))
        throw FileError(u"Couldn’t create “%1”"_s.arg(name()), EEXIST);
}

void WorkFile::sync() const
{
    const Descriptor file(open(QFile::encodeName(path()).constData(), O_RDONLY | O_CLOEXEC));
    if (!file.isOpen() || fdatasync(file) != 0) {
        const int code = errno;
        throw FileError(u"Couldn’t write “%1”"_s.arg(name()), code);
    }
}
