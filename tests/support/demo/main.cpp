#include "app/application.h"
#include "support/own_folders.h"
#include "support/sample_library.h"

#include <QCoreApplication>
#include <QDir>

int main(int argc, char **argv)
{
    OwnFolders folders;
    const QString workspace = QDir::home().filePath(QStringLiteral("Pictures/Pelora"));
    {
        const QCoreApplication forItsWorkers(argc, argv);
        makeSampleLibrary(workspace);
    }
    qputenv("PELORA_WORKSPACE", workspace.toUtf8());
    return runApplication(argc, argv);
}
