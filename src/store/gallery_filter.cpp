#include "store/gallery_filter.h"

#include "base/settings.h"
#include "base/text.h"
#include "model/enums.h"

#include <QDir>

QString label(GallerySort sort)
{
    static constexpr auto labels =
        std::to_array<const char *>({"Newest First", "Oldest First", "Highest Rated", "Most Credits", "Fewest Credits", "Name"});
    static_assert(labels.size() == rawValues<GallerySort>.size());
    return QString::fromLatin1(labels[std::size_t(sort)]);
}

static QString sortKey(const QString &workspacePath)
{
    return u"gallerySort."_s + QDir::cleanPath(workspacePath);
}

GallerySort keptSort(const Settings &settings, const QString &workspacePath)
{
    return fromRawText<GallerySort>(settings.get<QString>(sortKey(workspacePath)).value_or(QString()))
        .value_or(GallerySort::newest);
}

void keepSort(Settings &settings, const QString &workspacePath, GallerySort sort)
{
    if (sort == GallerySort::newest)
        settings.remove(sortKey(workspacePath));
    else
        settings.set(sortKey(workspacePath), rawText(sort));
}

template<QString GalleryFilter::*member>
static FilterRow textRow(const QString &title, const QList<FilterRow::Choice> &choices)
{
    const FilterRow::Choice any{GalleryFilter::all, u"Any"_s};
    return {title, QList{any} + choices, [](const GalleryFilter &filter) { return filter.*member; },
        [](GalleryFilter &filter, const QString &value) { filter.*member = value; }};
}

template<int GalleryFilter::*member>
static FilterRow numberRow(const QString &title, const QList<FilterRow::Choice> &choices)
{
    return {title, choices, [](const GalleryFilter &filter) { return QString::number(filter.*member); },
        [](GalleryFilter &filter, const QString &value) { filter.*member = value.toInt(); }};
}

const QList<FilterRow> &filterRows()
{
    static const QList<FilterRow> rows = [] {
        QList<FilterRow::Choice> ratings{{u"0"_s, u"Any"_s}};
        for (int stars = 1; stars <= 5; ++stars)
            ratings.append({QString::number(stars), u"%1★+"_s.arg(stars)});
        QList<FilterRow::Choice> statuses;
        for (const char *status : rawValues<AssetStatus>) {
            const QString value = QString::fromLatin1(status);
            statuses.append({value, capitalized(value)});
        }
        return QList<FilterRow>{
            textRow<&GalleryFilter::type>(u"Media"_s,
                {{u"visual"_s, u"Images & Videos"_s}, {u"image"_s, u"Images"_s}, {u"video"_s, u"Videos"_s},
                    {u"audio"_s, u"Audio"_s}}),
            numberRow<&GalleryFilter::minimumRating>(u"Min. rating"_s, ratings),
            textRow<&GalleryFilter::status>(u"Status"_s, statuses),
            textRow<&GalleryFilter::orientation>(
                u"Orientation"_s, {{u"portrait"_s, u"Portrait"_s}, {u"landscape"_s, u"Landscape"_s}, {u"square"_s, u"Square"_s}}),
            numberRow<&GalleryFilter::days>(
                u"Created"_s, {{u"0"_s, u"Any time"_s}, {u"7"_s, u"7 days"_s}, {u"30"_s, u"30 days"_s}, {u"365"_s, u"Year"_s}}),
        };
    }();
    return rows;
}

template<auto member>
static void addActive(QList<ActiveFilter> &active, const GalleryFilter &filter, const QString &label)
{
    if (filter.*member != GalleryFilter().*member)
        active.append({label, [](GalleryFilter &filter) { filter.*member = GalleryFilter().*member; }});
}

QList<ActiveFilter> activeFilters(const GalleryFilter &filter)
{
    const QString type = filter.type == QLatin1String("visual") ? u"Images & Videos"_s : capitalized(filter.type);
    QList<ActiveFilter> active;
    addActive<&GalleryFilter::search>(active, filter, u"Search: "_s + filter.search);
    addActive<&GalleryFilter::type>(active, filter, u"Type: "_s + type);
    addActive<&GalleryFilter::model>(active, filter, u"Model: "_s + filter.model);
    addActive<&GalleryFilter::provider>(active, filter, u"Provider: "_s + filter.provider);
    addActive<&GalleryFilter::favoritesOnly>(active, filter, u"Favorites"_s);
    addActive<&GalleryFilter::status>(active, filter, u"Status: "_s + capitalized(filter.status));
    addActive<&GalleryFilter::minimumRating>(active, filter, u"Rating: %1+ ★"_s.arg(filter.minimumRating));
    addActive<&GalleryFilter::orientation>(active, filter, capitalized(filter.orientation));
    addActive<&GalleryFilter::days>(active, filter, u"Created: last %1 days"_s.arg(filter.days));
    if (const auto &interval = filter.generatedInterval) {
        const auto day = [](Date date) { return dateText(date, u"yMMMd"_s); };
        addActive<&GalleryFilter::generatedInterval>(
            active, filter, u"Generated: %1 – %2"_s.arg(day(interval->start), day(interval->end + -1)));
    }
    return active;
}
