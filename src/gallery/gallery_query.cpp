/*
 * Turns a gallery filter into the list of row indexes to show. The constructor fixes what follows
 * from the filter alone and searches the texts of the whole library once; update() then works out
 * times and one yes-or-no table per kind of numbered text, so that testing a row is mostly a
 * lookup by number. rows() tests the rows in memory order, and copies the hits out of an order
 * that GalleryRows keeps. After an edit, GalleryRows::follow() has to run first and update()
 * second, since a new text or row has an index past the end of the old tables.
 */
#include "gallery/gallery_query.h"

#include "base/text.h"
#include "providers/fal_catalog.h"

#include <algorithm>

bool GalleryQuery::isPossible(const GalleryFilter &filter, const GalleryRows &rows)
{
    // A search reads texts() and the order of names reads byName(), and both are the worker's
    // until it is done. Other filters need only the rows and newestFirst(), so they work from the
    // beginning.
    return rows.isPrepared() || (filter.search.isEmpty() && filter.sort != GallerySort::name);
}

static int shape(int width, int height)
{
    // Gives 1 for wide, 0 for square and -1 for tall: 1 by 2 is 0 - 1 = -1. A row without a size,
    // 0 by 0, counts as square.
    return (width > height) - (width < height);
}

static std::optional<int> shape(const QString &orientation)
{
    if (orientation == QLatin1String("portrait"))
        return shape(1, 2);
    if (orientation == QLatin1String("landscape"))
        return shape(2, 1);
    if (orientation == QLatin1String("square"))
        return shape(1, 1);
    return std::nullopt;
}

GalleryQuery::GalleryQuery(const GalleryFilter &filter, const GalleryRows &rows, const FalCatalog &catalog)
    : m_filter(filter)
    , m_rows(rows)
    , m_catalog(catalog)
    , m_trash(filter.location == Place::trash)
    , m_inbox(filter.location == Place::inbox)
    , m_recent(filter.location == Place::recent)
    , m_favorites(filter.location == Place::favorites || filter.favoritesOnly)
    , m_shape(shape(filter.orientation))
    , m_needle(folded(filter.search).toUtf8())
{
    if (!m_needle.isEmpty()) {
        // All rows begin as not found. GalleryTexts::find() only ever sets entries to true, so the
        // passes over names, notes and prompts add up.
        m_found.resize(rows.size());
        const GalleryRows::Prepared &texts = rows.texts();
        for (const GalleryTexts *searched : {&texts.fileNames, &texts.notes, &texts.prompts})
            searched->find(m_needle, m_found);
    }
    update();
}

void GalleryQuery::update(const std::vector<int> &touched)
{
    constexpr double day = 86'400;
    const Date now = Date::now();
    m_recentSince = now + -7 * day;
    // With 30 days this is now less 2,592,000 seconds. With 0 days it is now itself, which shows()
    // doesn't look at.
    m_madeSince = now + -m_filter.days * day;

    // A project that is gone restricts nothing.
    m_projectID = m_filter.location.projectID();
    if (m_projectID && !m_rows.tables().projects.record(*m_projectID))
        m_projectID.reset();

    // The condition runs once per distinct text, not once per row. Number 0 is tested as the empty
    // text, so a row without a provider drops out as soon as a certain provider is asked for.
    const auto chosen = [this](const QString &wanted) {
        const bool any = wanted == GalleryFilter::all;
        return m_rows.names().where([&](const QString &text) { return any || text == wanted; });
    };
    m_statuses = chosen(m_filter.status);
    m_providers = chosen(m_filter.provider);
    m_mediaTypes = m_filter.type != QLatin1String("visual")
        ? chosen(m_filter.type)
        : m_rows.names().where([](const QString &type) { return type != QLatin1String("audio"); });
    const bool anyModel = m_filter.model == GalleryFilter::all;
    m_models =
        m_rows.models().where([&](const QString &id) { return anyModel || id.contains(m_filter.model, Qt::CaseInsensitive); });

    if (m_needle.isEmpty())
        return;
    // New rows may have been added since the last call, and their indexes are among the touched
    // ones, so the list has to grow before it is written to.
    m_found.resize(m_rows.size());
    // This call also brings the texts of reworded rows up to date, so contains() below sees the
    // new ones.
    const GalleryRows::Prepared &texts = m_rows.texts();
    for (int index : touched) {
        // Assigned and not only added to, so that a row whose new text no longer matches is
        // dropped. Rows that weren't touched keep their result.
        m_found[index] = texts.fileNames.contains(index, m_needle) || texts.notes.contains(index, m_needle)
            || texts.prompts.contains(index, m_needle);
    }
    // The needle is folded, so whatever it is compared with must be folded the same way.
    const auto isFound = [this](const QString &text) { return folded(text).toUtf8().contains(m_needle); };
    m_foundProviders = m_rows.names().where(isFound);
    m_foundModels = m_rows.models().where([&](const QString &id) { return isFound(id) || isFound(m_catalog.displayName(id)); });
    m_foundProjects.clear();
    for (const Project *project : m_rows.tables().projects.rows()) {
        if (isFound(project->name))
            m_foundProjects.insert(project->id);
    }
}

