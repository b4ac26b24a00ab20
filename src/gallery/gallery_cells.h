#pragma once

#include "gallery/gallery_jobs.h"
#include "gallery/gallery_model.h"

// What the gallery's grid shows: its items, and among them the cards of jobs, each at the time when its job was made. A cell
// with an item has the roles of `GalleryModel`. Items are selected; of the cards one can have the focus instead.
class GalleryCells : public QAbstractListModel {
    Q_OBJECT

public:
    enum Role { IsCard = Qt::UserRole + 100, JobID, OutputIndex, Focused };

    GalleryCells(const GalleryModel &items, LibraryStore &store, WorkspaceState &state);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    const GalleryModel &items() const { return m_items; }
    int count() const { return m_itemCount + int(m_cards.size()); }
    std::optional<JobSlot> slotAt(int cell) const; // returns none for a cell with an item
    int rowAt(int cell) const;                     // the row of the item in this cell
    int cellOfRow(int row) const;                  // returns -1 for the row -1
    int cellOf(const JobSlot &slot) const;         // returns -1 for a card that isn't shown

    void focusCard(const std::optional<JobSlot> &slot); // also empties the selection
    std::optional<JobSlot> focusedJobSlot() const;      // the focused card, while it is shown
    int focusedCell() const;                            // that card's cell, else the inspected item's, else -1

Q_SIGNALS:
    void focusedCardChanged();

private:
    struct Card {
        JobSlot slot;
        int cell;
        int itemsBefore;
    };
    // What a view holds on to while the cells change.
    struct Held {
        QModelIndex cell;
        std::optional<JobSlot> slot;
        QPersistentModelIndex item;
    };

    void beginChange();
    void endChange();
    void merge();
    void setFocusedCard(const std::optional<JobSlot> &slot);

    const GalleryModel &m_items;
    WorkspaceState &m_state;
    GalleryJobs m_jobs;
    std::vector<Card> m_cards;
    int m_itemCount = 0;
    std::optional<JobSlot> m_focusedCard;

    std::optional<std::vector<Held>> m_held; // has a value while the cells change
    bool m_itemsEdited = false;              // items' values changed during that time
};
