#include "jobs/job_record.h"

#include "base/json.h"

std::optional<GenerationRequest> requestOf(const Library &library, const GenerationJob &job)
{
    try {
        return decodeJson<GenerationRequest>(library.read(&job, &GenerationJob::requestData));
    } catch (const PeloraError &) {
        return std::nullopt;
    }
}

QString outcomeOf(const GenerationJob &job)
{
    constexpr int most = 1000;
    const QString text = job.errorMessage.value_or(job.detail);
    return text.size() > most ? text.left(most) + u'…' : text;
}

void setStatus(
    Edit &edit, const GenerationJob *job, QLatin1String status, const QString &detail, const std::optional<QString> &errorMessage)
{
    edit.set(job, &GenerationJob::status, status);
    edit.set(job, &GenerationJob::detail, detail);
    edit.set(job, &GenerationJob::errorMessage, errorMessage);
    edit.set(job, &GenerationJob::finishedAt, job->isActive() ? std::nullopt : std::optional(Date::now()));
}

std::optional<GenerationRequest> JobRecord::request() const
{
    return row() ? requestOf(*library, *row()) : std::nullopt;
}

bool JobRecord::paysWithCredits() const
{
    const auto stored = request();
    return stored && stored->provider == ProviderID::credits;
}

std::optional<RemoteHandle> JobRecord::remote() const
{
    const GenerationJob *job = row();
    if (!job)
        return std::nullopt;
    if (paysWithCredits()) {
        const QString operation = job->providerRequestID.value_or(QString());
        return operation.isEmpty() ? std::nullopt : std::optional(RemoteHandle{.requestID = operation});
    }
    // A disk that fails here must not look like a job without a handle, which would be sent again.
    const auto stored = library->read(job, &GenerationJob::remoteHandleData);
    return stored ? decodeJsonIfValid<RemoteHandle>(*stored) : std::nullopt;
}

void JobRecord::change(const std::function<void(Edit &, const GenerationJob *)> &function) const
{
    if (const GenerationJob *job = row())
        library->editOrHold([&](Edit &edit) { function(edit, job); });
}

void JobRecord::setRemoteState(RemoteState state) const
{
    set(&GenerationJob::remoteStateRaw, rawText(state));
}

void JobRecord::keepRemote(const RemoteHandle &handle, const QString &key) const
{
    set(&GenerationJob::remoteHandleData, std::optional(signedHandle(handle, key)));
}

void JobRecord::forgetRemote() const
{
    change([](Edit &edit, const GenerationJob *job) {
        edit.set(job, &GenerationJob::remoteHandleData, std::optional<QByteArray>());
        edit.set(job, &GenerationJob::remoteStateRaw, rawText(RemoteState::sending));
    });
}

void JobRecord::setStatus(QLatin1String status, const QString &detail, const std::optional<QString> &errorMessage) const
{
    change([&](Edit &edit, const GenerationJob *job) { ::setStatus(edit, job, status, detail, errorMessage); });
}