// The lower, the further in front. Rows of one rank stay newest first.
static double rank(const AssetRow &row, GallerySort sort)
{
    switch (sort) {
    case GallerySort::rating:
        return -std::max(row.rating, 0);
    case GallerySort::costHigh:
        // Unknown credits are infinite. Negated they would come first, so they stay as they are
        // and come last in both directions; 12 and 3 credits become -12 and -3.
        return row.credits == AssetRow::unknown ? row.credits : -row.credits;
    case GallerySort::costLow:
        return row.credits;
    default:
        return 0;
    }
}

std::vector<int> GalleryQuery::rows() const
{
    // Walking the rows as they lie in memory is several times quicker than in an order of theirs.
    std::vector<bool> isShown(m_rows.size());
    for (int index = 0; index < m_rows.size(); ++index)
        isShown[index] = shows(m_rows[index]) && finds(index);
    const bool byName = m_filter.sort == GallerySort::name;
    const std::vector<int> &order = byName ? m_rows.byName() : m_rows.newestFirst();
    std::vector<int> shown;
    // A removed row is blank and might pass the filter, but neither order holds its index any
    // longer.
    std::copy_if(order.begin(), order.end(), std::back_inserter(shown), [&](int index) { return isShown[index]; });
    if (m_filter.sort == GallerySort::newest || byName)
        return shown;
    if (m_filter.sort == GallerySort::oldest) {
        std::reverse(shown.begin(), shown.end());
        return shown;
    }

    struct Ranked {
        double rank;
        int index;
    };
    std::vector<Ranked> ranked;
    ranked.reserve(shown.size());
    for (int index : shown)
        ranked.push_back({rank(m_rows[index], m_filter.sort), index});
    // The sort has to be stable to keep the newest first among equals: credits of 5, 2, 5 sorted
    // by low cost give the 2, then the newer 5, then the older one.
    std::stable_sort(ranked.begin(), ranked.end(), [](const Ranked &a, const Ranked &b) { return a.rank < b.rank; });
    std::transform(ranked.begin(), ranked.end(), shown.begin(), [](const Ranked &row) { return row.index; });
    return shown;
}

bool GalleryQuery::shows(const AssetRow &row) const
{
    return row.trashed == m_trash && !(m_inbox && row.projectID) && !(m_projectID && row.projectID != m_projectID)
        && m_statuses[row.status] && row.rating >= m_filter.minimumRating && (!m_favorites || row.favorite)
        && (!m_recent || row.recentDate >= m_recentSince) && m_mediaTypes[row.mediaType]
        && (m_filter.days <= 0 || row.createdAt >= m_madeSince) && m_providers[row.provider] && m_models[row.model]
        && (!m_shape || *m_shape == shape(row.width, row.height))
        && (!m_filter.generatedInterval || m_filter.generatedInterval->contains(row.generatedAt));
}

bool GalleryQuery::finds(int index) const
{
    const AssetRow &row = m_rows[index];
    // An empty needle has to be asked about first, because the tables after it are then never
    // filled and can't be indexed.
    return m_needle.isEmpty() || m_found[index] || m_foundModels[row.model] || m_foundProviders[row.provider]
        || (row.projectID && m_foundProjects.contains(*row.projectID));
}
