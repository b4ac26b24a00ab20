#pragma once

#include "library/library.h"
#include "model/remote_job.h"
#include "model/request.h"

// One job in the library that it was queued in, for work that waits. What happens to a job can't be refused, so its changes
// never fail: on a full disk they are held, and saved later.
struct JobRecord {
    std::shared_ptr<Library> library;
    QUuid id;

    const GenerationJob *row() const { return library->tables().jobs.record(id); } // null once it is gone
    bool is(QLatin1String status) const { return row() && row()->status == status; }
    RemoteState remoteState() const { return row() ? row()->remoteState() : RemoteState::ended; }
    std::optional<GenerationRequest> request() const; // none when it is unreadable
    bool paysWithCredits() const;
    // What its provider needs to go on with the remote job. Of an operation of the gateway that is just the id.
    std::optional<RemoteHandle> remote() const;

    void change(const std::function<void(Edit &, const GenerationJob *)> &function) const;
    template<class Value>
    void set(Value GenerationJob::*member, std::type_identity_t<Value> value) const
    {
        change([&](Edit &edit, const GenerationJob *job) { edit.set(job, member, value); });
    }
    void setRemoteState(RemoteState state) const;
    // From now on its remote job is followed without being asked for: the user has ordered it, and this key pays.
    void keepRemote(const RemoteHandle &handle, const QString &key) const;
    // Nobody will ever know whether the remote job was paid for: it stands as one whose submit was unclear.
    void forgetRemote() const;
    void setStatus(QLatin1String status, const QString &detail, const std::optional<QString> &errorMessage = {}) const;
};

// None when it is unreadable.
std::optional<GenerationRequest> requestOf(const Library &library, const GenerationJob &job);

// Why the job has failed, or else how it stands, as far as a view can show that: a server may answer with megabytes.
QString outcomeOf(const GenerationJob &job);

// A job that ends gets the time of its end, one that begins again loses it.
void setStatus(Edit &edit, const GenerationJob *job, QLatin1String status, const QString &detail,
    const std::optional<QString> &errorMessage = {});
