#pragma once

#include "base/files.h"
#include "base/json.h"

#include <QCoroTask>
#include <QFutureWatcher>
#include <QObject>

#include <functional>
#include <optional>

// Side files are the small JSON files in a workspace's ".pelora/". They hold what exists nowhere else, so the contents that
// a write replaces are kept beside the file, as "<name>.previous".

// Throws when the text isn't what the file should hold.
using DecodeSideFile = std::function<void(const QByteArray &text)>;

// What this program has last read from a side file, written to it or kept of it. Only contents tell what a sync has brought:
// times and numbers of files also change when a disk is plugged in again.
struct KnownContents {
    std::optional<std::size_t> checksum;
    bool isDamaged = false;
    QList<std::size_t> uncertain; // of writes that failed since: when a disk is unplugged, some get there all the same
};
KnownContents contentsOf(const QByteArray &text);

// Contents that aren't `known` stay for good: as "<stem>.replaced-<number>.<extension>", of which the next opening tells the
// user, or as "<name>.damaged <date>" if they don't decode. Without `known`, whoever writes has just read them.
void replaceSideFile(const Folder &workspace, const QString &file, const QByteArray &text, const DecodeSideFile &decode,
    KnownContents *known = nullptr);

// Renames a file that nothing may replace to "<name>.damaged <date>", or with another word for what it is.
void setAside(const Folder &workspace, const QString &file, const QString &state = u"damaged"_s);

namespace WorkspaceJSON {

// What doesn't decode as a T is replaced, but not kept: the last good copy stays.
template<class T>
void write(const T &value, const Folder &workspace, const QString &file)
{
    replaceSideFile(workspace, file, encodeJson(value), [](const QByteArray &text) { decodeJson<T>(text); });
}

} // namespace WorkspaceJSON

// What the owners of all side files share. Lives on the main thread; a worker writes, always the newest contents.
class SideFileOwner : public QObject {
    Q_OBJECT

public:
    struct Texts {
        QString file;        // its name
        QString id;          // of the contents, among all that is kept beside a library
        QString title;       // heads them there
        QString subject;     // what messages call them
        QString noWorkspace; // the whole message when no workspace is open
    };
    const Texts &texts() const { return m_texts; }
    const QString &id() const { return m_texts.id; }
    const QString &title() const { return m_texts.title; }
    virtual qsizetype count() const = 0; // how much is in memory

    const QString &issue() const { return m_issue; }     // the last problem in words for the user; empty when all is well
    bool pendingWrite() const { return m_pendingWrite; } // the newest contents aren't on disk
    bool unreadable() const { return m_unreadable; }     // file and copy are damaged; they are never overwritten
    // Another process has changed the workspace. What is in memory is out of date then, and isn't saved any more until load().
    bool changedElsewhere() const { return m_changedElsewhere; }
    void setChangedElsewhere() { m_changedElsewhere = true; }
    bool paused() const { return m_paused; }
    void setPaused(bool paused); // holds writes back, and makes up for them at the end
    bool canRetrySave() const;

    void persist();        // call it after each change of the contents; problems show in issue()
    void persistAwaited(); // for somebody who waits for the outcome: a problem shows in issue() only
    // Ends when no write is running: what pendingWrite() and issue() say then is the outcome, and the files stand still.
    QCoro::Task<> written();
    // Ends when the newest contents are on disk, which a backup delays. Throws PeloraError when they can't be saved.
    QCoro::Task<> saved();
    void flush();                                 // blocks until no write is running
    quint64 revision() const { return m_change; } // a number that rises with every change of the contents
    // Sets the files of an unreadable owner aside and begins new ones with what is in memory. saved() tells whether that worked.
    void startAnew();

    // Looks for what has happened to the file since it was written. A worker calls it, and gets a sentence for the user, or an
    // empty text when all is well.
    using Inspection = std::function<QString(const Folder &workspace)>;
    virtual Inspection inspection() const;
    // Takes over what an inspection has found: if the contents are still in memory, they wait to be written again.
    void noteLoss(const QString &issue);

Q_SIGNALS:
    void changed();                      // issue(), pendingWrite(), unreadable() or paused() may have changed
    void failed(const QString &message); // tells every problem, also one that was told before

protected:
    explicit SideFileOwner(const Texts &texts);

    struct State {
        std::optional<Folder> workspace;
        KnownContents known = {};
        QString issue = {};
        bool unreadable = false;
    };
    std::function<State(const std::optional<Folder> &workspace, const DecodeSideFile &decode)> fileReader() const;
    void setState(const State &state);

    using Write = std::function<void(const Folder &workspace, const QString &file)>;
    virtual Write writer() const = 0; // runs on a worker, so it holds a copy of the contents
    virtual DecodeSideFile decoder() const = 0;
    virtual bool canReplaceFile() const { return count() > 0; } // whether memory holds what a lost file held
    const std::shared_ptr<KnownContents> m_known = std::make_shared<KnownContents>(); // belongs to the write that runs

private:
    void startWriting();
    void finishWriting();
    void report(const QString &message);

    const Texts m_texts;
    const QString m_file; // its path
    std::optional<Folder> m_workspace;
    QString m_issue;
    bool m_unreadable = false;
    bool m_changedElsewhere = false;
    bool m_startsAnew = false; // the next write sets the damaged files aside
    bool m_isAwaited = false;  // by somebody who reads issue() next
    bool m_paused = false;
    bool m_pendingWrite = false;
    quint64 m_change = 0;  // counts what persist() was called for
    quint64 m_writing = 0; // the change being written, or 0
    QFutureWatcher<bool> m_result;
};

// A side file and its contents. Whoever changes them calls persist().
//
//   class ChargeLedger : public SideFile<QList<ExtraCharge>>
template<class Entries>
class SideFile : public SideFileOwner {
public:
    using SideFileOwner::SideFileOwner;
    ~SideFile() override
    {
        blockSignals(true);
        flush();
    }

    Entries entries{};
    qsizetype count() const override
    {
        if constexpr (requires { entries.size(); })
            return entries.size();
        else
            return entries ? 1 : 0;
    }

    // Opening a workspace reads on a worker, which may outlive this object, and takes the contents over when all else has worked.
    struct Contents {
        State state;
        Entries entries{};
    };
    using Reader = std::function<Contents(const std::optional<Folder> &workspace)>;
    Reader reader() const
    {
        return [read = fileReader()](const std::optional<Folder> &workspace) {
            Contents contents;
            contents.state = read(workspace, [&](const QByteArray &text) { contents.entries = decodeJson<Entries>(text); });
            return contents;
        };
    }
    void load(const Contents &contents)
    {
        entries = contents.entries;
        entriesLoaded();
        setState(contents.state);
    }

protected:
    virtual void entriesLoaded() { } // for what an owner keeps beside its entries
    Write writer() const override
    {
        return [copy = entries, decode = decoder(), known = m_known](const Folder &workspace, const QString &file) {
            replaceSideFile(workspace, file, encodeJson(copy), decode, known.get());
        };
    }
    DecodeSideFile decoder() const override
    {
        return [](const QByteArray &text) { decodeJson<Entries>(text); };
    }
};
