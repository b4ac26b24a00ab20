#include "ui/symbols.h"

#include <array>

namespace {

// The font has one picture for some pairs of an outlined and a filled symbol: "c.circle", "checkmark.square", "timer".
constexpr auto pictures = std::to_array<SymbolPicture>({
    {"arrow.clockwise", "refresh"},
    {"arrow.down.circle.fill", "download_for_offline"},
    {"arrow.right.to.line", "keyboard_tab"},
    {"arrow.triangle.2.circlepath", "sync"},
    {"arrow.triangle.merge", "merge"},
    {"arrow.turn.down.right", "subdirectory_arrow_right"},
    {"arrow.up.arrow.down", "swap_vert"},
    {"arrow.up.left.and.arrow.down.right", "open_in_full"},
    {"arrow.uturn.backward", "undo"},
    {"aspectratio", "aspect_ratio"},
    {"bolt", "bolt"},
    {"bookmark", "bookmark_border"},
    {"c.circle", "copyright"},
    {"c.circle.fill", "copyright"},
    {"camera.viewfinder", "center_focus_strong"},
    {"chart.bar.xaxis", "bar_chart"},
    {"checkmark", "check"},
    {"checkmark.circle", "check_circle_outline"},
    {"checkmark.circle.fill", "check_circle"},
    {"checkmark.square", "check_box"},
    {"checkmark.square.fill", "check_box"},
    {"chevron.down", "expand_more"},
    {"chevron.left", "chevron_left"},
    {"chevron.right", "chevron_right"},
    {"chevron.up", "expand_less"},
    {"circle", "radio_button_unchecked"},
    {"clock", "schedule"},
    {"clock.arrow.circlepath", "history"},
    {"dial.medium", "speed"},
    {"dice", "casino"},
    {"doc.on.doc", "content_copy"},
    {"ellipsis", "more_horiz"},
    {"exclamationmark.circle", "error_outline"},
    {"exclamationmark.circle.fill", "error"},
    {"exclamationmark.triangle", "warning_amber"},
    {"exclamationmark.triangle.fill", "warning"},
    {"externaldrive", "storage"},
    {"eye", "visibility"},
    {"film", "movie"},
    {"film.stack", "video_library"},
    {"folder", "folder_open"},
    {"folder.badge.gearshape", "drive_folder_upload"},
    {"folder.fill", "folder"},
    {"gearshape", "settings"},
    {"globe", "language"},
    {"heart", "favorite_border"},
    {"heart.fill", "favorite"},
    {"heart.text.clipboard", "monitor_heart"},
    {"hourglass", "hourglass_empty"},
    {"info.circle", "info_outline"},
    {"internaldrive", "storage"},
    {"key", "key"},
    {"laptopcomputer", "laptop"},
    {"largecircle.fill.circle", "radio_button_checked"},
    {"line.3.horizontal", "menu"},
    {"line.3.horizontal.decrease", "filter_list"},
    {"lock.shield", "verified_user"},
    {"magnifyingglass", "search"},
    {"minus.circle", "remove_circle_outline"},
    {"moon", "dark_mode"},
    {"music.mic", "mic"},
    {"music.note", "music_note"},
    {"pause.fill", "pause"},
    {"pencil", "edit"},
    {"person.and.background.dotted", "flip_to_front"},
    {"person.crop.circle", "account_circle"},
    {"person.crop.rectangle.stack", "switch_account"},
    {"person.wave.2", "record_voice_over"},
    {"photo", "crop_original"},
    {"photo.badge.exclamationmark", "broken_image"},
    {"photo.badge.plus", "add_photo_alternate"},
    {"photo.on.rectangle", "photo_library"},
    {"play.fill", "play_arrow"},
    {"plus", "add"},
    {"point.3.connected.trianglepath.dotted", "account_tree"},
    {"rectangle.dashed", "highlight_alt"},
    {"rectangle.expand.vertical", "expand"},
    {"rectangle.split.2x2", "window"},
    {"rectangle.split.3x1", "view_column"},
    {"return", "keyboard_return"},
    {"scissors", "content_cut"},
    {"scope", "gps_fixed"},
    {"sidebar.left", "view_sidebar", 180},
    {"sidebar.right", "view_sidebar"},
    {"slider.horizontal.3", "tune"},
    {"sparkle", "auto_awesome"},
    {"sparkles", "auto_awesome"},
    {"speaker.slash", "volume_off"},
    {"speaker.wave.2", "volume_up"},
    {"square", "check_box_outline_blank"},
    {"square.and.arrow.down", "save_alt"},
    {"square.and.arrow.up", "ios_share"},
    {"square.and.pencil", "drive_file_rename_outline"},
    {"square.grid.2x2", "grid_view"},
    {"square.on.square", "filter_none"},
    {"square.split.2x2", "call_split"},
    {"square.stack", "layers"},
    {"star", "star_border"},
    {"star.fill", "star"},
    {"stop.circle", "stop_circle"},
    {"stop.fill", "stop"},
    {"sun.max", "light_mode"},
    {"text.alignleft", "notes"},
    {"theatermasks", "theater_comedy"},
    {"timer", "timer"},
    {"trash", "delete_outline"},
    {"trash.slash", "delete_forever"},
    {"tray", "inbox"},
    {"wand.and.stars", "auto_fix_high"},
    {"waveform", "graphic_eq"},
    {"wrench.and.screwdriver", "handyman"},
    {"xmark", "close"},
    {"xmark.circle.fill", "cancel"},
});

const SymbolPicture *pictureOf(const QString &name)
{
    const auto found =
        std::find_if(pictures.begin(), pictures.end(), [&](const auto &picture) { return name == QLatin1String(picture.name); });
    return found == pictures.end() ? nullptr : &*found;
}

} // namespace

std::span<const SymbolPicture> symbolPictures()
{
    return pictures;
}

QString Symbols::ligature(const QString &name) const
{
    if (const auto *picture = pictureOf(name))
        return QLatin1String(picture->ligature);
    if (!name.isEmpty())
        qWarning("There is no symbol \"%s\".", qPrintable(name));
    return {};
}

int Symbols::rotation(const QString &name) const
{
    const auto *picture = pictureOf(name);
    return picture ? picture->rotation : 0;
}
