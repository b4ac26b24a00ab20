#pragma once

#include <QTemporaryDir>

// Gives this process a home, settings and cache folder of its own, and removes them at the end. Tests, the demo,
// pictures and benchmarks make one first thing, so that they never touch the user's library, settings, keyring or running
// application. Made before the application object.
class OwnFolders {
public:
    // The session bus leads to the user's keyring and file manager, but also to the screen reader and the dark mode. Only who has
    // a stand-in for the keyring may keep it.
    enum class SessionBus { Without, Users };
    explicit OwnFolders(SessionBus bus = SessionBus::Without);

    QString path() const { return m_folder.path(); }

private:
    QTemporaryDir m_folder;
};
