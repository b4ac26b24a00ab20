#pragma once

#include <QByteArray>

#include <vector>

// For searches to which letter case doesn't matter, but accents do.
QByteArray lowered(const QString &text);

// The texts that a search looks through, folded or lowered, one for each row of a list. They lie side by side: one pass over
// plain bytes takes a few milliseconds for 100,000 items, where texts of their own would take several times as long.
class GalleryTexts {
public:
    // A text begins with the name of the item's file. An empty text removes the row's text.
    void set(int row, const QByteArray &text, qsizetype nameSize);
    QByteArray text(int row) const; // valid until the next change
    void squeeze();                 // gives back the memory that many more texts would need

    // Tells for each of so many rows whether its text, or only the name in it, holds what is looked for.
    enum class In { Texts, Names };
    std::vector<bool> find(const QByteArray &needle, std::size_t rows, In where = In::Texts) const;
    bool contains(int row, const QByteArray &needle) const;

private:
    struct Part {
        qsizetype begin;
        qsizetype nameEnd;
        qsizetype end;
        int row; // -1 once the text has been replaced
    };
    void tidy();

    QByteArray m_all; // each text, then a zero, which no needle holds
    std::vector<Part> m_parts;
    std::vector<int> m_partOf; // for each row the index of its part, or -1
    qsizetype m_replaced = 0;  // how many bytes of m_all belong to replaced texts
};
