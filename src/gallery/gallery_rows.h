#pragma once

#include "gallery/gallery_texts.h"
#include "library/changes.h"
#include "library/library_tables.h"

#include <QFuture>

#include <functional>
#include <limits>

// What the gallery asks of every item for each list that it makes: small, and side by side in memory.
struct AssetRow {
    QUuid id; // null where a row was removed
    std::optional<QUuid> projectID;
    int rating = 0; // an item without a rating has 0
    Date createdAt;
    qint64 number = 0; // orders items of one moment
    Date recentDate;   // when the item was imported, or else created
    static constexpr double unknown = std::numeric_limits<double>::infinity();
    Date generatedAt{unknown}; // unless it isn't known how the item was made
    double credits = unknown;
    int width = 0;
    int height = 0;
    // The same few texts come again and again, so a row holds only their numbers in `NumberedTexts`.
    int model = 0;
    quint16 mediaType = 0;
    quint16 status = 0;
    quint16 provider = 0; // an item without a provider has 0
    bool trashed = false;
    bool favorite = false;
};

// Numbers for texts, from 1.
class NumberedTexts {
public:
    int number(const QString &text);

    // Tells for each number whether its text meets a condition. The text of the number 0 is empty.
    template<class Condition>
    std::vector<bool> where(Condition condition) const
    {
        std::vector<bool> met(m_numbers.size() + 1, condition(QString()));
        for (auto text = m_numbers.begin(); text != m_numbers.end(); ++text)
            met[text.value()] = condition(text.key());
        return met;
    }

private:
    QHash<QString, int> m_numbers;
};

// A row for each item of a library, the Trash too. A row keeps its index until its item is removed.
class GalleryRows {
public:
    // Making the rows takes as long as reading the tables once, so it is for the worker that opens the library.
    explicit GalleryRows(const Tables &tables);

    // Brings the rows up to date after an edit, and returns the indexes of those that it touched.
    std::vector<int> follow(const Changes &changes);

    const Tables &tables() const { return m_tables; }
    int size() const { return int(m_rows.size()); }
    const AssetRow &operator[](int index) const { return m_rows[index]; }
    const Asset *asset(int index) const { return m_tables.assets.record(m_rows[index].id); } // null where a row was removed
    int find(const QUuid &id) const;                                                         // the index of the item's row, or -1
    int activeAssetCount(const QUuid &projectID) const { return m_activeCounts.value(projectID); }

    const NumberedTexts &names() const { return m_names; } // the names of media types, statuses and providers
    const NumberedTexts &models() const { return m_models; }

    const std::vector<int> &newestFirst() const { return m_newestFirst; }

    // Searching and the order of names take a moment longer: a worker prepares them from the beginning. Once it is done, call
    // finishPreparation().
    QFuture<void> preparation() const { return m_preparation; }
    void finishPreparation() { m_isPrepared = true; }
    bool isPrepared() const { return m_isPrepared; }
    struct Prepared {
        GalleryTexts fileNames;
        GalleryTexts notes; // and the names that files had before
        GalleryTexts prompts;
        std::vector<int> byName;
    };
    const Prepared &texts() const;
    const std::vector<int> &byName() const;

private:
    void fill(AssetRow &row, const Asset &asset);
    void fill(AssetRow &row, const Generation &generation);
    int newRow();
    QString name(int index) const;
    void count(const AssetRow &row, int change);
    bool isNewer(int a, int b) const;
    using Before = std::function<bool(int a, int b)>;
    void reorder(std::vector<int> &order, const std::vector<int> &rows, const Before &before) const;

    const Tables &m_tables;
    std::vector<AssetRow> m_rows;
    std::vector<int> m_free;          // the indexes of rows whose items were removed
    HashedPlaces m_indexes;           // by id
    QHash<QUuid, int> m_activeCounts; // how many items each project has outside the Trash
    NumberedTexts m_names;
    NumberedTexts m_models;
    std::vector<int> m_newestFirst;

    const std::shared_ptr<Prepared> m_prepared = std::make_shared<Prepared>(); // belongs to the worker until that is done
    QFuture<void> m_preparation;
    bool m_isPrepared = false;
    // What edits have renamed. It is read when somebody searches, or asks for the order of names.
    mutable std::vector<int> m_reworded;
    mutable std::vector<int> m_renamed;
};
