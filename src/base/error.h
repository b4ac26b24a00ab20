#pragma once

#include <QString>

#include <exception>

// A refusal or failure in one sentence for the user. Whoever shows it shows exactly this text.
class PeloraError : public std::exception {
public:
    explicit PeloraError(const QString &message)
        : m_message(message)
        , m_bytes(message.toUtf8())
    {
    }

    const QString &message() const { return m_message; }
    const char *what() const noexcept override { return m_bytes.constData(); }

private:
    QString m_message;
    QByteArray m_bytes;
};

// Work that was called off. Nobody shows it.
class Cancelled : public std::exception {
public:
    const char *what() const noexcept override { return "Cancelled"; }
};

// The text that a view shows for any caught exception; empty when work was called off, or ended with what it belongs to.
QString messageOf(std::exception_ptr error);
