#pragma once

#include "gallery/gallery_selection.h"
#include "shell/shell.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QQuickItem>

class GettingStarted;
class ItemControls;
class ItemDialogsViewModel;
class Jobs;
class MediaDrop;

// What the gallery says where it has no items.
struct GalleryNotice {
    Q_GADGET
    QML_VALUE_TYPE(galleryNotice)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(bool rose MEMBER rose)
    Q_PROPERTY(bool offersImport MEMBER offersImport)
    Q_PROPERTY(bool welcomes MEMBER welcomes)

public:
    QString title; // empty while there are items
    QString message;
    bool rose = true;
    bool offersImport = true;
    bool welcomes = false; // the first steps are shown in its place
    bool operator==(const GalleryNotice &) const = default;
};

// The window's gallery: its items, and what the mouse, the keys and the menu do with them.
class GalleryViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_MOC_INCLUDE("gallery/getting_started.h")
    Q_MOC_INCLUDE("gallery/item_controls.h")
    Q_MOC_INCLUDE("jobs/jobs.h")
    Q_PROPERTY(QAbstractItemModel *items READ items CONSTANT) // with the cards of jobs among them
    Q_PROPERTY(ItemControls *controls READ controls CONSTANT)
    Q_PROPERTY(Jobs *jobs READ jobs CONSTANT)
    Q_PROPERTY(GettingStarted *gettingStarted READ gettingStarted CONSTANT)
    Q_PROPERTY(GalleryNotice notice READ notice NOTIFY noticeChanged)
    Q_PROPERTY(double tileSize READ tileSize WRITE setTileSize NOTIFY tileSizeChanged) // the least width of a tile
    Q_PROPERTY(double smallestTile MEMBER smallestTile CONSTANT)
    Q_PROPERTY(double largestTile MEMBER largestTile CONSTANT)
    Q_PROPERTY(int focusedRow READ focusedRow NOTIFY focusedRowChanged) // the row where the arrow keys start, or -1
    Q_PROPERTY(bool dragging READ isDragging NOTIFY draggingChanged)    // the user drags items of the gallery

public:
    static constexpr double smallestTile = 130;
    static constexpr double largestTile = 310;

    GalleryViewModel(const Shell &shell, Jobs &jobs, GalleryCells &cells, GallerySelection &selection, MediaDrop &drop,
        ItemControls &controls, ItemDialogsViewModel &dialogs, GettingStarted &gettingStarted);

    QAbstractItemModel *items() const { return &m_cells; }
    GettingStarted *gettingStarted() const { return &m_gettingStarted; }
    ItemControls *controls() const { return &m_controls; }
    Jobs *jobs() const { return &m_jobs; }
    GalleryNotice notice() const { return m_notice; }
    int focusedRow() const { return m_cells.focusedCell(); }
    double tileSize() const;
    void setTileSize(double size);
    Q_INVOKABLE int columns(double width, double tileSize) const { return GallerySelection::columns(width, tileSize); }

    Q_INVOKABLE void click(const QUuid &id, int modifiers); // with the modifiers that were held as the button went down
    Q_INVOKABLE void doubleClick();                         // opens the item of the first click, since the view may have scrolled
    Q_INVOKABLE void clickBeside();
    Q_INVOKABLE void focusCard(const QUuid &jobID, int outputIndex) { m_cells.focusCard(JobSlot{jobID, outputIndex}); }
    void dismiss(const QUuid &jobID); // takes away the focused card, whose job has ended; the next cell gets the focus
    Q_INVOKABLE void openGeneration(const QUuid &jobID, int outputIndex); // shows the output of this card at full size
    Q_INVOKABLE QList<Choice> menu(const QUuid &id);
    Q_INVOKABLE QList<Choice> focusedMenu(); // the inspected item's menu; a card has none
    // Returns false for a key that the gallery doesn't use. `held` says that the key repeats.
    Q_INVOKABLE bool press(int key, int modifiers, int columns, bool held = false);

    QList<QUrl> draggedFiles(const QUuid &id) const; // the item's file, or those of the whole selection if it is selected
    Q_INVOKABLE void drag(const QUuid &id, QQuickItem *tile);
    bool isDragging() const { return m_dragging; }
    Q_INVOKABLE void receive(const QList<QUrl> &files); // takes files that were dropped on the gallery
    Q_INVOKABLE void importMedia();

    Q_INVOKABLE QString tip(const QUuid &id) const;
    Q_INVOKABLE QString day(const QUuid &id) const; // the day on which the item was made

Q_SIGNALS:
    void noticeChanged();
    void tileSizeChanged();
    void focusedRowChanged();
    void draggingChanged();
    void beganAnew();      // the gallery shows another place, search, filter or order
    void reached(int row); // this row should be in sight now

private:
    void updateNotice();
    void follow();
    void open(const QUuid &id);
    const Asset *asset(const QUuid &id) const { return m_shell.store.tables().assets.record(id); }
    Rows<Asset> selected() const; // the selected items, newest first

    void addItemActions();
    QList<QUuid> targets(const QUuid &id) const;
    QList<Choice> places(const QList<QUuid> &targets);
    Choice trashOrRestore(const Asset &asset, const QList<QUuid> &targets);

    const Shell &m_shell;
    Jobs &m_jobs;
    GalleryCells &m_cells;
    const GalleryModel &m_items = m_cells.items();
    GallerySelection &m_selection;
    MediaDrop &m_drop;
    ItemControls &m_controls;
    ItemDialogsViewModel &m_dialogs;
    GettingStarted &m_gettingStarted;
    GalleryNotice m_notice;
    std::optional<QUuid> m_inspected;
    QUuid m_clicked;
    bool m_dragging = false;
};
