#pragma once

#include "model/asset.h"
#include "store/gallery_filter.h"

#include <QObject>
#include <QSet>

#include <functional>

class LibraryStore;
struct ClipSequence;

// What a contact sheet shows.
struct ContactSheetSource {
    enum Kind { assets, batch, saved };
    Kind kind = assets;
    QList<QUuid> ids; // the chosen assets in order, or the id of one comparison or saved sheet
    bool operator==(const ContactSheetSource &) const = default;
};

// What the central area of the window shows.
struct WorkspaceMode {
    enum Kind {
        contactSheet,
        sequence,
        asset, // one item at full size
        generation,
        lineage,
        projectReferences,
        savedReferences,
        gallery,
        contactSheets,
        sequences,
        searchResults,
        activity,
        costs
    };
    Kind kind = gallery;
    QUuid id;            // the sequence, the asset or the job that is shown
    int outputIndex = 0; // which output of that job is shown
    ContactSheetSource sheet;
    Place sheetPlace; // where the window was when that sheet was opened
    bool operator==(const WorkspaceMode &) const = default;

    QString title() const;
    QString tag() const; // the mode's name in usage events
    bool isAsset() const { return kind == asset; }
    bool isFullSize() const { return kind == asset || kind == generation; }
    bool isGallery() const { return kind == gallery || kind == searchResults; }
};

// Where the window is: its place with search, filters and order, what its central area shows and the way back from there, what
// is selected, and nothing that belongs to one feature. It starts over with every workspace; only the order is kept. An operation
// ends before anyone hears of it, and nobody hears of a value that stays the same.
class WorkspaceState : public QObject {
    Q_OBJECT

public:
    WorkspaceState(LibraryStore &store, Settings &settings);

    const GalleryFilter &filter() const { return m_values.filter; }
    void setFilter(const GalleryFilter &filter);
    void clearFilters() { setFilter(filter().cleared()); }
    void chooseSort(GallerySort sort); // the order is kept for the next opening

    const WorkspaceMode &mode() const { return m_values.mode; }
    void setMode(const WorkspaceMode &mode);
    const WorkspaceMode &assetReturnMode() const { return m_values.assetReturnMode; } // where closing the full-size view leads
    const WorkspaceMode &lineageReturnMode() const { return m_values.lineageReturnMode; }
    const QList<QUuid> &assetSequence() const
    {
        return m_values.assetSequence;
    }                                                                       // the items that the full-size view steps through
    std::optional<QUuid> autoplayID() const { return m_values.autoplayID; } // the item that plays by itself at full size

    const QSet<QUuid> &selection() const { return m_values.selection; }
    // The item that the inspector shows. Selected ranges and steps by keyboard begin at it.
    std::optional<QUuid> inspectedID() const { return m_values.inspectedID; }
    void select(const QSet<QUuid> &selection, std::optional<QUuid> inspectedID);
    // Selects what some work has brought. hasArrived() tells that, and not the user, as the reason for what is selected.
    void selectArrived(const QSet<QUuid> &selection, const QUuid &inspectedID);
    bool hasArrived() const { return m_values.arrived; }
    void inspect(const Asset &asset) { select({asset.id}, asset.id); }

    void openAsset(const QUuid &id, const QList<QUuid> &sequence);
    void playAsset(const QUuid &id, const QList<QUuid> &sequence); // opens the item, which plays by itself
    void openAlone(const Asset &asset);                            // goes to where the item is, and opens it with no neighbours
    void playNew(const Asset &made);                               // the same, and it plays by itself
    void openGeneration(const QUuid &jobID, int outputIndex, const QList<QUuid> &sequence);
    // Shows a result in the place of the job's output that the user was watching. False when the window has left that output.
    bool finishGeneration(const QUuid &jobID, int outputIndex, const Asset &result, const QList<QUuid> &siblings);
    // Shows what was made of an item in that item's place, and puts it behind it. False when the window has left the item.
    bool finishInPlace(const QUuid &sourceID, const Asset &result);
    // Shows the item of the sequence that is `offset` available items away. At the sequence's ends nothing happens.
    void stepAsset(int offset, const std::function<bool(const QUuid &)> &isAvailable);
    void openLineage(const QUuid &id);

    // Goes to where the sequence is, and opens it there. Features call CentralPages::openSequence().
    void openSequence(const ClipSequence &sequence);
    void openContactSheet(const ContactSheetSource &source);
    bool viewingContactAsset() const; // whether the full-size item was opened from a contact sheet

Q_SIGNALS:
    void filterChanged();
    void modeChanged(); // the mode, the way back from it or the sequence has changed
    void selectionChanged();
    void used(const QString &event); // the user did something that the usage statistics count

private:
    struct Values {
        GalleryFilter filter{.location = Place::inbox};
        WorkspaceMode mode;
        WorkspaceMode assetReturnMode;
        WorkspaceMode lineageReturnMode;
        QList<QUuid> assetSequence;
        std::optional<QUuid> autoplayID;
        QSet<QUuid> selection;
        std::optional<QUuid> inspectedID;
        bool arrived = false;
    };
    template<class Change>
    void change(Change change);
    void assign(const Values &values);
    static void enterFullSize(Values &values, const QList<QUuid> &sequence);
    static void showAsset(Values &values, const QUuid &id);
    static void showAlone(Values &values, const Asset &asset);
    static void showResult(Values &values, const Asset &result);

    LibraryStore &m_store;
    Settings &m_settings;
    Values m_values;
};
