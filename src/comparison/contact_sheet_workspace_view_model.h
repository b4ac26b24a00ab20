#pragma once

#include "comparison/contact_sheet_cells.h"
#include "comparison/open_contact_sheet.h"
#include "gallery/gallery.h"
#include "gallery/media_chooser_model.h"
#include "jobs/jobs.h"
#include "shell/part.h"
#include "ui/choice.h"
#include "ui/view_model.h"

class BillingState;

// One contact sheet: results side by side, and among them the cards of those that are still to come.
class ContactSheetWorkspaceViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QAbstractItemModel *cells READ cells CONSTANT)
    Q_PROPERTY(ItemControls *controls READ controls CONSTANT)
    Q_PROPERTY(Jobs *jobs READ jobs CONSTANT)
    Q_PROPERTY(QString title MEMBER m_title NOTIFY changed) // empty while it only repeats the prompt
    Q_PROPERTY(QString counts MEMBER m_counts NOTIFY changed)
    Q_PROPERTY(QString prompt MEMBER m_prompt NOTIFY changed) // that all models of a comparison got
    Q_PROPERTY(bool running MEMBER m_running NOTIFY changed)  // results may still come
    Q_PROPERTY(bool empty READ isEmpty NOTIFY changed)
    Q_PROPERTY(bool hasClips READ hasClips NOTIFY changed)
    Q_PROPERTY(bool hasRemoved READ hasRemoved NOTIFY changed)
    Q_PROPERTY(bool exportable READ isExportable NOTIFY changed)
    Q_PROPERTY(bool playAll READ playAll WRITE setPlayAll NOTIFY changed)
    Q_PROPERTY(int focusedRow READ focusedRow NOTIFY changed)
    // What the layout follows
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(double narrowest MEMBER m_narrowest NOTIFY changed)
    Q_PROPERTY(QString longestPrompt READ longestPrompt NOTIFY changed)

public:
    ContactSheetWorkspaceViewModel(const Shell &shell, const BillingState &billing, Gallery &gallery, Jobs &jobs);

    QAbstractItemModel *cells() { return &m_cells; }
    ItemControls *controls() const { return m_gallery.controls(); }
    Jobs *jobs() const { return &m_jobs; }
    bool isEmpty() const { return count() == 0; }
    bool hasClips() const;
    bool hasRemoved() const { return m_sheet.hasRemoved(); }
    bool isExportable() const; // there is something to export, and no other export runs
    bool playAll() const { return m_playAll; }
    void setPlayAll(bool playAll);
    int focusedRow() const;
    int count() const { return m_cells.rowCount(); }
    QString longestPrompt() const;
    Q_INVOKABLE ComparisonGrid grid(double width, int cards, double narrowest) const { return {width, cards, narrowest}; }

    Q_INVOKABLE void goBack(); // to all contact sheets
    Q_INVOKABLE void exportMedia();
    Q_INVOKABLE void restoreRemoved() { m_sheet.restoreRemoved(); }
    Q_INVOKABLE void remove(const QUuid &assetID); // it stays in the library
    Q_INVOKABLE void inspect(const QUuid &assetID);
    Q_INVOKABLE void open(const QUuid &assetID);
    Q_INVOKABLE void togglePlaying(const QUuid &assetID);
    Q_INVOKABLE QList<Choice> statuses(const QUuid &assetID);
    Q_INVOKABLE QList<Choice> promptMenu(const QString &prompt) const;
    Q_INVOKABLE QList<Choice> focusedMenu() const; // that of the focused card's prompt, if it has one
    // Returns false for a key that the sheet doesn't use. `held` says that the key repeats.
    Q_INVOKABLE bool press(int key, int columns, bool held);

Q_SIGNALS:
    void changed();
    void reached(int row); // this row should be in sight now

private:
    // What the request of a job tells.
    struct Request {
        QString prompt;
        int count = 1;
        double shape = 0; // width by height, or 0 if it names none
    };

    bool isShown() const { return m_shell.state.mode().kind == WorkspaceMode::contactSheet; }
    void enterOrLeave();
    void follow(const Changes &changes);
    void readAgain();
    void update();
    void updateTexts();
    const std::optional<Request> &requestOf(const GenerationJob &job);
    const ComparedAsset &comparedAsset(const QUuid &id);

    const Shell &m_shell;
    const BillingState &m_billing;
    Gallery &m_gallery;
    Jobs &m_jobs;
    OpenContactSheet m_sheet{m_shell};
    ContactSheetCells m_cells;
    PART(MediaChooserModel, chooser, m_shell.store, m_gallery.items(), {.title = u"Contact sheet media"_s})

    // Read once while a sheet is open, and again when a row has changed. No progress of a job does that.
    QHash<QUuid, std::optional<Request>> m_requests;
    QHash<QUuid, ComparedAsset> m_assets;

    QSet<QUuid> m_playing;
    bool m_playAll = false;
    std::optional<QUuid> m_inspected;
    QString m_title;
    QString m_counts;
    QString m_prompt;
    bool m_running = false;
    double m_narrowest = 0;
};
