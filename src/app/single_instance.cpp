#include "app/single_instance.h"

#include "base/error.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>
#include <QUrl>

// The runtime folder belongs to the user alone; a name beside the settings could be too long for a socket.
static QString socketPath(const QString &settingsFolder)
{
    const QByteArray hash = QCryptographicHash::hash(settingsFolder.toUtf8(), QCryptographicHash::Sha256).toHex().first(16);
    return u"%1/pelora-studio-%2"_s.arg(
        QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation), QString::fromLatin1(hash));
}

SingleInstance::SingleInstance(const QString &settingsFolder, const QString &link, const QByteArray &activationToken)
    : m_path(socketPath(settingsFolder))
    , m_lock(m_path + u".lock"_s)
{
    m_lock.setStaleLockTime(0);
    const QByteArray message = QUrl::toPercentEncoding(link) + '#' + activationToken.toPercentEncoding() + '\n';
    // The first may still be starting, and then it answers soon, or just be closing, and then its place is free soon.
    for (const QDeadlineTimer deadline(10'000); !deadline.hasExpired(); QThread::msleep(50)) {
        m_first = m_lock.tryLock() || m_lock.error() != QLockFile::LockFailedError;
        if (m_first)
            listen();
        if (m_first || callFirst(message, deadline))
            return;
    }
    throw PeloraError(u"Pelora Studio is already running, but doesn't answer."_s);
}

// Once it has been told, only its end is a reason to call again: a link works once.
bool SingleInstance::callFirst(const QByteArray &message, const QDeadlineTimer &deadline) const
{
    QLocalSocket socket;
    socket.connectToServer(m_path);
    if (!socket.waitForConnected(1000))
        return false;
    socket.write(message);
    return socket.waitForReadyRead(int(deadline.remainingTime()));
}

void SingleInstance::answer(QLocalSocket &caller)
{
    if (!caller.canReadLine())
        return;
    const QByteArrayList parts = caller.readLine().trimmed().split('#');
    // Qt takes the token from there as it raises the window. Programs that start later must not inherit it.
    constexpr const char *activationToken = "XDG_ACTIVATION_TOKEN";
    qputenv(activationToken, QByteArray::fromPercentEncoding(parts.value(1)));
    Q_EMIT called(QUrl::fromPercentEncoding(parts[0]));
    qunsetenv(activationToken);
    caller.write("1");
}

void SingleInstance::listen()
{
    connect(&m_server, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket *caller = m_server.nextPendingConnection()) {
            connect(caller, &QLocalSocket::disconnected, caller, &QObject::deleteLater);
            connect(caller, &QLocalSocket::readyRead, this, [this, caller] { answer(*caller); });
            answer(*caller);
        }
    });
    connect(qApp, &QCoreApplication::aboutToQuit, &m_server, &QLocalServer::close);
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    QLocalServer::removeServer(m_path); // of a process that crashed
    if (!m_server.listen(m_path))
        qWarning("Further starts can't find this one: %s", qPrintable(m_server.errorString()));
}
