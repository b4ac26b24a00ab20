#pragma once

#include <QLocalServer>
#include <QLockFile>

class QDeadlineTimer;
class QLocalSocket;

// One process works on a settings folder. Every further start hands the link that it was started with to the first, which shows
// its window, and ends. On Wayland that comes to the front only by the token that the desktop gives the program that is started.
class SingleInstance : public QObject {
    Q_OBJECT

public:
    // Throws PeloraError when the process that came first doesn't answer.
    explicit SingleInstance(const QString &settingsFolder, const QString &link = {}, const QByteArray &activationToken = {});

    bool first() const { return m_first; }

Q_SIGNALS:
    void called(const QString &link); // the application was started again

private:
    bool callFirst(const QByteArray &message, const QDeadlineTimer &deadline) const;
    void listen();
    void answer(QLocalSocket &caller);

    const QString m_path;
    QLockFile m_lock;
    QLocalServer m_server;
    bool m_first = false;
};
