/*
 * Turns a setting and its current value into a chip that a button or a panel line can draw. On/off
 * settings go through `toggle()` and get no choices; the others list their values, from which
 * `menu()` makes entries. A chip is a snapshot: choosing calls `set` but leaves the chip's own
 * fields alone, so a new one has to be made with `of()` for the new value.
 */
#include "picker/setting_chip.h"

#include "model/video_length.h"

static bool isLength(const FalModel::Setting &setting)
{
    return setting.field == u"duration";
}

QString SettingChip::labelOf(const FalModel::Setting &setting, const QString &value)
{
    if (value.isEmpty())
        return u"Model default"_s;
    // Case is ignored here, and this comes before the length, so that "AUTO" isn't taken for a
    // duration.
    if (value.compare(u"auto", Qt::CaseInsensitive) == 0)
        return u"Auto"_s;
    return isLength(setting) ? VideoLength::label(value) : value;
}

static QString symbolOf(const QString &field)
{
    static const QHash<QString, QString> symbols{
        {"duration", "timer"},
        {"resolution", "rectangle.expand.vertical"},
        {"quality", "dial.medium"},
        {"generate_audio", "speaker.wave.2"},
        {"audio", "speaker.wave.2"},
        {"draft", "bolt"},
    };
    // A field without a symbol of its own gets the sliders.
    return symbols.value(field, u"slider.horizontal.3"_s);
}

static SettingChip toggle(const FalModel::Setting &setting, const QString &value, const SettingChip::Set &set)
{
    // Just the exact text "true" is on. Everything else, an empty value included, shows as off,
    // and the first click then sends "true".
    const bool on = value == u"true";
    const QString state = on ? u"on"_s : u"off"_s;
    const QString other = on ? u"off"_s : u"on"_s;
    const QString symbol = symbolOf(setting.field);
    // Only the speaker has a crossed-out form; other symbols stay the same when off.
    const bool silent = !on && symbol == u"speaker.wave.2";
    // `set` ignores the value it is given and sends the opposite of the state the chip was made
    // with. Two clicks on the same chip therefore send the same value twice.
    return {.symbol = silent ? u"speaker.slash"_s : symbol,
        .text = setting.label + u' ' + state,
        .shortText = on ? u"On"_s : u"Off"_s,
        .tip = u"%1 is %2. Click to turn it %3."_s.arg(setting.label, state, other),
        .spoken = setting.label + u' ' + state,
        .title = setting.label,
        .set = [set, on](const QString &) { set(on ? u"false"_s : u"true"_s); },
        .quiet = !on,
        .toggles = true};
}

SettingChip SettingChip::of(const FalModel::Setting &setting, const QString &value, const Set &set, const Label &label)
{
    if (setting.kind == FalModel::Setting::Kind::toggle)
        return toggle(setting, value, set);
    const QString title = isLength(setting) ? u"Length"_s : setting.label;
    const QString chosen = label(setting, value);
    QList<ChipChoice> choices;
    // A value outside the list gets an entry of its own at the top, so that the menu has something
    // selected. For the durations "5" and "10" and an empty value there are three choices; once
    // "5" is set, two are left.
    if (!setting.values.contains(value))
        choices.append({value, u"Model default"_s});
    for (const QString &each : setting.values)
        choices.append({each, label(setting, each)});
    return {.symbol = symbolOf(setting.field),
        .text = title + u" · "_s + chosen,
        .shortText = chosen,
        .tip = isLength(setting) ? u"Length: how long the video will be. A longer video costs more."_s : title,
        .spoken = title + u", "_s + chosen,
        .title = title,
        .choices = choices,
        .value = value,
        .set = set};
}

QList<Choice> SettingChip::menu() const
{
    QList<Choice> menu;
    for (const ChipChoice &choice : choices) {
        // The action copies `set` and the value, so the menu can outlive the chip.
        menu.append({.title = choice.label,
            .action = [set = set, value = choice.value] { set(value); },
            .selected = choice.value == value,
            .enabled = choice.enabled});
    }
    return menu;
}
