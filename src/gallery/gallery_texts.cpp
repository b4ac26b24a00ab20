/*
 * Stores each distinct text once, one after another in a single buffer with a null after each,
 * while rows refer to them by number. A search is thus one pass over the buffer, whose hits are
 * then carried over to the rows. set() counts how many rows use each text, and has the buffer
 * rebuilt when too much of it is unused.
 */
#include "gallery/gallery_texts.h"

#include <QHashFunctions>
#include <QString>

#include <cstring>

QByteArray lowered(const QString &text)
{
    // Turkish has an "i" without a dot, whose capital is "I", and a capital with one. They are one letter here, as in `folded`.
    QString plain = text.normalized(QString::NormalizationForm_C).toLower();
    // Lowering the dotted capital leaves an "i" with a combining dot, so the replacements have to
    // come after it.
    return plain.replace(u"i\u0307"_s, u"i"_s).replace(u'ı', u'i').toUtf8();
}

QByteArray GalleryTexts::at(int text) const
{
    // With "cat" and "dog" the ends are 0, 4, 8, so text 1 starts at 4 and has 8 - 4 - 1 = 3
    // bytes. The result is a view without a copy, valid only until the buffer changes.
    return QByteArray::fromRawData(m_all.constData() + m_ends[text], m_ends[text + 1] - m_ends[text] - 1);
}

void GalleryTexts::set(int row, const QByteArray &text)
{
    if (std::size_t(row) >= m_textOf.size())
        m_textOf.resize(row + 1, -1);
    int &number = m_textOf[row];
    // A text that no row uses any more stays in the buffer and can be taken up again, which the
    // subtraction below accounts for.
    if (number >= 0 && --m_rows[number] == 0)
        m_unused += at(number).size();
    number = -1;
    if (!text.isEmpty()) {
        number = m_numbers.find(qHash(text), [&](int known) { return at(known) == text; });
        if (number < 0) {
            number = int(m_rows.size());
            m_all.append(text).append('\0');
            m_ends.push_back(m_all.size());
            m_rows.push_back(0);
            m_numbers.insert(qHash(text), number, [this](int known) { return qHash(at(known)); });
        } else if (m_rows[number] == 0) {
            m_unused -= text.size();
        }
        ++m_rows[number];
    }
    if (m_unused > m_all.size() / 2)
        tidy();
}

void GalleryTexts::tidy()
{
    GalleryTexts tidied;
    tidied.m_all.reserve(m_all.size() - m_unused);
    // Only texts in use are carried over, under new numbers. The views point into the old buffer,
    // which stays unchanged until the move.
    for (int row = 0; row < int(m_textOf.size()); ++row)
        tidied.set(row, text(row));
    *this = std::move(tidied);
}

void GalleryTexts::find(const QByteArray &needle, std::vector<bool> &found) const
{
    if (needle.isEmpty())
        return found.assign(found.size(), true);
    std::vector<bool> holds(m_rows.size());
    const char *const begin = m_all.constData();
    const char *const end = begin + m_all.size();
    const char *at = begin;
    std::size_t text = 0;
    while ((at = static_cast<const char *>(memmem(at, end - at, needle.constData(), needle.size())))) {
        // Hits come in rising order, so this never has to go back. Searching "og" hits at 5, past
        // the end 4 of "cat", so it is text 1.
        while (m_ends[text + 1] <= at - begin)
            ++text;
        holds[text] = true;
        // One hit per text is enough, so the search goes on at the next text.
        at = begin + m_ends[text + 1];
    }
    for (std::size_t row = 0; row < std::min(found.size(), m_textOf.size()); ++row) {
        if (m_textOf[row] >= 0 && holds[m_textOf[row]])
            found[row] = true;
    }
}

QByteArray GalleryTexts::text(int row) const
{
    return std::size_t(row) < m_textOf.size() && m_textOf[row] >= 0 ? at(m_textOf[row]) : QByteArray();
}

bool GalleryTexts::contains(int row, const QByteArray &needle) const
{
    return text(row).contains(needle);
}

void GalleryTexts::squeeze()
{
    m_all.squeeze();
    m_ends.shrink_to_fit();
    m_rows.shrink_to_fit();
    m_textOf.shrink_to_fit();
}
