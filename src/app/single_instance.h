#pragma once

#include <QLocalServer>
#include <QLockFile>

// One process works on a settings folder. Every further start asks the first to show its window, and ends.
class SingleInstance : public QObject {
    Q_OBJECT

public:
    // Throws PeloraError when the process that came first doesn't answer.
    explicit SingleInstance(const QString &settingsFolder);

    bool first() const { return m_first; }

Q_SIGNALS:
    void called(); // the application was started again

private:
    bool callFirst() const;
    void listen();

    const QString m_path;
    QLockFile m_lock;
    QLocalServer m_server;
    bool m_first = false;
};
