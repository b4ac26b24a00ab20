#include "gallery/gallery_texts.h"

#include <QString>

#include <cstring>

QByteArray lowered(const QString &text)
{
    return text.normalized(QString::NormalizationForm_C).toLower().toUtf8();
}

void GalleryTexts::set(int row, const QByteArray &text, qsizetype nameSize)
{
    if (std::size_t(row) >= m_partOf.size())
        m_partOf.resize(row + 1, -1);
    int &part = m_partOf[row];
    if (part >= 0) {
        m_parts[part].row = -1;
        m_replaced += m_parts[part].end - m_parts[part].begin;
    }
    part = -1;
    if (!text.isEmpty()) {
        part = int(m_parts.size());
        m_parts.push_back({m_all.size(), m_all.size() + nameSize, m_all.size() + text.size(), row});
        m_all.append(text).append('\0');
    }
    if (m_replaced > m_all.size() / 2)
        tidy();
}

void GalleryTexts::tidy()
{
    GalleryTexts tidied;
    tidied.m_all.reserve(m_all.size() - m_replaced);
    for (const Part &part : m_parts) {
        if (part.row >= 0)
            tidied.set(part.row, text(part.row), part.nameEnd - part.begin);
    }
    *this = std::move(tidied);
}

std::vector<bool> GalleryTexts::find(const QByteArray &needle, std::size_t rows, In where) const
{
    std::vector<bool> found(rows, needle.isEmpty());
    if (needle.isEmpty())
        return found;
    const char *const begin = m_all.constData();
    const char *const end = begin + m_all.size();
    const char *at = begin;
    auto part = m_parts.begin();
    while ((at = static_cast<const char *>(memmem(at, end - at, needle.constData(), needle.size())))) {
        while (part->end <= at - begin)
            ++part;
        if (part->row >= 0 && (where == In::Texts || at - begin + needle.size() <= part->nameEnd))
            found[part->row] = true;
        at = begin + part->end;
    }
    return found;
}

QByteArray GalleryTexts::text(int row) const
{
    if (std::size_t(row) >= m_partOf.size() || m_partOf[row] < 0)
        return {};
    const Part &part = m_parts[m_partOf[row]];
    return QByteArray::fromRawData(m_all.constData() + part.begin, part.end - part.begin);
}

bool GalleryTexts::contains(int row, const QByteArray &needle) const
{
    return text(row).contains(needle);
}

void GalleryTexts::squeeze()
{
    m_all.squeeze();
    m_parts.shrink_to_fit();
    m_partOf.shrink_to_fit();
}
