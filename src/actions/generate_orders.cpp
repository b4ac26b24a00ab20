/*
 * Takes an order from a panel to the job queue, and clears from the panel what was used for it.
 * place() marks the kind and item as waiting, lets the terms settle, enqueues the request,
 * announces it and then tidies the draft. To extend a clip it first gets the last frame and makes
 * the request start from that. It works on its own copy of the order and on the stored drafts, so
 * it doesn't need the panel.
 */
#include "actions/generate_orders.h"

#include "jobs/jobs.h"
#include "markup/marking.h"
#include "providers/fal_catalog.h"
#include "store/lookups.h"

GenerateOrders::GenerateOrders(const Shell &shell, Jobs &jobs, Marking &marking, PanelDrafts &drafts, const LastFrame &lastFrame)
    : m_shell(shell)
    , m_jobs(jobs)
    , m_marking(marking)
    , m_drafts(drafts)
    , m_lastFrame(lastFrame)
{
}

OrderTerms GenerateOrders::terms(const GenerationRequest &request) const
{
    return m_jobs.orders().terms({request});
}

QCoro::Task<> GenerateOrders::place(GenerateOrder order)
{
    // Kind and item together form the key: an edit and an animation of one image can wait side by
    // side, while a second edit returns without a word.
    const std::pair waiting(order.kind, order.itemID);
    if (m_waiting.contains(waiting))
        co_return;
    m_waiting.insert(waiting);
    Q_EMIT waitingChanged();
    // Held until the coroutine ends, so the mark also goes when a later step throws. Otherwise the
    // item could not be ordered for again.
    const auto end = m_whileAlive.atEnd([this, waiting] {
        m_waiting.erase(waiting);
        Q_EMIT waitingChanged();
    });

    co_await m_whileAlive(m_jobs.orders().settled(order.terms));
    if (order.kind == GenerateKind::extend) {
        m_jobs.orders().checkReady(order.request, true); // or the frame would be saved for nothing
        order.request = co_await m_whileAlive(continued(order));
        // Fetching the frame can take a while, so the terms are settled once more right before the
        // request is enqueued.
        co_await m_whileAlive(m_jobs.orders().settled(order.terms));
    }
    m_jobs.orders().enqueueRequests({order.request}, required(m_shell.store.tables().assets, order.itemID)->projectID);
    Q_EMIT placed(order);
    forget(order);
}

// The request for a clip, for that clip's last frame.
QCoro::Task<GenerationRequest> GenerateOrders::continued(GenerateOrder order)
{
    const QUuid frameID = co_await m_whileAlive(m_lastFrame(order.itemID));
    const std::optional<FalModel> model = m_shell.catalog.model(order.request.model);
    startFrom(order.request, *required(m_shell.store.tables().assets, frameID), model ? model->option() : ModelOption());
    co_return order.request;
}

// Whoever has begun something else meanwhile keeps that.
void GenerateOrders::forget(const GenerateOrder &order)
{
    const QString panel = rawText(order.kind);
    GenerateChoices choices(m_drafts.get(panel, order.itemID));
    // If "add rain" was ordered and the panel now says "add snow", the new text and its
    // improvements stay. The marked boxes are compared separately in the same way.
    if (choices.text == order.text) {
        choices.text.clear();
        choices.improvements.clear();
        m_drafts.keep(panel, order.itemID, choices.draft());
    }
    if (order.request.markup && m_marking.boxes(order.itemID) == order.request.markup)
        m_marking.setBoxes(order.itemID, {});
}
