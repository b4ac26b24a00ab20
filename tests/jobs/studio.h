#pragma once

#include "billing/payment.h"
#include "jobs/jobs.h"
#include "shell/services.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"
#include "support/waited.h"

// The application without its window, signed in at stand-ins and with a key of its own.
struct Studio {
    Studio(const QString &folder, const ProviderHosts &hosts, const QString &gateway)
        : services(folder + u"/settings"_s)
        , payment(services.shell, outside(hosts, gateway))
    {
        jobs.queue().cancelled().cancelWatchSeconds = 0.005;
        waited(payment.billing().keysReady());
    }

    template<class Condition>
    static void runUntil(Condition holds)
    {
        ::runUntil(holds);
    }
    void runUntilIdle()
    {
        runUntil([this] { return !store.isBusy(); });
        waited(store.metadataWritten());
    }
    // As if the provider had last known the job two hours earlier.
    void passTwoHours(const QUuid &jobID)
    {
        const JobRecord job{store.library(), jobID};
        if (std::optional<RemoteHandle> remote = job.remote(); remote && remote->knownAt) {
            remote->knownAt = *remote->knownAt + -2. * 3600;
            job.keepRemote(*remote, QueueProvider::key());
        }
    }
    // Has the job retried whose retry may buy the same again. False when that wasn't asked.
    bool agree()
    {
        if (!services.alerts.asking() || !services.alerts.question().returnWaits)
            return false;
        bool begun = false;
        const QObject context;
        QObject::connect(&jobs.queue(), &JobQueue::retried, &context, [&] { begun = true; });
        services.alerts.answer(1);
        runUntil([&] { return begun; });
        return true;
    }

    double secondsAhead = 0; // of its clock, by which prices are old
    Services services;
    LibraryStore &store = services.store;
    Payment payment;
    Jobs jobs{services.shell, payment};

private:
    Outside outside(const ProviderHosts &hosts, const QString &gateway)
    {
        Outside outside = standIns(hosts, gateway);
        outside.now = [this] { return uptime() + secondsAhead; };
        return outside;
    }
};
