#pragma once

#include "base/hashed_places.h"

#include <QByteArray>

// For searches to which letter case doesn't matter, but accents do.
QByteArray lowered(const QString &text);

// What a search looks through, folded or lowered: a text for each row of a list. Texts lie side by side, and one that many rows
// have lies there once: a pass over plain bytes takes a few milliseconds for 100,000 items, where texts of their own would take
// several times as long.
class GalleryTexts {
public:
    void set(int row, const QByteArray &text); // an empty text removes the row's
    QByteArray text(int row) const;            // valid until the next change
    void squeeze();                            // gives back the memory that many more texts would need

    void find(const QByteArray &needle, std::vector<bool> &found) const; // adds the rows in whose text this occurs
    bool contains(int row, const QByteArray &needle) const;

private:
    void tidy();
    QByteArray at(int text) const;

    QByteArray m_all;                 // each text, then a zero, which no needle holds
    std::vector<qsizetype> m_ends{0}; // where the texts end, after a first 0
    std::vector<int> m_rows;          // how many rows have each text
    std::vector<int> m_textOf;        // for each row its text, or -1
    HashedPlaces m_numbers;           // of the texts
    qsizetype m_unused = 0;           // how many bytes belong to texts that no row has any more
};
