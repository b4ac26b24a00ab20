#pragma once

#include "gallery/gallery_rows.h"
#include "store/gallery_filter.h"

class FalCatalog;

// Answers which rows a filter shows, in its order.
class GalleryQuery {
public:
    // Whether the rows are ready for this filter.
    static bool isPossible(const GalleryFilter &filter, const GalleryRows &rows);
    GalleryQuery(const GalleryFilter &filter, const GalleryRows &rows, const FalCatalog &catalog);

    const GalleryFilter &filter() const { return m_filter; }
    std::vector<int> rows() const;

    // Call this after an edit that touched these rows, and after any change of projects, of the catalog, or of the time.
    void update(const std::vector<int> &touched = {});

private:
    bool shows(const AssetRow &row) const;
    bool finds(int index) const;

    const GalleryFilter m_filter;
    const GalleryRows &m_rows;
    const FalCatalog &m_catalog;

    const bool m_trash;
    const bool m_inbox;
    const bool m_recent;
    const bool m_favorites;
    const std::optional<int> m_shape; // the orientation that the filter asks for; below 0 is portrait
    std::optional<QUuid> m_projectID;
    Date m_recentSince;
    Date m_madeSince;
    // For each numbered text, whether the filter lets it pass.
    std::vector<bool> m_mediaTypes;
    std::vector<bool> m_statuses;
    std::vector<bool> m_providers;
    std::vector<bool> m_models;

    const QByteArray m_needle;
    std::vector<bool> m_found; // for each row, whether its own texts hold what is searched for
    std::vector<bool> m_foundProviders;
    std::vector<bool> m_foundModels;
    QSet<QUuid> m_foundProjects;
};
