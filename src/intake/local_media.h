#pragma once

#include "media/timeline.h"
#include "store/library_store.h"

#include <QFuture>

#include <functional>
#include <stop_token>

// The file of a clip or sound that an edit reads. It is being looked into from the moment when this is made.
struct EditSource {
    QString name; // what messages call the file
    QString file; // its absolute path
    QFuture<MediaFacts> facts;
};

// What a new item is to the library.
struct LocalItem {
    using Parent = std::pair<QUuid, RelationshipType>;

    std::optional<QUuid> projectID; // without a project, or when it is gone, the item goes to the Inbox
    QString stem;                   // the start of its file's name
    QList<Parent> parents;
    QString usage = {}; // the event that counts it, if any
    // What else changes in the edit that brings it.
    std::function<void(Edit &edit, const Asset &made)> more = {};

    // Describes an item in an asset's project that is named after it, "beach" and "-trimmed" say.
    static LocalItem after(const Asset &asset, const QString &suffix, const QList<Parent> &parents, const QString &usage = {});
};

// The one road by which files that are made on this computer enter the library. They are written in the workspace's work folder;
// a failure, or the end of the process, leaves no file and no row. They get no generation record, which is how others tell them,
// and no step of Undo. Each feature that makes files has one of these.
//
//   const auto mirror = [=](const QString &output, const std::stop_token &stop) {
//       return onWorker([=] { writeMirrored(picture, output, stop); });
//   };
//   const QUuid id = co_await m_local.save(u"png"_s, mirror, LocalItem::after(asset, u"-mirrored"_s, …));
class LocalMedia : public QObject {
    Q_OBJECT

public:
    explicit LocalMedia(LibraryStore &store);
    ~LocalMedia() override; // ends what still runs

    // An edit begins here. Throws PeloraError during a backup, and without a workspace.
    const Tables &requireReady() const;
    QString fileOf(const Asset &asset) const; // absolute
    EditSource source(const Asset &asset) const;
    // How many seconds an item plays: as recorded, else as its file tells; 0 when that can't be read.
    QCoro::Task<double> mediaLength(QUuid assetID);

    // These count as a local operation from the start, also while the pieces or the timeline are still being worked out. They
    // end with the id of the new asset.
    using WriteFile = std::function<QFuture<void>(const QString &output, const std::stop_token &stop)>;
    QCoro::Task<QUuid> save(QString extension, WriteFile write, LocalItem item);
    QCoro::Task<QUuid> saveLocalSound(QCoro::Task<QList<SoundPiece>> pieces, const LocalItem &item);
    QCoro::Task<QUuid> saveLocalClip(QCoro::Task<Timeline> timeline, const LocalItem &item);

private:
    template<class Plan>
    using Render = QFuture<void> (*)(const Plan &, const QString &output, std::stop_token);
    template<class Plan>
    QCoro::Task<QUuid> render(QCoro::Task<Plan> planning, Render<Plan> render, QString extension, LocalItem item);

    LibraryStore &m_store;
    std::stop_source m_stop;
    Lifetime m_whileAlive;
};

// Throws PeloraError unless a trim from and to these seconds keeps enough.
void requireLongEnough(double from, double to);
