#pragma once

#include "../store/store_test.h"
#include "jobs/job_charge.h"
#include "studio.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"

// Jobs in an open workspace, with both stand-ins. The own key pays until a test says otherwise.
class JobsTest : public testing::Test {
protected:
    explicit JobsTest(const QueueProvider::Model &model = plainPictures)
        : provider(model)
        , gateway(model)
    {
        waited(studio.payment.account().refresh());
        payWith(Billing::ownKey);
        open();
        QObject::connect(&store, &LibraryStore::failed, &studio.jobs, [this](const QString &text) { failures.append(text); });
        QObject::connect(&store, &LibraryStore::notice, &studio.jobs, [this](const QString &text) { notices.append(text); });
    }
    ~JobsTest() override
    {
        // Jobs that a test left active are cancelled first, so that the wait below ends with them.
        // The members are all still alive here.
        for (const GenerationJob *job : store.tables().activeJobs())
            queue.cancel(job->id);
        studio.runUntilIdle();
    }

    void open(const QString &name = u"Pelora"_s) { waited(store.openWorkspace(folder.filePath(name))); }
    void payWith(Billing billing) { studio.payment.billing().setPicked(billing); }

    QUuid enqueue(const GenerationRequest &request = {.prompt = "A fox"}, std::optional<QUuid> projectID = {})
    {
        return orders.enqueueRequests({request}, projectID).first();
    }
    // They run it to its end.
    QUuid run(const GenerationRequest &request = {.prompt = "A fox"}, std::optional<QUuid> projectID = {})
    {
        const QUuid id = enqueue(request, projectID);
        studio.runUntilIdle();
        return id;
    }
    // A job whose paid result waits in the recovery folder.
    QUuid runWithoutSaving()
    {
        // The step throws once the provider has delivered, so the job fails with its result
        // already paid for.
        studio.jobs.steps().beforeSaving = {[](JobRun, JobResult) -> QCoro::Task<JobResult> { throw PeloraError("No."); }};
        const QUuid id = run();
        // Cleared only after run() has come to rest, so that a later retry or raw save gets past
        // this step.
        studio.jobs.steps().beforeSaving.clear();
        EXPECT_EQ(job(id).errorMessage, "No.");
        EXPECT_TRUE(queue.hasRecoverableResult(id));
        EXPECT_FALSE(charge(id).note.contains("Retry")) << "that button is called Save Result now";
        return id;
    }
    void retry(const QUuid &id, std::optional<bool> asNewRequest = {})
    {
        waited(queue.retry(id, asNewRequest));
        studio.runUntilIdle();
    }
    void saveRaw(const QUuid &id)
    {
        queue.saveRawResult(id);
        studio.runUntilIdle();
    }
    // Retries it where that may buy the same again.
    void retryAndAgree(const QUuid &id)
    {
        // The first retry has to stop at the question. It runs until idle, so a purchase made
        // without asking would already show in this count.
        const qsizetype bought = provider.jobs().size();
        retry(id);
        EXPECT_EQ(provider.jobs().size(), bought);
        EXPECT_TRUE(studio.agree());
        studio.runUntilIdle();
    }
    void cancel(const QUuid &id)
    {
        queue.cancel(id);
        studio.runUntilIdle();
    }
    void runUntilItSays(const QUuid &id, const QString &detail)
    {
        // Stops in the middle of a job, at the first moment its detail is exactly this text.
        Studio::runUntil([&] { return job(id).detail == detail; });
    }

    // Looks the row up anew at each call, which lets runUntilItSays() see changes. The ID must
    // belong to a job in the store.
    const GenerationJob &job(const QUuid &id) const { return *store.tables().jobs.record(id); }
    GenerationRequest request(const QUuid &id) const { return *requestOf(*store.library(), job(id)); }
    JobOffer offer(const QUuid &id) const { return studio.jobs.offers().of(job(id)); }
    JobCharge charge(const QUuid &id) const { return jobCharge(store, job(id)); }

    // The order matters: studio is built from the three members above it, and the references below
    // are taken from studio.
    WorkspaceFolder folder;
    QueueProvider provider; // these two make what `model` returns
    StandInGateway gateway;
    Studio studio{folder.path(), provider.hosts(), gateway.address()};
    LibraryStore &store = studio.store;
    JobOrders &orders = studio.jobs.orders();
    JobQueue &queue = studio.jobs.queue();
    QStringList failures, notices;
};
