/*
 * Writes a download to its file and keeps what is needed to go on after a break: the size so far,
 * the expected total and the version. For each successful reply begin() comes first, then write()
 * for the bytes as they arrive; finish() comes last.
 */
#include "base/http_download.h"

#include "base/files.h"

#include <unistd.h>

#include <cerrno>

constexpr qint64 syncEvery = 16 << 20;

HttpDownload::HttpDownload(const QString &path)
    : m_file(path)
{
    if (!m_file.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
        fail();
}

HttpDownload::~HttpDownload()
{
    if (!m_finished)
        m_file.remove();
}

QList<std::pair<QByteArray, QByteArray>> HttpDownload::rangeHeaders() const
{
    // Without a version the server couldn't tell whether its file has changed, so the next request
    // asks for all of it.
    if (m_size == 0 || m_version.isEmpty())
        return {};
    return {{"Range", "bytes=" + QByteArray::number(m_size) + '-'}, {"If-Range", m_version}};
}

bool HttpDownload::begin(const HttpReply &head)
{
    m_begun = true;
    if (head.status == 206) {
        // bytes 1000-1999/2000
        const QByteArray range = head.header("Content-Range");
        // A part is taken only if it was asked for, starts at m_size and, when the total is known,
        // names the same total.
        return !rangeHeaders().isEmpty() && range.startsWith("bytes " + QByteArray::number(m_size) + '-')
            && (m_total < 0 || range.endsWith('/' + QByteArray::number(m_total)));
    }
    if (!m_file.resize(0) || !m_file.seek(0))
        fail();
    m_size = 0;
    const QByteArray length = head.header("Content-Length");
    m_total = length.isEmpty() ? -1 : length.toLongLong();
    // If-Range compares exactly, which a weak tag ("W/…") isn't made for.
    m_version = head.header("ETag");
    if (!m_version.startsWith('"'))
        m_version = head.header("Last-Modified");
    return true;
}

bool HttpDownload::write(const QByteArray &bytes)
{
    if (m_file.write(bytes) != bytes.size())
        fail();
    m_size += bytes.size();
    m_unsynced += bytes.size();
    if (m_unsynced >= syncEvery)
        sync();
    // m_longest outlives a restart: after a break at 5000 bytes and a new start from 0, this stays
    // false until the size passes 5000.
    const bool gained = m_size > m_longest;
    m_longest = std::max(m_longest, m_size);
    return gained;
}

void HttpDownload::finish()
{
    // Comes before the flag, so that the file is still removed if this throws.
    sync();
    m_finished = true;
}

void HttpDownload::sync()
{
    if (fdatasync(m_file.handle()) != 0)
        fail();
    m_unsynced = 0;
}

void HttpDownload::fail() const
{
    throw FileError(u"Couldn’t save a download"_s, errno);
}
