/*
 * Turns orders for sounds into queued jobs. A caller first takes the terms of what it shows from
 * terms() and later hands them back as seen. runSoundTool() and makeSound() only build the
 * request; order() makes the checks and queues it.
 */
#include "audio/sound_orders.h"

#include "billing/payment.h"
#include "jobs/jobs.h"
#include "providers/fal_catalog.h"
#include "store/library_store.h"
#include "store/lookups.h"

SoundOrders::SoundOrders(const Shell &shell, Payment &payment, Jobs &jobs)
    : m_shell(shell)
    , m_payment(payment)
    , m_jobs(jobs)
{
}

OrderTerms SoundOrders::terms(const GenerationRequest &priced) const
{
    return m_jobs.orders().terms({priced});
}

QCoro::Task<> SoundOrders::runSoundTool(
    OrderTerms seen, FalModel tool, QUuid soundID, QString prompt, QMap<QString, QString> options)
{
    const GenerationRequest request = soundToolRequest(tool, soundID, prompt, options);
    co_await m_whileAlive(order(seen, request, soundID));
}

QCoro::Task<> SoundOrders::makeSound(
    OrderTerms seen, QUuid clipID, FalModel model, QString description, double clipLength, QMap<QString, QString> options)
{
    const GenerationRequest request = soundRequest(clipID, model, description, clipLength, options);
    co_await m_whileAlive(order(seen, request, clipID));
}

QCoro::Task<> SoundOrders::order(OrderTerms seen, GenerationRequest request, QUuid itemID)
{
    const std::optional<FalModel> model = m_shell.catalog.model(request.model);
    // A model that the catalog doesn't know has no limit to check against, so its prompt passes.
    if (const auto problem = model ? promptTooLong(request.prompt, *model) : std::nullopt)
        throw PeloraError(*problem);
    // This may take a while. The key and the library can change meanwhile, so both are looked at
    // only afterwards.
    co_await m_whileAlive(m_jobs.orders().settled(seen));
    if (seen.payer == ProviderID::credits && m_payment.billing().lacksKey(seen.payer)) // another choice of Pay With is no help
        throw PeloraError(u"Making sound uses Pelora Credits. Sign in under Settings → Account."_s);

    const Asset *item = m_shell.store.tables().assets.record(itemID);
    // A sound that is to lie under a clip needs that clip, whereas an item that has gone merely
    // leaves the job without a project.
    if (request.layUnder && !isLive(m_shell.store.tables().assets.record(*request.layUnder), MediaType::video))
        throw PeloraError(u"The clip is no longer available."_s);
    // Queuing comes last, so that an error thrown above leaves no job behind.
    m_jobs.orders().enqueueRequests({request}, item ? item->projectID : std::nullopt);
}
