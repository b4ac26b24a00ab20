#include "providers/result_files.h"

#include "base/task.h"
#include "providers/fal_catalog.h"

#include <QFileInfo>

#include <algorithm>

static bool isRefused(const HttpReply &head, const NewFile &file)
{
    if (head.ok())
        return QFileInfo(file.path()).size() == 0;
    return 400 <= head.status && head.status < 500 && head.status != 408 && head.status != 429;
}

RemoteJobEnded nothingMade(const GenerationRequest &request)
{
    return RemoteJobEnded(request.model == FalCatalog::describedCutOut().id
            ? u"The model found nothing that fits the description."_s
            : u"The model returned nothing for this request."_s);
}

QCoro::Task<FetchedFiles> fetchFiles(
    QList<ResultFile> results, ResultRecovery recovery, ResultSource source, std::stop_token stop)
{
    FetchedFiles fetched;
    bool isGone = false, isRefusedOtherwise = false;
    for (const ResultFile &result : std::as_const(results)) {
        throwIfStopped(stop);
        fetched.outputs.append(result.output);
        fetched.files.emplace_back();
        if (result.url.isEmpty())
            continue;
        NewFile file = recovery.newFile();
        HttpReply head = co_await source.download(result.url, file.path());
        if (isRefused(head, file)) {
            co_await pause(source.pause, stop);
            head = co_await source.download(result.url, file.path());
        }
        if (isRefused(head, file)) {
            (head.status == 404 || head.status == 410 ? isGone : isRefusedOtherwise) = true;
            continue;
        }
        if (!head.ok())
            throw PeloraError(source.failure);
        if (source.extension)
            fetched.outputs.last().ext = source.extension(head);
        fetched.files.back() = std::move(file);
    }
    if (std::ranges::any_of(fetched.files, &std::optional<NewFile>::has_value))
        co_return fetched;
    if (isGone && !isRefusedOtherwise && source.gone)
        throw RemoteJobEnded(*source.gone);
    throw PeloraError(source.failure);
}

QCoro::Task<QList<GeneratedOutput>> keepFiles(FetchedFiles fetched, ResultRecovery recovery)
{
    const QFuture<QList<GeneratedOutput>> saving = onWorker(
        [recovery, fetched = std::move(fetched)]() mutable { return recovery.save(std::move(fetched.files), fetched.outputs); });
    co_return co_await saving;
}
