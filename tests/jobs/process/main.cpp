// One life of the application, for tests that end it at every step of a job. It queues a job, or retries the one that it finds,
// and prints how things stand when all is quiet:
//
//   pelora-job FOLDER QUEUE STORAGE API GATEWAY credits|ownKey [kill|fill|cancel|unplug STEP | late]
//
// With "unplug", also without a step that is reached, the workspace is on a disk of its own. "late" is two hours after the last.

#include "../studio.h"
#include "jobs/job_charge.h"
#include "support/faults.h"
#include "support/full_disk.h"

#include <QDirIterator>
#include <QGuiApplication>

#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>

static std::atomic<int> stepsLeft = -1; // below 0: nothing happens
static std::atomic<bool> killing = false;
static std::optional<UnpluggableDisk> disk;

// What a killed process has written stays, synced or not. So waiting for the disk is spared here, and each such place is a step.
static int syncing(long call, int file)
{
    if (disk)
        return int(syscall(call, file));
    if (killing && stepsLeft-- == 0)
        raise(SIGKILL);
    return 0;
}

extern "C" int fsync(int file)
{
    return syncing(SYS_fsync, file);
}

extern "C" int fdatasync(int file)
{
    return syncing(SYS_fdatasync, file);
}

static int filesIn(const QString &folder)
{
    int count = 0;
    for (QDirIterator each(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); each.hasNext(); each.next())
        ++count;
    return count;
}

static QJsonObject stateOf(Studio &studio, const QUuid &jobID)
{
    const LibraryStore &store = studio.store;
    const GenerationJob *job = store.tables().jobs.record(jobID);
    const Rows<Asset> &assets = store.tables().assets.rows();
    const auto whole = [&](const Asset *asset) {
        return sha256(store.workspacePath() + u'/' + asset->localFilePath) == asset->checksum;
    };
    const std::optional<RemoteHandle> remote = JobRecord{store.library(), jobID}.remote();
    return {{"status", job ? job->status : u"refused"_s}, {"known", remote && remote->result},
        {"detail", job ? job->detail : QString()}, {"error", job ? job->errorMessage.value_or(QString()) : QString()},
        {"free", !job || jobCharge(store, *job).kind == JobCharge::none}, {"assets", int(std::ranges::count_if(assets, whole))},
        {"paid", job && job->remoteState() == RemoteState::paid}, {"generations", store.tables().generations.rows().size()},
        {"files", filesIn(store.workspacePath() + u"/Inbox/generated"_s)},
        {"kept", filesIn(store.workspacePath() + u"/.pelora/recovery"_s)}, {"charges", store.extraCharges().entries.size()}};
}

int main(int argc, char **argv)
{
    if (argc > 7 && QByteArrayView(argv[7]) == "unplug") {
        const QString folder = QString::fromLocal8Bit(argv[1]);
        QDir(folder).mkdir(u"disk"_s);
        disk.emplace(folder + u"/contents"_s, folder + u"/disk"_s);
    }
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    const QString fault = arguments.value(7);
    Studio studio(arguments[1], {QUrl(arguments[2]), QUrl(arguments[3]), QUrl(arguments[4])}, arguments[5]);
    LibraryStore &store = studio.store;
    JobQueue &queue = studio.jobs.queue();
    waited(studio.payment.account().refresh());
    studio.payment.billing().setPicked(*fromRawText<Billing>(arguments[6]));
    waited(store.openWorkspace(arguments[1] + (disk ? u"/disk/Pelora"_s : u"/Pelora"_s)));
    waited(JobRunner(studio.services.shell, studio.payment, studio.jobs.steps()).finishSaved()); // to have an end to wait for
    studio.runUntilIdle();

    QJsonObject report;
    QUuid jobID;
    std::optional<FullDisk> full;
    QTimer plug;
    QObject::connect(&plug, &QTimer::timeout, [&] {
        if (store.library()->hasDisk() && store.isBusy())
            return; // nothing has missed it yet
        plug.stop();
        disk->plugIn();
    });
    if (!store.tables().jobs.rows().isEmpty()) {
        jobID = store.tables().jobs.rows().first()->id;
        report.insert(u"found", stateOf(studio, jobID));
        if (fault == u"late")
            studio.passTwoHours(jobID);
        waited(queue.retry(jobID));
        report.insert(u"asked", studio.agree());
    } else {
        stepsLeft = fault.isEmpty() ? -1 : arguments[8].toInt();
        killing = fault == u"kill";
        QObject::connect(&store, &LibraryStore::changed, &queue, [&] {
            if (stepsLeft-- != 0)
                return;
            if (killing)
                raise(SIGKILL);
            report.insert(u"struck", true);
            if (fault == u"fill") {
                full.emplace();
            } else if (disk) {
                disk->unplug();
                plug.start(1);
            } else {
                QTimer::singleShot(0, &queue, [&] { queue.cancel(jobID); });
            }
        });
        jobID = studio.jobs.orders().enqueueRequests({{.prompt = u"A fox"_s}}, std::nullopt).first();
    }
    studio.runUntilIdle();
    // Held credits are watched until they are freed or spent.
    Studio::runUntil(
        [&] { return !store.isBusy() && !queue.cancelled().isSettleCandidate(*store.tables().jobs.record(jobID), {}); });
    studio.runUntilIdle();
    if (disk)
        Studio::runUntil([&] { return !plug.isActive() && store.library()->checkDisk() && !store.library()->holdsEdits(); });
    report.insert(u"left", stateOf(studio, jobID));
    puts(jsonText(report).constData());
    fflush(stdout);
    _exit(0); // with the disk still full, if it is
}
