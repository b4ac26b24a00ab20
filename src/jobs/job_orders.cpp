#include "jobs/job_orders.h"

#include "billing/payment.h"
#include "billing/request_feature.h"
#include "jobs/job_queue.h"
#include "providers/fal_catalog.h"
#include "store/lookups.h"
#include "workspace/media_folder.h"

JobOrders::JobOrders(const Shell &shell, Payment &payment, JobQueue &queue)
    : m_shell(shell)
    , m_payment(payment)
    , m_queue(queue)
{
}

OrderTerms JobOrders::terms(const QList<GenerationRequest> &priced) const
{
    const ProviderID named = priced.isEmpty() ? ProviderID::fal : priced.first().provider;
    OrderTerms terms{m_shell.store.library(), named, m_payment.billing().payer(named)};
    if (terms.payer == ProviderID::credits) {
        terms.priced = priced;
        terms.credits = m_payment.spending().cost(priced).allCredits();
    }
    return terms;
}

QCoro::Task<> JobOrders::settled(OrderTerms terms)
{
    co_await m_whileAlive(m_payment.billing().keysReady());
    co_await m_whileAlive(m_payment.spending().holdPrice(terms.priced, terms.credits));
    if (terms.library.lock() != m_shell.store.library()) // a backup of the workspace has the same items
        throw PeloraError(u"Workspace or project unavailable."_s);
    // Until the keyring opens it isn't known whether there is an own key.
    if (terms.payer != m_payment.billing().payer(terms.named))
        throw PeloraError(u"Who pays has changed. Look at the new price, then generate again."_s);
}

// The request with all that is decided as it is ordered. Throws PeloraError when it can't be.
GenerationRequest JobOrders::completed(GenerationRequest request, bool ignoringReferences) const
{
    const std::optional<FalModel> model = m_shell.catalog.model(request.model);
    request.provider = m_payment.billing().payer(request.provider);
    const QList<MarkupBox> marks = request.markup.value_or(QList<MarkupBox>());
    if (std::ranges::any_of(marks, [](const MarkupBox &box) { return !box.note.trimmed().isEmpty(); }))
        request.prompt = Markup::prompt(request.prompt, marks);
    if (model && model->output != MediaType::image)
        request.markup.reset(); // a clip would begin with the boxes
    request.markupPiece.reset();
    request.validate(model ? &*model : nullptr);
    // What else the refusal offers, to pay with the own key, is no way to make a sound.
    if (model && model->output == MediaType::audio && request.provider == ProviderID::credits
        && m_payment.billing().lacksKey(ProviderID::credits))
        throw PeloraError(u"Making sound uses Pelora Credits. Sign in under Settings → Account."_s);
    m_payment.billing().checkPayment(request.provider);
    if (ignoringReferences)
        return request;
    const Rows<Asset> references = referencesOf(request, model, m_shell.store.tables());
    if (!references.isEmpty())
        request.markupPiece = request.pieceFor(*model, QSize(int(references.first()->width), int(references.first()->height)));
    return request;
}

void JobOrders::checkReady(GenerationRequest request, bool ignoringReferences) const
{
    completed(std::move(request), ignoringReferences);
}

QList<QUuid> JobOrders::enqueueRequests(
    QList<GenerationRequest> requests, const std::optional<QUuid> &projectID, const std::optional<QString> &sheetTitle)
{
    const std::shared_ptr<Library> library = m_shell.store.library();
    if (library)
        library->requireNoBackup();
    if (!library || (projectID && !library->tables().projects.record(*projectID)))
        throw PeloraError(u"Workspace or project unavailable."_s);
    requireFolderForResults(library->workspace(), mediaFolder(library->tables(), projectID) + u"/generated"_s);
    for (GenerationRequest &request : requests) {
        request = completed(request);
        request.creditRequestID = newCreditRequestID(request.provider);
    }

    QList<QUuid> ids;
    library->edit([&](Edit &edit) {
        for (const GenerationRequest &request : std::as_const(requests))
            ids.append(edit.insert(GenerationJob(projectID, request))->id);
        if (const GenerationRequest first = requests.value(0); first.comparisonID)
            edit.insert(ContactSheet(
                projectID, sheetTitle.value_or(contactSheetTitle(first.prompt)), first.comparisonID, {}, Date::now()));
    });
    for (const GenerationRequest &request : std::as_const(requests))
        Q_EMIT m_shell.store.used(u"job."_s + feature(request, m_shell.catalog));
    m_queue.start();
    return ids;
}

QList<GenerationRequest> JobOrders::comparison(const GenerationRequest &request, const QList<ComparisonModel> &models) const
{
    QSet<QString> different;
    for (const ComparisonModel &model : models)
        different.insert(model.id());
    if (models.size() < 2 || different.size() < models.size())
        throw PeloraError(u"Choose at least two different models."_s);
    if (request.count > 8 / models.size())
        throw PeloraError(u"A contact sheet can contain up to 8 outputs. Reduce the models or outputs per model."_s);

    const QUuid comparisonID = QUuid::createUuid();
    QList<GenerationRequest> requests;
    for (const auto &[provider, model] : models) {
        const std::optional<FalModel> offered = m_shell.catalog.model(model.id);
        GenerationRequest one = request.forModel(model.id, offered ? &*offered : nullptr, m_payment.billing().creditsChosen());
        one.provider = provider;
        one.comparisonID = comparisonID;
        one.comparisonOrder = requests.size();
        one.quality = u"default"_s;
        requests.append(one);
    }
    return requests;
}

QUuid JobOrders::enqueueComparison(
    const GenerationRequest &request, const QList<ComparisonModel> &models, const std::optional<QUuid> &projectID)
{
    const QList<GenerationRequest> requests = comparison(request, models);
    enqueueRequests(requests, projectID);
    return *requests.first().comparisonID;
}

QCoro::Task<> JobOrders::runTool(
    FalListing tool, QUuid assetID, RelationshipType relationship, QString prompt, QMap<QString, QString> options)
{
    GenerationRequest request{.model = tool.id,
        .prompt = prompt.trimmed(),
        .referenceIDs = {assetID},
        .relationship = relationship,
        .plainPrompt = true};
    if (!options.isEmpty())
        request.options = options;
    const OrderTerms seen = terms({request});
    if (m_toolsWaiting.contains(request))
        co_return; // nothing showed yet that it is ordered, so the button was pressed again
    m_toolsWaiting.append(request);
    const auto done = m_whileAlive.atEnd([this, request] { m_toolsWaiting.removeOne(request); });
    try {
        co_await m_whileAlive(m_shell.catalog.provide(tool, m_payment.providerSession()));
        co_await m_whileAlive(settled(seen));
        enqueueRequests({request}, required(m_shell.store.tables().assets, assetID)->projectID);
    } catch (const PeloraError &error) {
        Q_EMIT m_shell.store.failed(error.message());
    }
}
