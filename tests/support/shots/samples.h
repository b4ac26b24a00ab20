/*
 * Gives QML pages fixed data for their controls: menus, tabs, setting chips, ratios and the path
 * of a picture. The properties are CONSTANT, so QML expects no change signals and the getters must
 * go on returning equal values. The lists are built anew on each call; reading the picture may
 * first paint and save it.
 */
#pragma once

#include "picker/setting_chip.h"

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
    Q_PROPERTY(QList<SettingChip> settings READ settings CONSTANT)
    Q_PROPERTY(QString picture READ picture CONSTANT)

public:
    QList<Choice> menu() const
    {
        // The entries share an action that does nothing, so a click on a sample has no effect of
        // its own.
        const auto nothing = [] {};
        // The entries differ on purpose: one is selected, one has choices of its own instead of an
        // action, one is default-constructed, one is disabled and one is destructive.
        return {{.title = u"Open"_s, .action = nothing, .symbol = u"photo"_s, .keys = u"Return"_s},
            {.title = u"Favorite"_s, .action = nothing, .selected = true, .symbol = u"heart"_s},
            {.title = u"Move to Project"_s, .symbol = u"folder"_s, .choices = {{.title = u"Inbox"_s, .action = nothing}}}, {},
            {.title = u"Paste"_s, .action = nothing, .enabled = false, .keys = u"Ctrl+V"_s},
            {.title = u"Move to Trash"_s, .action = nothing, .symbol = u"trash"_s, .keys = u"Delete"_s, .destructive = true}};
    }
    QList<Choice> tabs() const
    {
        const auto nothing = [] {};
        return {{.title = u"Gallery"_s, .action = nothing, .selected = true, .symbol = u"square.grid.2x2"_s, .keys = u"Ctrl+1"_s},
            {.title = u"Contact Sheets"_s, .action = nothing, .symbol = u"rectangle.split.2x2"_s},
            {.title = u"Sequences"_s, .action = nothing, .symbol = u"film.stack"_s}};
    }
    QList<SettingChip> settings() const
    {
        const auto nothing = [](const QString &) {};
        const auto kind = FalModel::Setting::Kind::toggle;
        // Two settings with values and two toggles, one of each with a current value and one with
        // none.
        return {SettingChip::of({.field = u"duration"_s, .label = u"Duration"_s, .values = {u"5"_s, u"10"_s}}, u"5"_s, nothing),
            SettingChip::of({.field = u"resolution"_s, .label = u"Resolution"_s, .values = {u"720p"_s}}, {}, nothing),
            SettingChip::of({.field = u"audio"_s, .label = u"Sound"_s, .kind = kind}, u"true"_s, nothing),
            SettingChip::of({.field = u"draft"_s, .label = u"Draft"_s, .kind = kind}, {}, nothing)};
    }
    // The file of that landscape.
    QString picture() const;
    QList<ChipChoice> ratios() const
    {
        // The last entry alone sets the third member, to false; the others keep its default.
        return {{u"auto"_s, u"Auto"_s}, {u"1:1"_s, u"Square · 1:1"_s}, {u"16:9"_s, u"Landscape · 16:9"_s},
            {u"9:16"_s, u"Portrait · 9:16"_s}, {u"21:9"_s, u"Cinema · 21:9"_s, false}};
    }
};
