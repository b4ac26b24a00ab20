#include "../store/store_test.h"
#include "jobs/job_offers.h"

namespace {

class JobOffersTest : public StoreTest { };

} // namespace

TEST_F(JobOffersTest, FollowFromTheJobItsOutputsAndWhatIsKept)
{
    const struct {
        const char *what;
        QLatin1String status;
        const char *state;
        bool hasOutput;
        JobOffer offer;
        JobOffer whileKept;
    } cases[] = {
        {"waits", JobStatus::queued, "unsent", false, JobOffer::none, JobOffer::none},
        {"runs", JobStatus::generating, "accepted", false, JobOffer::none, JobOffer::none},
        {"is saved", JobStatus::completed, "saved", true, JobOffer::none, JobOffer::none},
        {"was refused", JobStatus::failed, "unsent", false, JobOffer::retry, JobOffer::save},
        {"may have been sent", JobStatus::failed, "sending", false, JobOffer::retry, JobOffer::save},
        {"is paid", JobStatus::failed, "paid", false, JobOffer::retry, JobOffer::save},
        {"was dismissed", JobStatus::cancelled, "paid", false, JobOffer::retry, JobOffer::save},
        {"has stopped", JobStatus::cancelled, "ended", false, JobOffer::retry, JobOffer::save},
        {"came despite a cancel", JobStatus::cancelled, "saved", true, JobOffer::none, JobOffer::none},
        {"came so, and was deleted", JobStatus::cancelled, "saved", false, JobOffer::none, JobOffer::none},
        {"came so, in an old library", JobStatus::cancelled, "", true, JobOffer::none, JobOffer::none},
    };
    for (const auto &[what, status, state, hasOutput, offer, whileKept] : cases) {
        GenerationJob job(std::nullopt, {.prompt = "A fox"});
        job.status = status;
        job.remoteStateRaw = QString::fromLatin1(state);
        insert(job);
        if (hasOutput)
            insert(Generation(addAsset(u"Inbox/generated/"_s + uuidText(job.id)), job, {.prompt = "A fox"}, nullptr, 1, {}));
        EXPECT_EQ(jobOffer(store, job, false), offer) << what;
        EXPECT_EQ(jobOffer(store, job, true), whileKept) << what;
        store.setSalvaging(job.id, true);
        EXPECT_EQ(jobOffer(store, job, true), JobOffer::none) << what << ", and is fetched into the Trash";
        store.setSalvaging(job.id, false);
    }
}
