/*
 * Turns inotify events into one bare signal: the notifier wakes on the descriptor, the queue is
 * emptied, and listeners look at the folders for themselves.
 */
#include "base/folder_events.h"

#include <sys/inotify.h>

#include <array>
#include <cerrno>

FolderEvents::FolderEvents()
    : m_events(std::make_shared<Descriptor>(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)))
{
    if (!m_events->isOpen())
        return;
    m_notifier = std::make_unique<QSocketNotifier>(*m_events, QSocketNotifier::Read);
    connect(m_notifier.get(), &QSocketNotifier::activated, this, [this] {
        std::array<char, 1 << 14> events; // what they say can be seen in the folders
        // The descriptor doesn't block, so read() ends the loop with -1 once the queue is empty.
        while (read(*m_events, events.data(), events.size()) > 0) { }
        Q_EMIT happened();
    });
}

FolderEvents::Watch FolderEvents::watch() const
{
    return [events = m_events](const std::string &folder) {
        constexpr quint32 wanted = IN_CREATE | IN_CLOSE_WRITE | IN_MOVED_TO | IN_DELETE_SELF | IN_MOVE_SELF | IN_ONLYDIR;
        // Other failures count as success, such as ENOENT for a folder that is gone.
        return inotify_add_watch(*events, folder.c_str(), wanted) >= 0
            || (events->isOpen() && errno != ENOSPC && errno != ENOMEM);
    };
}
