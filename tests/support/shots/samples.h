#pragma once

#include "ui/choice.h"
#include "ui/choice_chip.h"

#include <QImage>
#include <QObject>

// A landscape in the evening, as much of it as fits into that shape.
QImage drawEvening(QSize size);

// What the pages of controls show.
class Samples : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QList<Choice> menu READ menu CONSTANT)
    Q_PROPERTY(QList<Choice> tabs READ tabs CONSTANT)
    Q_PROPERTY(QList<ChipChoice> ratios READ ratios CONSTANT)
    Q_PROPERTY(QString picture READ picture CONSTANT)

public:
    QList<Choice> menu() const
    {
        const auto nothing = [] {};
        return {{.title = QStringLiteral("Open"),
                    .action = nothing,
                    .symbol = QStringLiteral("photo"),
                    .keys = QStringLiteral("Return")},
            {.title = QStringLiteral("Favorite"), .action = nothing, .selected = true, .symbol = QStringLiteral("heart")},
            {.title = QStringLiteral("Move to Project"),
                .symbol = QStringLiteral("folder"),
                .choices = {{.title = QStringLiteral("Inbox"), .action = nothing}}},
            {}, {.title = QStringLiteral("Paste"), .action = nothing, .enabled = false, .keys = QStringLiteral("Ctrl+V")},
            {.title = QStringLiteral("Move to Trash"),
                .action = nothing,
                .symbol = QStringLiteral("trash"),
                .keys = QStringLiteral("Delete"),
                .destructive = true}};
    }
    QList<Choice> tabs() const
    {
        const auto nothing = [] {};
        return {{.title = QStringLiteral("Gallery"),
                    .action = nothing,
                    .selected = true,
                    .symbol = QStringLiteral("square.grid.2x2"),
                    .keys = QStringLiteral("Ctrl+1")},
            {.title = QStringLiteral("Contact Sheets"), .action = nothing, .symbol = QStringLiteral("rectangle.split.2x2")},
            {.title = QStringLiteral("Sequences"), .action = nothing, .symbol = QStringLiteral("film.stack")}};
    }
    // The file of that landscape.
    QString picture() const;
    QList<ChipChoice> ratios() const
    {
        return {{QStringLiteral("auto"), QStringLiteral("Auto")}, {QStringLiteral("1:1"), QStringLiteral("Square · 1:1")},
            {QStringLiteral("16:9"), QStringLiteral("Landscape · 16:9")},
            {QStringLiteral("9:16"), QStringLiteral("Portrait · 9:16")},
            {QStringLiteral("21:9"), QStringLiteral("Cinema · 21:9"), false}};
    }
};
