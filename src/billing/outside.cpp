#include "billing/outside.h"

#include "base/next_signal.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>
#include <QDesktopServices>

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

Outside Outside::real()
{
    return {.keyring = [] { return keyringStore(u"app.pelora.providers"_s); },
        .gateway = QStringLiteral(PELORA_GATEWAY),
        .checkoutHosts = QStringLiteral(PELORA_CHECKOUT_HOSTS).split(u' ', Qt::SkipEmptyParts),
        .support = QStringLiteral(PELORA_SUPPORT),
        .browse = QDesktopServices::openUrl,
        .computerName = prettyHostname};
}
