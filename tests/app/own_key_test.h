#pragma once

#include "app/tool_sheet_test.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

struct StandInProvider {
    QueueProvider provider;
};

// The library window of somebody whose own key pays a provider, without any gateway. `Remote` has that provider, which has to be
// there before the window, and goes after it.
template<class Window = WindowTest, class Remote = StandInProvider>
class OwnKeyTest : protected Remote, public Window {
protected:
    OwnKeyTest()
        : Window(standIns(Remote::provider.hosts(), {}))
    {
        waited(Window::session.root().payment()->billing().keysReady());
    }
};
