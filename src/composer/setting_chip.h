#pragma once

#include "ui/choice_chip.h"

#include <functional>

// One of the controls below the prompt: what it looks like, and what a click or a choice does.
struct SettingChip {
    Q_GADGET
    QML_VALUE_TYPE(settingChip)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(QString shortText MEMBER shortText)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(QString spoken MEMBER spoken)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QList<ChipChoice> choices READ list)
    Q_PROPERTY(QString value MEMBER value)
    Q_PROPERTY(bool quiet MEMBER quiet)
    Q_PROPERTY(bool fixed MEMBER fixed)
    Q_PROPERTY(bool toggles MEMBER toggles)

public:
    QString symbol;
    QString text;      // the setting and its value
    QString shortText; // where there is little room: the value alone
    QString tip;
    QString spoken;            // its name for assistive technology
    QString title;             // of the list that it opens
    QList<ChipChoice> choices; // without any, a click changes the setting
    QString value;             // which of them is chosen
    std::function<void(const QString &value)> set;
    bool quiet = false;   // nothing is set, or it is turned off
    bool fixed = false;   // it only tells what holds
    bool toggles = false; // a click turns it on or off

    QList<ChipChoice> list() const { return choices; }
    Q_INVOKABLE void choose(const QString &value) const { set(value); }
};
