#include "ui/tile_grid.h"
#include "ui/view_test.h"

#include <QStringListModel>

#include <algorithm>

namespace {

class Rows : public QObject {
    Q_OBJECT
    Q_PROPERTY(QAbstractItemModel *model READ model CONSTANT)

public:
    Rows()
    {
        QStringList heights;
        for (int i = 0; i < 1000; ++i)
            heights.append(QString::number(30 + i * 37 % 170));
        m_model.setStringList(heights);
    }
    QStringListModel *model() { return &m_model; }

private:
    QStringListModel m_model;
};

} // namespace

class OwnHeights : public ViewTest {
protected:
    OwnHeights()
        : ViewTest(&rows)
    {
    }

    void SetUp() override
    {
        show("Loader { anchors.fill: parent; active: window.notes; sourceComponent: Flickable { id: view; contentHeight: "
             "grid.height\n"
             "  TileGrid { id: grid; width: 600; height: implicitHeight; view: view; model: window.notes.model\n"
             "    ownHeights: true; cell: Qt.size(600, 50)\n"
             "    delegate: Item { required property string display; width: 600; height: Number(display) } } } }");
        grid = findItem<TileGrid>(window->contentItem());
    }
    double y() const { return grid->view()->property("contentY").toDouble(); }
    void scrollTo(double y)
    {
        grid->view()->setProperty("contentY", y);
        settle();
    }
    void settle()
    {
        for (int i = 0; i < 4; ++i) // tiles tell their heights, then take their places
            grid->ensurePolished();
    }
    // The tiles in sight, from above. They must fill the view without gaps.
    QList<QQuickItem *> seen() const
    {
        QList<QQuickItem *> tiles = grid->childItems();
        tiles.removeIf([this](const QQuickItem *tile) {
            return !tile->isVisible() || tile->y() + tile->height() <= y() || tile->y() >= y() + grid->view()->height();
        });
        std::ranges::sort(tiles, {}, &QQuickItem::y);
        for (int i = 1; i < tiles.size(); ++i)
            EXPECT_EQ(tiles[i]->y(), tiles[i - 1]->y() + tiles[i - 1]->height());
        EXPECT_LE(tiles.first()->y(), y());
        EXPECT_GE(tiles.last()->y() + tiles.last()->height(), y() + grid->view()->height());
        return tiles;
    }

    Rows rows;
    TileGrid *grid = nullptr;
};

TEST_F(OwnHeights, NothingJumpsWhereRowsAreSeenForTheFirstTime)
{
    settle();
    seen();
    scrollTo(40'000);
    for (int step = 0; step < 60; ++step) {
        const QQuickItem *tile = seen().first();
        const double before = tile->y() - y();
        scrollTo(y() - 10);
        EXPECT_EQ(tile->y() - y(), before + 10);
    }

    const QQuickItem *tile = seen().first();
    const double before = tile->y() - y();
    rows.model()->insertRows(0, 3);
    settle();
    EXPECT_EQ(tile->y() - y(), before);
    rows.model()->removeRows(0, 3);
    settle();
    EXPECT_EQ(tile->y() - y(), before);
}

TEST_F(OwnHeights, TheLastRowEndsTheContent)
{
    settle();
    for (int i = 0; i < 3; ++i)
        scrollTo(grid->height() - grid->view()->height());
    const QQuickItem *last = seen().last();
    EXPECT_EQ(last->property("display"), rows.model()->stringList().last());
    EXPECT_EQ(last->y() + last->height(), grid->height());
}

#include "tst_tile_grid.moc"
