#pragma once

#include "base/http.h"

#include <QFile>

// The file that a download is written to. It knows how to ask for the rest after a break, and vanishes with this object
// unless it was finished.
class HttpDownload {
public:
    explicit HttpDownload(const QString &path);
    ~HttpDownload();

    bool begun() const { return m_begun; }
    // The headers that ask for the missing rest, provided that the server still has the same file.
    QList<std::pair<QByteArray, QByteArray>> rangeHeaders() const;

    // Takes the head of a successful reply: a whole file starts from the beginning, a part must fit the end.
    bool begin(const HttpReply &head);
    bool write(const QByteArray &bytes); // returns whether the file is now longer than ever before
    bool isWhole() const { return m_total < 0 || m_size == m_total; }
    void finish();

    qint64 size() const { return m_size; }
    qint64 total() const { return m_total; } // -1 when the server doesn't tell

private:
    void sync();
    [[noreturn]] void fail() const;

    QFile m_file;
    QByteArray m_version;
    qint64 m_size = 0;
    qint64 m_total = -1;
    qint64 m_longest = 0;
    qint64 m_unsynced = 0;
    bool m_begun = false;
    bool m_finished = false;
};
