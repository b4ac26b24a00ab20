#pragma once

#include "base/date.h"
#include "base/fields.h"
#include "store/place.h"

#include <QList>
#include <QString>

#include <optional>

class Settings;

enum class GallerySort { newest, oldest, rating, costHigh, costLow, name };
template<>
inline constexpr auto rawValues<GallerySort> = std::to_array<const char *>(
    {"newest", "oldest", "rating", "costHigh", "costLow", "name"});

QString label(GallerySort sort);

// The order that the user chose for the gallery of a workspace.
GallerySort keptSort(const Settings &settings, const QString &workspacePath);
void keepSort(Settings &settings, const QString &workspacePath, GallerySort sort);

struct DateInterval {
    Date start;
    Date end; // the last moment that still counts
    bool contains(Date date) const { return start <= date && date <= end; }
    bool operator==(const DateInterval &) const = default;
};

// Which items the gallery shows, and in which order. A project or an orientation that isn't known restricts nothing.
struct GalleryFilter {
    static inline const QString all = u"all"_s; // the text that restricts nothing

    Place location;
    QString search;
    QString type = all;        // or "image", "video", "audio", or "visual" for images and videos
    QString model = all;       // or a part of the model's id
    QString provider = all;    // or the provider's name
    QString status = all;      // or a stored text of AssetStatus
    QString orientation = all; // or "portrait", "landscape", "square"
    int days = 0;              // shows only items made within so many days; 0 shows all
    int minimumRating = 0;
    bool favoritesOnly = false;
    std::optional<DateInterval> generatedInterval;
    GallerySort sort = GallerySort::newest;

    bool operator==(const GalleryFilter &) const = default;
    // A filter with the same place and order that restricts nothing else.
    GalleryFilter cleared() const { return {.location = location, .sort = sort}; }
    // Whether what the filter shows changes as time goes by.
    bool followsTime() const { return days > 0 || location == Place::recent; }
};

// One row of the filter panel: a part of the filter, and the values that it offers.
struct FilterRow {
    struct Choice {
        QString value;
        QString label;
    };

    QString title;
    QList<Choice> choices; // the first choice lets everything pass
    QString (*value)(const GalleryFilter &filter);
    void (*choose)(GalleryFilter &filter, const QString &value);
};
const QList<FilterRow> &filterRows();

// A part of the filter that holds items back, as the user reads it.
struct ActiveFilter {
    QString label;
    void (*clear)(GalleryFilter &filter);
};
QList<ActiveFilter> activeFilters(const GalleryFilter &filter);
