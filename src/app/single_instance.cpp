#include "app/single_instance.h"

#include "base/error.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

// The runtime folder belongs to the user alone; a name beside the settings could be too long for a socket.
static QString socketPath(const QString &settingsFolder)
{
    const QByteArray hash = QCryptographicHash::hash(settingsFolder.toUtf8(), QCryptographicHash::Sha256).toHex().first(16);
    return QStringLiteral("%1/pelora-studio-%2")
        .arg(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation), QString::fromLatin1(hash));
}

SingleInstance::SingleInstance(const QString &settingsFolder)
    : m_path(socketPath(settingsFolder))
    , m_lock(m_path + QStringLiteral(".lock"))
{
    m_lock.setStaleLockTime(0);
    // The first may still be starting, and then it answers soon, or just be closing, and then its place is free soon.
    for (const QDeadlineTimer deadline(10'000); !deadline.hasExpired(); QThread::msleep(50)) {
        m_first = m_lock.tryLock() || m_lock.error() != QLockFile::LockFailedError;
        if (m_first)
            listen();
        if (m_first || callFirst())
            return;
    }
    throw PeloraError(QStringLiteral("Pelora Studio is already running, but doesn't answer."));
}

bool SingleInstance::callFirst() const
{
    QLocalSocket socket;
    socket.connectToServer(m_path);
    return socket.waitForConnected(1000) && socket.waitForReadyRead(5000);
}

void SingleInstance::listen()
{
    connect(&m_server, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket *caller = m_server.nextPendingConnection()) {
            Q_EMIT called();
            connect(caller, &QLocalSocket::disconnected, caller, &QObject::deleteLater);
            caller->write("1");
        }
    });
    connect(qApp, &QCoreApplication::aboutToQuit, &m_server, &QLocalServer::close);
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    QLocalServer::removeServer(m_path); // of a process that crashed
    if (!m_server.listen(m_path))
        qWarning("Further starts can't find this one: %s", qPrintable(m_server.errorString()));
}
