#pragma once

#include "comparison/compared_asset.h"
#include "comparison/comparison_slot.h"

#include <QAbstractListModel>

// The cells of the open contact sheet. Whatever comes or goes, the others keep their tiles, and so do their clips that play. A
// result takes the place of its job's card.
class ContactSheetCells : public QAbstractListModel {
    Q_OBJECT

public:
    enum Role { IsCard = Qt::UserRole, JobID, OutputIndex, AssetID, Compared, Selected, Playing };
    struct Cell {
        ComparisonSlot slot;
        ComparedAsset asset;
        bool selected = false;
        bool playing = false;
        bool operator==(const Cell &) const = default;
    };

    using QAbstractListModel::QAbstractListModel;

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_cells.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    const QList<Cell> &cells() const { return m_cells; }
    void setCells(const QList<Cell> &cells);

private:
    QList<Cell> m_cells;
};
