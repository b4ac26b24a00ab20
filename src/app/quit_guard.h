#pragma once

#include "shell/alerts.h"
#include "store/library_store.h"

class BillingState;

// Closing the library window quits the application. While work would be lost, the user is asked first.
class QuitGuard : public QObject {
    Q_OBJECT

public:
    QuitGuard(QObject &window, LibraryStore &store, Alerts &alerts, const BillingState &billing);

    // Returns false when the user may have to be asked first. The application then quits by itself if they agree.
    bool mayQuit();

protected:
    bool eventFilter(QObject *window, QEvent *event) override;

private:
    QCoro::Task<> askIfNeeded();
    void quit();

    LibraryStore &m_store;
    Alerts &m_alerts;
    const BillingState &m_billing;
    bool m_quitting = false;
    Lifetime m_whileAlive;
};
