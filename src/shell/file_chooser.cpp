#include "shell/file_chooser.h"

#include "base/next_signal.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>
#include <QDeadlineTimer>
#include <QPointer>
#include <QRegularExpression>

QString filePatterns(const QStringList &extensions)
{
    QStringList patterns;
    for (const QString &extension : extensions)
        patterns << u"*."_s + extension << u"*."_s + extension.toUpper();
    return patterns.join(u' ');
}

void FileChooser::chooseFile(const FileQuestion &question, const std::function<void(const QString &)> &then)
{
    ask(ForFile, question, [then](const QStringList &paths) { then(paths.first()); });
}

void FileChooser::chooseFiles(const FileQuestion &question, std::function<void(const QStringList &)> then)
{
    ask(ForFiles, question, std::move(then));
}

void FileChooser::chooseFolder(const FileQuestion &question, const std::function<void(const QString &)> &then)
{
    ask(ForFolder, question, [then](const QStringList &paths) { then(paths.first()); });
}

void FileChooser::chooseName(const FileQuestion &question, const std::function<void(const QString &)> &then)
{
    ask(ForName, question, [then](const QStringList &paths) { then(paths.first()); });
}

// Where the desktop's portal shows the dialog, it stays open when Qt hides it. The portal lists what it shows for us.
static QCoro::Task<> closePortalsDialogs()
{
    const QDBusConnection bus = QDBusConnection::sessionBus();
    const QString portal = u"org.freedesktop.portal.Desktop"_s;
    const QString ours = u"/org/freedesktop/portal/desktop/request/"_s + bus.baseService().mid(1).replace(u'.', u'_');
    auto list = QDBusMessage::createMethodCall(portal, ours, u"org.freedesktop.DBus.Introspectable"_s, u"Introspect"_s);
    list.setAutoStartService(false);
    QDBusPendingCallWatcher call(bus.asyncCall(list, 3000));
    if (!call.isFinished())
        co_await nextSignal(&call, &QDBusPendingCallWatcher::finished);
    const QDBusPendingReply<QString> reply = call;
    static const QRegularExpression request(u"<node name=\"(\\w+)\""_s);
    for (const auto &each : request.globalMatch(reply.isValid() ? reply.value() : QString()))
        bus.send(QDBusMessage::createMethodCall(
            portal, ours + u'/' + each.captured(1), u"org.freedesktop.portal.Request"_s, u"Close"_s));
}

static QCoro::Task<> askAgain(QPointer<FileChooser> chooser)
{
    co_await closePortalsDialogs();
    if (chooser && chooser->asking() != FileChooser::Nothing)
        Q_EMIT chooser->changed();
}

void FileChooser::ask(Asking asking, const FileQuestion &question, std::function<void(const QStringList &)> then)
{
    static QDeadlineTimer opens; // until then the portal may not list the dialog, and a double click would open two
    if (m_asking != Nothing && !opens.hasExpired())
        return;
    opens.setRemainingTime(1000);
    if (m_asking != Nothing)
        return void(askAgain(this)); // the dialog comes to the front
    m_asking = asking;
    m_question = question;
    m_then = std::move(then);
    Q_EMIT changed();
}

void FileChooser::answer(const QList<QUrl> &chosen)
{
    if (std::exchange(m_asking, Nothing) == Nothing)
        return;
    const auto then = std::exchange(m_then, {});
    Q_EMIT changed();
    QStringList paths;
    for (const QUrl &url : chosen) {
        if (url.isLocalFile())
            paths.append(url.toLocalFile());
    }
    if (!paths.isEmpty())
        then(paths);
}
