#pragma once

#include "base/http.h"
#include "providers/generation_provider.h"

// One file of a paid result.
struct ResultFile {
    QUrl url;               // empty when it can't be asked for
    GeneratedOutput output; // as it will be, but for the place of its file
};

// Where such files come from.
struct ResultSource {
    std::function<QCoro::Task<HttpReply>(QUrl url, QString file)> download;
    std::function<QString(const HttpReply &)> extension; // by the answer to the download; none when it is known before
    QString failure;                                     // the text for the user when nothing can be had now
    std::optional<QString> gone;                         // and when all was deleted, where that may happen
    std::chrono::milliseconds pause;                     // before a refused file is asked for again
};

struct FetchedFiles {
    std::vector<std::optional<NewFile>> files; // none for those that are missing
    QList<GeneratedOutput> outputs;
};

// The label of an output that isn't a result itself: it tells which part of the picture was found.
inline const auto maskLabel = u"mask"_s;

// What a model that has finished without any file tells the user.
RemoteJobEnded nothingMade(const GenerationRequest &request);

// A file that is refused for good is only missing; the others come all the same. Whatever may pass, such as a cut connection,
// ends it with an error, so that the next try gets all of them. Throws RemoteJobEnded when all are gone.
QCoro::Task<FetchedFiles> fetchFiles(
    QList<ResultFile> results, ResultRecovery recovery, ResultSource source, std::stop_token stop);
QCoro::Task<QList<GeneratedOutput>> keepFiles(FetchedFiles fetched, ResultRecovery recovery);
