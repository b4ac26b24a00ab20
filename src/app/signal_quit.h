#pragma once

#include <QSocketNotifier>

// While one exists, SIGTERM, SIGINT and SIGHUP end the event loop, so that everything is closed and saved as after any quit.
// Nobody is asked: whoever sends a signal doesn't wait for answers. The same signal again ends the process at once.
class SignalQuit {
public:
    SignalQuit();
    ~SignalQuit();

private:
    QSocketNotifier m_arrived;
};
