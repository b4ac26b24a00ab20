#pragma once

#include <QAbstractItemModel>
#include <QQmlComponent>
#include <QQuickItem>

#include <vector>

// The rows of a model as tiles side by side, inside a Flickable. There are only as many tiles as fit into the view and a little
// beyond; they are used again and again, so a long way or another model's contents cost no more than what comes into sight.
class TileGrid : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem *view READ view WRITE setView REQUIRED) // the Flickable around the grid
    Q_PROPERTY(QAbstractItemModel *model READ model WRITE setModel REQUIRED)
    Q_PROPERTY(int count MEMBER m_count NOTIFY countChanged)       // all rows, of which a screen reader finds only those in sight
    Q_PROPERTY(QQmlComponent *delegate MEMBER m_delegate REQUIRED) // a tile; a property named like a role gets its value
    // The tile of a second kind of rows: those for which the role named `otherRole` is true.
    Q_PROPERTY(QQmlComponent *otherDelegate MEMBER m_otherDelegate)
    Q_PROPERTY(QString otherRole MEMBER m_otherRole)
    Q_PROPERTY(int columns MEMBER m_columns NOTIFY layoutChanged)
    Q_PROPERTY(QSizeF cell MEMBER m_cell NOTIFY layoutChanged) // the size of a tile with the gap to the next one
    // Each tile is as high as it makes itself, in one column. For those that weren't seen yet, the height of the others is
    // expected, and first that of the cell.
    Q_PROPERTY(bool ownHeights MEMBER m_ownHeights NOTIFY layoutChanged)
    Q_PROPERTY(int focusedRow MEMBER m_focusedRow NOTIFY focusedRowChanged) // the row whose tile has the focus, or -1

public:
    explicit TileGrid(QQuickItem *parent = nullptr);

    QQuickItem *view() const { return m_view; }
    void setView(QQuickItem *view);
    QAbstractItemModel *model() const { return m_model; }
    void setModel(QAbstractItemModel *model);

    Q_INVOKABLE QRectF place(int row) const; // where the row's cell is in the grid

Q_SIGNALS:
    void countChanged();
    void layoutChanged();
    void focusedRowChanged();

protected:
    void updatePolish() override;

private:
    struct Tile {
        QQuickItem *item;
        QPersistentModelIndex index;
        bool other = false; // made from the other delegate
    };
    int lineAt(qreal y) const;
    void layOut();
    bool measure();
    void keepInSight();
    void remember();
    void followRows();
    void write(const Tile &tile, const QList<int> &roles = {}); // writes all roles if none is named
    Tile make(const QModelIndex &index, bool other);

    QQuickItem *m_view = nullptr;
    QAbstractItemModel *m_model = nullptr;
    int m_count = 0;
    QQmlComponent *m_delegate = nullptr;
    QQmlComponent *m_otherDelegate = nullptr;
    QString m_otherRole;
    int m_otherRoleNumber = -1;
    int m_columns = 1;
    QSizeF m_cell;
    bool m_ownHeights = false;
    int m_focusedRow = -1;

    std::vector<qreal> m_tops{0}; // where each line begins, and where the last one ends
    std::vector<qreal> m_heights; // with heights of their own: those of the rows, or 0 where a row wasn't seen yet

    std::vector<Tile> m_tiles;
    QHash<int, int> m_properties[2]; // the indexes of each delegate's properties, by role
    // The row that the user looks at, which stays in its line when other rows come or go before it.
    QPersistentModelIndex m_anchor;
    qreal m_anchorOffset = 0; // how far the view's top is below the top of the anchor's line
    bool m_changing = false;  // the order of rows or the layout is just changing

private Q_SLOTS:
    void scrolled();
    void change();
};
