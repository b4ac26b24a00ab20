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
    return QStringLiteral("gallerySort.") + QDir::cleanPath(workspacePath);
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
    const FilterRow::Choice any{GalleryFilter::all, QStringLiteral("Any")};
    return {title, QList{any} + choices, [](const GalleryFilter &filter) { return filter.*member; },
        [](GalleryFilter &filter, const QString &value) { filter.*member = value; }};
}

template<int GalleryFilter::*member>
static FilterRow numberRow(const QString &title, const QList<FilterRow::Choice> &choices)
{
    return {title, choices, [](const GalleryFilter &filter) { return QString::number(filter.*member); },
        [](GalleryFilter &filter, const QString &value) { filter.*member = value.toInt(); }};
}

static QString capitalized(const QString &value)
{
    return value.left(1).toUpper() + value.mid(1);
}

const QList<FilterRow> &filterRows()
{
    static const QList<FilterRow> rows = [] {
        QList<FilterRow::Choice> ratings{{QStringLiteral("0"), QStringLiteral("Any")}};
        for (int stars = 1; stars <= 5; ++stars)
            ratings.append({QString::number(stars), QStringLiteral("%1★+").arg(stars)});
        QList<FilterRow::Choice> statuses;
        for (const char *status : rawValues<AssetStatus>) {
            const QString value = QString::fromLatin1(status);
            statuses.append({value, capitalized(value)});
        }
        return QList<FilterRow>{
            textRow<&GalleryFilter::type>(QStringLiteral("Media"),
                {{QStringLiteral("visual"), QStringLiteral("Images & Videos")},
                    {QStringLiteral("image"), QStringLiteral("Images")}, {QStringLiteral("video"), QStringLiteral("Videos")},
                    {QStringLiteral("audio"), QStringLiteral("Audio")}}),
            numberRow<&GalleryFilter::minimumRating>(QStringLiteral("Min. rating"), ratings),
            textRow<&GalleryFilter::status>(QStringLiteral("Status"), statuses),
            textRow<&GalleryFilter::orientation>(QStringLiteral("Orientation"),
                {{QStringLiteral("portrait"), QStringLiteral("Portrait")},
                    {QStringLiteral("landscape"), QStringLiteral("Landscape")},
                    {QStringLiteral("square"), QStringLiteral("Square")}}),
            numberRow<&GalleryFilter::days>(QStringLiteral("Created"),
                {{QStringLiteral("0"), QStringLiteral("Any time")}, {QStringLiteral("7"), QStringLiteral("7 days")},
                    {QStringLiteral("30"), QStringLiteral("30 days")}, {QStringLiteral("365"), QStringLiteral("Year")}}),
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
    const QString type = filter.type == QLatin1String("visual") ? QStringLiteral("Images & Videos") : capitalized(filter.type);
    QList<ActiveFilter> active;
    addActive<&GalleryFilter::search>(active, filter, QStringLiteral("Search: ") + filter.search);
    addActive<&GalleryFilter::type>(active, filter, QStringLiteral("Type: ") + type);
    addActive<&GalleryFilter::model>(active, filter, QStringLiteral("Model: ") + filter.model);
    addActive<&GalleryFilter::provider>(active, filter, QStringLiteral("Provider: ") + filter.provider);
    addActive<&GalleryFilter::favoritesOnly>(active, filter, QStringLiteral("Favorites"));
    addActive<&GalleryFilter::status>(active, filter, QStringLiteral("Status: ") + capitalized(filter.status));
    addActive<&GalleryFilter::minimumRating>(active, filter, QStringLiteral("Rating: %1+ ★").arg(filter.minimumRating));
    addActive<&GalleryFilter::orientation>(active, filter, capitalized(filter.orientation));
    addActive<&GalleryFilter::days>(active, filter, QStringLiteral("Created: last %1 days").arg(filter.days));
    if (const auto &interval = filter.generatedInterval) {
        const auto day = [](Date date) { return dateText(date, QStringLiteral("yMMMd")); };
        addActive<&GalleryFilter::generatedInterval>(
            active, filter, QStringLiteral("Generated: %1 – %2").arg(day(interval->start), day(interval->end + -1)));
    }
    return active;
}
