/*
 * Has pictures reviewed, one review at a time for each, and stores the results with the library's
 * analyses. A reply reaches keep() in two ways: from the coroutine that asked for it, or through
 * the late use when it comes after a restart. What changes in billing, in the assistant's progress
 * or in m_running is passed on as changed().
 */
#include "assistant/image_reviews.h"

#include "assistant/image_critique.h"
#include "billing/billing_state.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "store/lookups.h"

ImageReviews::ImageReviews(const Shell &shell, const BillingState &billing, FalAssistant &assistant)
    : m_shell(shell)
    , m_assistant(assistant)
{
    connect(&billing, &BillingState::changed, this, &ImageReviews::changed);
    connect(&assistant, &FalAssistant::progressChanged, this, &ImageReviews::changed);
    // The assistant keeps this function for good, so the witness is checked before anything of
    // this object is touched.
    assistant.addLateUse([this, alive = m_whileAlive.witness()](const FalAssistant::Question &question, const auto &reply) {
        const bool isReview = !alive.expired() && question.title == critiqueTitle && question.assetID;
        if (isReview)
            keep(*question.assetID, reply);
        return isReview;
    });
}

bool ImageReviews::waits(const QUuid &assetID) const
{
    return m_assistant.progress(critiqueTitle, assetID) == FalAssistant::Progress::Waiting;
}

QCoro::Task<> ImageReviews::review(QUuid assetID)
{
    if (m_running.contains(assetID))
        co_return;
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local); // until the review is kept
    m_running.insert(assetID);
    Q_EMIT changed();
    // This local ends with the coroutine, also when something below throws. Otherwise the picture
    // would stay in m_running, and review() would return at once from then on.
    const auto end = m_whileAlive.atEnd([this, assetID] {
        m_running.remove(assetID);
        Q_EMIT changed();
    });

    const Library &library = m_shell.store.requireLibrary();
    const Asset *picture = required(library.tables().assets, assetID);
    const Generation *generation = library.tables().generationIndex.first(assetID);
    FalAssistant::Question question =
        critiqueQuestion(library.workspace().absolute(picture->localFilePath), generation ? generation->prompt : QString());
    question.projectID = picture->projectID;
    question.assetID = assetID;
    // The library may change during this wait, so afterwards only the ID is used, not the pointers
    // from above.
    const FalAssistant::Reply reply = co_await m_whileAlive(m_assistant.ask(question));

    keep(assetID, reply);
}

void ImageReviews::keep(const QUuid &assetID, const FalAssistant::Reply &reply)
{
    // This comes first because it may throw, and then nothing is stored.
    Critique critique = parseCritique(reply.text);
    critique.cost = reply.cost;
    critique.costText = reply.costText();
    if (reply.credits)
        critique.credits = int(*reply.credits);
    m_shell.store.analyses().keep(critique, assetID);
}
