#include "app/signal_quit.h"

#include <QCoreApplication>

#include <sys/eventfd.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

namespace {

constexpr int signals[] = {SIGTERM, SIGINT, SIGHUP};
int event = -1;

void note(int)
{
    const int error = errno;
    eventfd_write(event, 1);
    errno = error;
}

// Leaves alone what the application's starter had it ignore: with `nohup` it outlives its terminal, and in the background of a
// script a Ctrl+C is meant for others.
void handleWith(void (*handler)(int))
{
    struct sigaction action = {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART | SA_RESETHAND;
    for (const int signal : signals) {
        struct sigaction before = {};
        sigaction(signal, nullptr, &before);
        if (before.sa_handler != SIG_IGN)
            sigaction(signal, &action, nullptr);
    }
}

} // namespace

SignalQuit::SignalQuit()
    : m_arrived(event = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK), QSocketNotifier::Read)
{
    QObject::connect(&m_arrived, &QSocketNotifier::activated, [this] {
        m_arrived.setEnabled(false);
        QCoreApplication::exit(0);
    });
    handleWith(note);
}

SignalQuit::~SignalQuit()
{
    handleWith(SIG_DFL);
    close(event);
}
