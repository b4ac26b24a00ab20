#include "support/own_folders.h"

#include <QDir>
#include <QStandardPaths>

OwnFolders::OwnFolders(SessionBus bus)
{
    const auto give = [&](const char *variable, const char *name) {
        const QString folder = m_folder.filePath(QString::fromLatin1(name));
        QDir().mkpath(folder);
        qputenv(variable, folder.toUtf8());
    };
    if (!m_folder.isValid())
        qFatal("No temporary folder: %s", qPrintable(m_folder.errorString()));
    // The display lets in whoever knows this file, which some desktops keep at home and name nowhere.
    if (const QString cookies = QDir::home().filePath(u".Xauthority"_s);
        qEnvironmentVariableIsEmpty("XAUTHORITY") && QFile::exists(cookies))
        qputenv("XAUTHORITY", cookies.toUtf8());
    const QString settings = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
    give("HOME", "home");
    give("XDG_CONFIG_HOME", "config");
    if (bus == SessionBus::Users) // so is ibus, an input method
        QFile::link(settings + u"/ibus"_s, m_folder.filePath(u"config/ibus"_s));
    give("XDG_DATA_HOME", "data");
    give("XDG_STATE_HOME", "state");
    give("XDG_CACHE_HOME", "cache");
    // Display and sound are reached through the user's own. What the application puts there is named after its settings folder.
    if (qEnvironmentVariableIsEmpty("XDG_RUNTIME_DIR")) {
        give("XDG_RUNTIME_DIR", "run");
        QFile::setPermissions(m_folder.filePath(u"run"_s), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    if (bus == SessionBus::Without)
        qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    qputenv("GSETTINGS_BACKEND", "memory"); // file dialogs save their look, and would do so through the bus
    qunsetenv("PELORA_WORKSPACE");
}
