#include "support/own_folders.h"

#include <QDir>

OwnFolders::OwnFolders()
{
    const auto give = [&](const char *variable, const char *name) {
        const QString folder = m_folder.filePath(QString::fromLatin1(name));
        QDir().mkpath(folder);
        qputenv(variable, folder.toUtf8());
    };
    if (!m_folder.isValid())
        qFatal("No temporary folder: %s", qPrintable(m_folder.errorString()));
    give("HOME", "home");
    give("XDG_CONFIG_HOME", "config");
    give("XDG_DATA_HOME", "data");
    give("XDG_STATE_HOME", "state");
    give("XDG_CACHE_HOME", "cache");
    give("XDG_RUNTIME_DIR", "run");
    QFile::setPermissions(m_folder.filePath(QStringLiteral("run")), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    // The session bus leads to the user's keyring and file manager.
    qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    qunsetenv("PELORA_WORKSPACE");
}
