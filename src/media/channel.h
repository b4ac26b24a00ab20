#pragma once

#include "base/descriptor.h"
#include "base/error.h"

#include <QDataStream>
#include <QIODevice>

#include <chrono>

// One end of the socket between the application and a pelora-media. It carries whole messages, in order. One thread may send
// while another receives. Sending and receiving throw Gone when the other side has ended, or sends what it never would by itself.
class Channel {
public:
    // A helper that ends unasked was ended by its file, as a rule, and the sentence says so.
    class Gone : public PeloraError {
    public:
        Gone();
    };

    explicit Channel(Descriptor socket);

    // An open file, such as a memfd, can go along with a message. The sender keeps its own descriptor.
    void send(const QByteArray &message, int file = -1) const;
    // Makes the other side's receive() throw PeloraError with this sentence.
    void sendFailure(const QString &sentence) const;

    // Waits for the next message. `file` gets the open file that came with it, if any.
    QByteArray receive(Descriptor *file = nullptr) const;
    // Whether receive() has something to return or throw, after waiting for at most so long.
    bool isReady(std::chrono::milliseconds patience = {}) const;

    int socket() const { return m_socket; } // for shutdown(2)

private:
    void send(const QByteArray &message, bool isFailure, int file) const;

    Descriptor m_socket;
};

// A message of values, which a QDataStream reads back in the same order.
template<class... Values>
QByteArray packed(const Values &...values)
{
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    (stream << ... << values);
    return message;
}

// Reads such a message. Who sent it may have been taken over by a bad file, and then say anything: what isn't made of such values
// throws Gone.
template<class... Values>
void unpack(const QByteArray &message, Values &...values)
{
    QDataStream stream(message);
    try {
        (stream >> ... >> values);
    } catch (const std::exception &) { // a list claims to be longer than the memory
        throw Channel::Gone();
    }
    if (stream.status() != QDataStream::Ok)
        throw Channel::Gone();
}
