#include "billing/outside.h"

#include "base/next_signal.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>
#include <QDeadlineTimer>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QWindow>

static QCoro::Task<QString> prettyHostname()
{
    const QString service = u"org.freedesktop.hostname1"_s;
    auto ask =
        QDBusMessage::createMethodCall(service, u"/org/freedesktop/hostname1"_s, u"org.freedesktop.DBus.Properties"_s, u"Get"_s);
    ask << service << u"PrettyHostname"_s;
    QDBusPendingCallWatcher call(QDBusConnection::systemBus().asyncCall(ask, 3000));
    if (!call.isFinished())
        co_await nextSignal(&call, &QDBusPendingCallWatcher::finished);
    const QDBusPendingReply<QDBusVariant> reply = call;
    co_return reply.isValid() ? reply.value().variant().toString() : QString();
}

// Plasma's wallet asks for its password in an ordinary window. One that opens during the splash would lie behind ours. It also
// asks when ours stays in the background, where paid jobs wait for the key.
static QCoro::Task<> windowStands()
{
    const auto stands = [] {
        const QWindow *window = QGuiApplication::focusWindow();
        return window && window->type() != Qt::SplashScreen;
    };
    const QDeadlineTimer patience(20'000);
    while (qEnvironmentVariableIsSet("KDE_SESSION_VERSION") && !stands() && !patience.hasExpired())
        co_await pause(std::chrono::milliseconds(100));
}

Outside Outside::real()
{
    return {.keyring = [] { return keyringStore(u"app.pelora.providers"_s, windowStands); },
        .gateway = QStringLiteral(PELORA_GATEWAY),
        .checkoutHosts = QStringLiteral(PELORA_CHECKOUT_HOSTS).split(u' ', Qt::SkipEmptyParts),
        .support = QStringLiteral(PELORA_SUPPORT),
        .browse = QDesktopServices::openUrl,
        .computerName = prettyHostname};
}
