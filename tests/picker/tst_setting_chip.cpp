/*
 * Checks the chips that stand for a model's settings, through the rows, button and list that show
 * them and on their own. The fixture keeps the chips in a property map, which the view reads as
 * window.notes, and their callback appends the field and the chosen value to one list, so the
 * order of the clicks is checked too.
 */
#include "picker/setting_chip.h"
#include "ui/view_test.h"

#include <QQmlPropertyMap>

namespace {

// Any panel may show the settings of a model: it keeps the values, and hears of new ones.
class SettingControls : public ViewTest {
protected:
    SettingControls()
        : ViewTest(&panel)
    {
    }
    // The window reads from panel, a member here that is destroyed before the base's own members,
    // so the window has to go first.
    ~SettingControls() override { window.reset(); }

    SettingChip control(const FalModel::Setting &setting, const QString &value)
    {
        // The field is copied, as the callback may run long after the setting passed in is gone.
        return SettingChip::of(
            setting, value, [this, field = setting.field](const QString &chosen) { reported.append(field + u" = "_s + chosen); });
    }

    const FalModel::Setting resolution{.field = u"resolution"_s, .label = u"Resolution"_s, .values = {u"720p"_s, u"1080p"_s}};
    const FalModel::Setting length{.field = u"duration"_s, .label = u"Duration"_s, .values = {u"auto"_s, u"5"_s, u"10"_s}};
    const FalModel::Setting sound{
        .field = u"audio"_s, .label = u"Sound"_s, .kind = FalModel::Setting::Kind::toggle, .values = {u"true"_s, u"false"_s}};
    QQmlPropertyMap panel;
    QStringList reported;
};

TEST_F(SettingControls, ReportWhatIsChosen)
{
    panel.insert(u"resolution"_s, QVariant::fromValue(control(resolution, {})));
    panel.insert(u"duration"_s, QVariant::fromValue(control(length, u"5"_s)));
    panel.insert(u"sound"_s, QVariant::fromValue(control(sound, u"true"_s)));
    show("Column { x: 20; y: 20; spacing: 10; width: 300\n"
         "  SettingRow { width: 300; chip: window.notes.resolution }\n"
         "  SettingRow { width: 300; chip: window.notes.sound }\n"
         "  SettingButton { id: button; chip: window.notes.duration; onClicked: list.press(button) }\n"
         "  SettingList { id: list }\n"
         "}",
        "import Pelora.Picker");
    hand().click(u"Resolution, Model default"_s);
    hand().click(u"1080p"_s);
    // A toggle opens no list: a click reports the other value.
    hand().click(u"Sound"_s);
    hand().click(u"Length, 5 s"_s);
    hand().click(u"Auto"_s);
    EXPECT_EQ(reported, QStringList({u"resolution = 1080p"_s, u"audio = false"_s, u"duration = auto"_s}));
}

TEST_F(SettingControls, MayHaveOtherWordsForTheirValues)
{
    const auto label = [](const FalModel::Setting &, const QString &value) {
        return value.isEmpty() ? u"Default"_s : value.toUpper();
    };
    FalModel::Setting optional = resolution;
    // An empty value is a choice like the others, here the first of three.
    optional.values.prepend(QString());
    const SettingChip chip = SettingChip::of(
        optional, u"720p"_s, [](const QString &) {}, label);
    EXPECT_EQ(chip.text, u"Resolution · 720P"_s);
    EXPECT_EQ(chip.choices.first().label, u"Default"_s);
    EXPECT_EQ(chip.choices.size(), 3);
}

} // namespace
