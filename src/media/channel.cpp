/*
 * Carries whole messages over a socket that may split them anywhere. Each goes as a Header of
 * fixed size and then as many bytes as that names, with an open file, if any, attached to the
 * header. send() and receive() keep to the same order, and sendAll() and receiveAll() loop until
 * the full count has passed.
 */
#include "media/channel.h"

#include <poll.h>
#include <sys/socket.h>

#include <cstring>

namespace {

struct Header {
    qint64 size = 0;
    qint64 isFailure = 0;
};

// The room beside a message in which one open file travels.
struct Attachment {
    alignas(cmsghdr) char bytes[CMSG_SPACE(sizeof(int))] = {};
};

void sendAll(int socket, const void *from, std::size_t size, int file)
{
    iovec rest{const_cast<void *>(from), size};
    while (rest.iov_len > 0) {
        Attachment attachment;
        msghdr message{.msg_iov = &rest, .msg_iovlen = 1};
        // Only the first bytes carry the file, or the other side would get a descriptor for each
        // part. After EINTR nothing has gone out, so the file is attached again.
        if (file >= 0 && rest.iov_len == size) {
            message.msg_control = attachment.bytes;
            message.msg_controllen = sizeof attachment.bytes;
            cmsghdr *entry = CMSG_FIRSTHDR(&message);
            *entry = {.cmsg_len = CMSG_LEN(sizeof file), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS};
            std::memcpy(CMSG_DATA(entry), &file, sizeof file);
        }
        // Without MSG_NOSIGNAL, writing to a side that has ended would raise SIGPIPE, which by
        // default ends this process, too.
        const ssize_t count = sendmsg(socket, &message, MSG_NOSIGNAL);
        // If 10 of 16 bytes went out, the next round starts at byte 10 with 6 left.
        if (count >= 0)
            rest = {static_cast<char *>(rest.iov_base) + count, rest.iov_len - std::size_t(count)};
        else if (errno != EINTR)
            throw Channel::Gone();
    }
}

// Returns the open file that came with the bytes, if any.
Descriptor receiveAll(int socket, void *to, std::size_t size)
{
    Descriptor file;
    iovec rest{to, size};
    while (rest.iov_len > 0) {
        Attachment attachment;
        msghdr message{.msg_iov = &rest, .msg_iovlen = 1, .msg_control = attachment.bytes, .msg_controllen = sizeof attachment};
        // MSG_CMSG_CLOEXEC keeps the received file from leaking into programs that another thread
        // starts meanwhile.
        const ssize_t count = recvmsg(socket, &message, MSG_CMSG_CLOEXEC);
        if (count < 0 && errno == EINTR)
            continue;
        // 0 means that the other side has closed its end.
        if (count <= 0)
            throw Channel::Gone();
        if (const cmsghdr *entry = CMSG_FIRSTHDR(&message); entry && entry->cmsg_type == SCM_RIGHTS) {
            int received = -1;
            std::memcpy(&received, CMSG_DATA(entry), sizeof received);
            file = Descriptor(received);
        }
        rest = {static_cast<char *>(rest.iov_base) + count, rest.iov_len - std::size_t(count)};
    }
    return file;
}

} // namespace

Channel::Gone::Gone()
    : PeloraError(u"This file could not be read."_s)
{
}

Channel::Channel(Descriptor socket)
    : m_socket(std::move(socket))
{
}

void Channel::send(const QByteArray &message, int file) const
{
    send(message, false, file);
}

void Channel::sendFailure(const QString &sentence) const
{
    send(sentence.toUtf8(), true, -1);
}

void Channel::send(const QByteArray &message, bool isFailure, int file) const
{
    const Header header{message.size(), isFailure};
    sendAll(m_socket, &header, sizeof header, file);
    sendAll(m_socket, message.constData(), std::size_t(message.size()), -1);
}

QByteArray Channel::receive(Descriptor *file) const
{
    constexpr qint64 longest = 1 << 30; // the largest pictures take an eighth of that
    Header header;
    Descriptor received = receiveAll(m_socket, &header, sizeof header);
    // The size is the other side's word, so it is checked before memory is set aside for it.
    if (header.size < 0 || header.size > longest)
        throw Gone();
    QByteArray message(header.size, Qt::Uninitialized);
    receiveAll(m_socket, message.data(), std::size_t(message.size()));
    // Thrown only after the sentence has been read in full, so that the next receive() starts at a
    // header again.
    if (header.isFailure)
        throw PeloraError(QString::fromUtf8(message));
    if (file)
        *file = std::move(received);
    return message;
}

bool Channel::isReady(std::chrono::milliseconds patience) const
{
    pollfd waiting{m_socket, POLLIN, 0};
    // A closed connection wakes poll(), too, and receive() then throws. A timeout, or a poll()
    // that fails or is interrupted, counts as not ready.
    return poll(&waiting, 1, int(patience.count())) > 0;
}
