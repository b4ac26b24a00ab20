#pragma once

#include <QList>
#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <functional>

// One entry of a menu. View models describe their menus as lists of these, and `ChoiceMenu` draws them.
//
//   {.title = u"Open"_s, .action = [this] { open(); }}
struct Choice {
    Q_GADGET
    QML_VALUE_TYPE(choice)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(bool selected MEMBER selected)
    Q_PROPERTY(bool enabled MEMBER enabled)
    Q_PROPERTY(bool destructive MEMBER destructive)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString keys MEMBER keys)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(QList<Choice> choices READ below)

public:
    QString title; // a choice without a title is a line between groups
    std::function<void()> action;
    bool selected = false; // the entry is ticked
    bool enabled = true;
    QString symbol;
    QString keys;             // the shortcut that does the same, as it is read: "Ctrl+I"
    QString detail;           // a quieter text after the title, which tells two alike entries apart
    QString tip;              // tells more where there is room for a tooltip: on a button
    QList<Choice> choices;    // the entries of its submenu
    bool destructive = false; // the choice removes or loses something, and is drawn in red

    QList<Choice> below() const { return choices; }
    Q_INVOKABLE void choose() const { action(); }
};
