#include "app/quit_guard.h"

#include "billing/billing_state.h"

#include <QCoreApplication>
#include <QEvent>

static bool holdsEdits(const LibraryStore &store)
{
    return store.library() && store.library()->holdsEdits();
}

QuitGuard::QuitGuard(QObject &window, LibraryStore &store, Alerts &alerts, const BillingState &billing)
    : m_store(store)
    , m_alerts(alerts)
    , m_billing(billing)
{
    window.installEventFilter(this);
}

bool QuitGuard::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::Close || mayQuit())
        return false;
    event->ignore();
    return true;
}

bool QuitGuard::mayQuit()
{
    if (m_quitting || (!m_store.isBusy() && !m_store.hasUnsavedMetadata() && !holdsEdits(m_store)))
        return true;
    askIfNeeded();
    return false;
}

void QuitGuard::quit()
{
    m_quitting = true;
    QCoreApplication::quit();
}

// What is just being written is no reason to ask.
QCoro::Task<> QuitGuard::askIfNeeded()
{
    co_await m_whileAlive(m_store.metadataWritten());
    const bool unsaved = m_store.hasUnsavedMetadata();
    const bool held = holdsEdits(m_store);
    if (!unsaved && !held && !m_store.isBusy())
        co_return quit();
    const QList<SideFileOwner *> files = m_store.sideFiles();
    const bool canSaveAgain = held || std::ranges::any_of(files, &SideFileOwner::canRetrySave); // damaged files can't
    const QString unsavedText = u"Some changes haven’t been saved. Choose Keep Working, then open Workspace Health %1before "
                                "quitting.\n\n"_s.arg(canSaveAgain ? u"and choose Try Saving Again "_s : QString());
    const QString heldText = u"The latest state of your generations hasn’t been saved. Check that your workspace "
                             "folder is available and your disk has free space.\n\n"_s;
    m_alerts.ask({.title = u"Work is still in progress"_s,
        .message = (unsaved ? unsavedText : QString()) + (held ? heldText : QString())
            + u"Quitting stops files that are being imported, exported or downloaded. AI generations may continue "
              "online and still cost %1. You can find saved generation requests in History."_s.arg(
                  m_billing.hasGateway() ? u"credits or money"_s : u"money"_s),
        .answers = {{.title = u"Quit"_s, .action = [this] { quit(); }}, {.title = u"Keep Working"_s, .action = [] {}}},
        .ofProgram = true});
}
