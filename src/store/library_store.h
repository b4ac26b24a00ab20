#pragma once

#include "base/lifetime.h"
#include "library/library.h"
#include "workspace/analysis_ledger.h"
#include "workspace/charge_ledger.h"
#include "workspace/prompt_library.h"

#include <array>

// Opening another workspace now would lose what couldn't be written to this one. The message is a question: whoever shows it
// calls openWorkspace() again with the user's consent.
class UnsavedChanges : public PeloraError {
public:
    using PeloraError::PeloraError;
};

// What views and operations talk to: the open workspace, one notice of every change in it, and what the panels of the window
// share. Operations live in the class of their feature, made with this store.
class LibraryStore : public QObject {
    Q_OBJECT

public:
    LibraryStore();

    // The open library, or null. Work that waits keeps the library it began with, and writes only there.
    const std::shared_ptr<Library> &library() const { return m_library; }
    Library &requireLibrary() const;                                 // throws PeloraError while no workspace is open
    const Tables &tables() const;                                    // empty while no workspace is open
    const QString &workspacePath() const { return m_workspacePath; } // the path that the user chose; empty while none is open
    // A number that rises with every change of these tables, also when another workspace comes.
    quint64 revision(LibraryTables tables = allTables) const;

    // Opens the library in a folder, or makes one there. All that can fail happens before the open workspace is left. When it
    // is called again meanwhile, only the newest call counts: the others end with Cancelled.
    enum class Unsaved { Keep, Lose };
    QCoro::Task<> openWorkspace(QString path, Unsaved unsaved = Unsaved::Keep);
    bool isOpening() const { return m_opening; }

    // A side file that belongs to the open workspace: read while that opens, and taken over in the same moment.
    template<class File>
    void addSideFile(File &file)
    {
        const auto read = [&file, reader = file.reader()](const Folder &workspace) -> std::function<void()> {
            return [&file, contents = reader(workspace)] { file.load(contents); };
        };
        m_sideFiles.push_back({&file, file.texts(), read});
        connect(&file, &SideFileOwner::failed, this, &LibraryStore::failed);
    }
    // For views that keep something of the whole library: `read` runs on the worker that opens it, and what it returns is called
    // in the moment when the workspace changes.
    using Reader = std::function<std::function<void()>(const Library &library)>;
    void addReader(Reader read) { m_readers.push_back(std::move(read)); }
    QList<SideFileOwner *> sideFiles() const;
    bool hasUnsavedMetadata() const; // whether a side file has changes that aren't on disk
    // Ends when no side file is just being written, so that what is unsaved then stays so.
    QCoro::Task<> metadataWritten();

    // For what lies beside the tables and belongs to projects.
    void addProjectLinks(ProjectLinks &links) { m_projectLinks.push_back(&links); }
    ProjectLinks::Projects linkedTo(const QUuid &projectID) const; // the things that belong to this project
    void unlink(ProjectLinks::Projects things);                    // sends them to the Inbox

    ChargeLedger &extraCharges() { return m_extraCharges; }
    const ChargeLedger &extraCharges() const { return m_extraCharges; }
    PromptLibrary &prompts() { return m_prompts; }
    AnalysisLedger &analyses() { return m_analyses; }

    // Work counts as running for as long as the object lives that begin() returns. The user can't switch workspaces meanwhile.
    enum class Work { Import, Export, Local, Job };
    using Running = std::shared_ptr<void>;
    [[nodiscard]] Running begin(Work work);
    bool importing() const { return running(Work::Import) > 0; }
    bool exporting() const { return running(Work::Export) > 0; }
    int localOperations() const { return running(Work::Local); }
    int activeJobs() const; // how many jobs are queued or running, without those being salvaged
    // Cancelled jobs that were paid for all the same, while they run once more to fetch their result into the Trash.
    const QSet<QUuid> &salvaging() const { return m_salvaging; }
    void setSalvaging(const QUuid &jobID, bool salvaging);
    // Whether work is running is decided by these three, and nowhere else.
    bool isBusy() const;         // any work runs: leaving the workspace and backing it up are refused, and quitting asks first
    bool hasLongWork() const;    // jobs, imports or exports run: Undo pauses, and no backup is offered
    bool awaitsNewItems() const; // jobs or imports run: no other workspace is offered
    // What an import, or a paste, is doing now; empty when none runs.
    const QString &importDetail() const { return m_importDetail; }
    void setImportDetail(const QString &detail);

Q_SIGNALS:
    void changed(const Changes &changes); // passes on Library::changed; listeners shouldn't edit at once
    // Another workspace is open: the rows of the one before are gone when this returns.
    void workspaceChanged();
    // The missing file of an item is back in its place; no row has changed. What shows the file hears it from FileNews.
    void originalRestored(const QUuid &assetID);
    void openingChanged();
    void historyChanged(); // the steps of Undo or Redo have changed
    void workChanged();    // work began or ended, or a job changed; listeners may edit at once
    void importDetailChanged();
    void failed(const QString &message); // work that nobody waits for has failed; the window shows the message
    void notice(const QString &message); // work that nobody waits for has something to tell that is no failure

    void used(const QString &event, qint64 amount = 1); // the user did something that the usage statistics count

private:
    int running(Work work) const { return m_running[std::size_t(work)]; }
    void requireIdle(Unsaved unsaved) const;
    void link(const ProjectLinks::Projects &things);
    void goOn(bool changedElsewhere); // the disk of the workspace is back

    struct AnySideFile {
        SideFileOwner *file;
        SideFileOwner::Texts texts;
        std::function<std::function<void()>(const Folder &)> read; // returns the function that takes the contents over
    };
    struct Opened {
        std::shared_ptr<Library> library;
        std::vector<std::function<void()>> takeOver; // hands side files and readers what was read for them
        QStringList otherVersions;                   // what was changed on two computers
    };
    static Opened open(
        const QString &path, const std::vector<AnySideFile> &sideFiles, const std::vector<Reader> &readers, QThread *home);

    std::shared_ptr<Library> m_library;
    QString m_workspacePath;
    quint64 m_earlierRevisions = 0;
    std::vector<AnySideFile> m_sideFiles;
    std::vector<Reader> m_readers;
    std::vector<ProjectLinks *> m_projectLinks;
    int m_opening = 0;
    quint64 m_newestOpening = 0;
    std::array<int, 4> m_running{};
    QSet<QUuid> m_salvaging;
    ChargeLedger m_extraCharges;
    PromptLibrary m_prompts;
    AnalysisLedger m_analyses;
    QString m_importDetail;
    Lifetime m_whileAlive;
};
