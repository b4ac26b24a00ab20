#pragma once

#include "model/request.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

#include <QTimer>

// The place of one output of a job among the gallery's items.
struct JobSlot {
    QUuid jobID;
    int index = 0;
    bool operator==(const JobSlot &) const = default;
};

// Which jobs have cards in the gallery: those that are queued, running or failed, as far as the window's filter lets them pass.
// It never looks at the jobs that are done, and takes no notice of progress.
class GalleryJobs : public QObject {
    Q_OBJECT

public:
    struct Card {
        JobSlot slot;
        Date createdAt; // when the job was made
        bool operator==(const Card &) const = default;
    };

    GalleryJobs(LibraryStore &store, const WorkspaceState &state);

    const std::vector<Card> &cards() const { return m_cards; } // the cards to show, newest first

Q_SIGNALS:
    void changed();

private:
    // What a filter asks of a job.
    struct Unfinished {
        QString status;
        std::optional<QUuid> projectID;
        Date createdAt;
        qint64 number; // orders jobs of one moment
        int places;
        QString provider;
        QString model;
        QString searched;
    };
    using Table = QHash<QUuid, Unfinished>;

    static void read(Table &table, const Library &library, const GenerationJob &job);
    static Table readAll(const Library &library);
    void follow(const Changes &changes);
    void choose();

    const LibraryStore &m_store;
    const WorkspaceState &m_state;
    Table m_unfinished;
    std::vector<Card> m_cards;
    QTimer m_minute;
};
