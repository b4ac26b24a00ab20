#pragma once

#include "model/fal_model.h"
#include "ui/choice.h"
#include "ui/choice_chip.h"

#include <functional>

// The control of a setting: what it looks like, and what a click or a choice does. `SettingButton` draws it as a button,
// `SettingRow` as a line of a panel.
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
    // Tells `set` the new value. A value that isn't among those of the setting stands for the model's own choice. `label` gives
    // the words for a value.
    using Set = std::function<void(const QString &value)>;
    using Label = std::function<QString(const FalModel::Setting &setting, const QString &value)>;
    static SettingChip of(
        const FalModel::Setting &setting, const QString &value, const Set &set, const Label &label = &SettingChip::labelOf);
    static QString labelOf(const FalModel::Setting &setting, const QString &value); // "Auto", "5 s", "1080p"

    QString symbol;
    QString text;      // the setting and its value
    QString shortText; // where there is little room: the value alone
    QString tip;
    QString spoken;            // its name for assistive technology
    QString title;             // of the setting alone
    QList<ChipChoice> choices; // without any, a click changes the setting
    QString value;             // which of them is chosen
    Set set;
    bool quiet = false;   // nothing is set, or it is turned off
    bool fixed = false;   // it only tells what holds
    bool toggles = false; // a click turns it on or off

    QList<ChipChoice> list() const { return choices; }
    Q_INVOKABLE void choose(const QString &value) const { set(value); }
    Q_INVOKABLE QList<Choice> menu() const; // the choices, for a `DropdownButton`
};
