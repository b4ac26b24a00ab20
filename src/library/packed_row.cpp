#include "library/packed_row.h"

const char *RowPacker::end()
{
    constexpr std::size_t page = 256 * 1024;
    if (m_row.size() + 1 > m_left) {
        m_left = std::max(page, m_row.size() + 1);
        m_free = rows.pages.emplace_back(std::make_unique_for_overwrite<char[]>(m_left)).get();
    }
    const std::size_t gap = ~quintptr(m_free) & 1;
    char *const start = m_free + gap;
    std::memcpy(start, m_row.data(), m_row.size());
    m_free = start + m_row.size();
    m_left -= gap + m_row.size();
    return start;
}

void RowPacker::addSize(quint64 size)
{
    for (; size > 127; size >>= 7)
        m_row.push_back(char(size | 128));
    m_row.push_back(char(size));
}

void RowPacker::addBytes(QByteArrayView bytes)
{
    addSize(quint64(bytes.size()));
    m_row.insert(m_row.end(), bytes.begin(), bytes.end());
}

// Twice its size comes before a text. An odd number stands for a shared text instead.
void RowPacker::addText(QByteArrayView text)
{
    constexpr qsizetype longestShared = 100; // names of models and the like, no prompts
    if (text.size() <= longestShared) {
        Seen &seen = m_seen[qHash(text) % m_seen.size()];
        if (seen.text != text)
            seen = {text.toByteArray()};
        if (++seen.times == 3) {
            seen.number = int(rows.texts.size());
            rows.texts.push_back(text.isEmpty() ? u""_s : QString::fromUtf8(text));
        }
        if (seen.number >= 0)
            return addSize(quint64(seen.number) << 1 | 1);
    }
    addSize(quint64(text.size()) << 1);
    m_row.insert(m_row.end(), text.begin(), text.end());
}

void RowUnpacker::read(QString &value)
{
    const quint64 size = readSize();
    if (size & 1) {
        value = m_texts[size >> 1];
        return;
    }
    const qsizetype length = qsizetype(size >> 1);
    value = length == 0 ? u""_s : QString::fromUtf8(m_at, length);
    m_at += length;
}
