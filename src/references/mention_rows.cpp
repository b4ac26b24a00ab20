/*
 * Holds a snapshot of the offered mentions as a list model, and answers what a menu asks about it:
 * its width, the data of a row, and the next row to choose. The snapshot changes only in offer, as
 * a whole.
 */
#include "references/mention_rows.h"

#include <QFontMetricsF>

#include <algorithm>

void MentionRows::offer(const Mentions *mentions)
{
    beginResetModel();
    m_rows = mentions->offered();
    endResetModel();
}

// To lay out thousands of titles takes longer than all else, so only those are measured that seem the widest by their letters.
qreal MentionRows::widest(const QFont &font) const
{
    const QFontMetricsF metrics(font);
    // Indexed by UTF-16 code unit, so each distinct one is measured once for all titles; -1 marks
    // those not measured yet.
    std::vector<float> letters(1 << 16, -1); // how wide each is, once it is known
    const auto picture = [](const Mention &row) { return row.isSaved() ? 30. : 0.; };
    std::vector<std::pair<qreal, const Mention *>> guesses;
    guesses.reserve(m_rows.size());
    for (const Mention &row : m_rows) {
        qreal width = picture(row);
        for (const QChar letter : row.title) {
            float &advance = letters[letter.unicode()];
            if (advance < 0)
                advance = float(metrics.horizontalAdvance(letter));
            width += advance;
        }
        guesses.emplace_back(width, &row);
    }
    // Sums of single letters only rank the titles. Of 5000 rows the 20 with the highest sums are
    // laid out in full; of 20 or fewer, all are.
    const auto measured = guesses.begin() + std::min<std::ptrdiff_t>(guesses.size(), 20);
    std::ranges::partial_sort(guesses, measured, std::greater());
    qreal widest = 0;
    for (auto guess = guesses.begin(); guess != measured; ++guess)
        widest = std::max(widest, metrics.horizontalAdvance(guess->second->title) + picture(*guess->second));
    return widest;
}

int MentionRows::next(int row, int step) const
{
    // Headings and hints can't be chosen and are passed over. From row 1 upwards, with a heading
    // in row 0, the result is row 1 again.
    for (int next = row + step; next >= 0 && next < rowCount(); next += step) {
        if (canChoose(next))
            return next;
    }
    return row;
}

QVariant MentionRows::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Mention &row = m_rows[index.row()];
    switch (role) {
    case Row:
        return index.row();
    case Title:
        return row.title;
    case Entry:
        return QVariant::fromValue(row);
    case Heading:
        return row.heading;
    }
    return {};
}
