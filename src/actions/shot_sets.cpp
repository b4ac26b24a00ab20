/*
 * Builds and orders shot sets: one request per angle, all from the same image and tied together by
 * one comparison id. shotSetModels() says which models can do it, requests() checks the input and
 * makes the requests, and enqueueShotSet() waits for the terms and enqueues them as one batch. The
 * panel also calls requests() just for the price, so that method orders nothing.
 */
#include "actions/shot_sets.h"

#include "billing/payment.h"
#include "model/image_format.h"
#include "providers/comparison_models.h"
#include "providers/fal_catalog.h"
#include "store/library_store.h"

#include <QFileInfo>

ShotSets::ShotSets(const Shell &shell, Payment &payment, Jobs &jobs)
    : m_shell(shell)
    , m_payment(payment)
    , m_jobs(jobs)
{
}

QList<ComparisonModel> ShotSets::shotSetModels() const
{
    QList<ComparisonModel> models = allComparisonModels(m_shell.catalog);
    // What is left are image models that take a reference and a prompt, as the angle is told in
    // words. Dedicated tools are taken out here, and the camera tool is put back below.
    models.removeIf([](const ComparisonModel &each) {
        const ModelOption &model = each.model;
        return FalCatalog::tool(model.id) || model.mediaType != MediaType::image || !model.supportsReferences
            || !model.needsPrompt;
    });
    // Goes first, which also makes it the default in the panel, but only once the catalog has it.
    if (const std::optional<FalModel> model = m_shell.catalog.model(FalCatalog::cameraTool().id))
        models.prepend({ProviderID::fal, model->option()});
    return models;
}

QCoro::Task<> ShotSets::fetchCameraModel()
{
    try {
        co_await m_whileAlive(m_shell.catalog.provide(FalCatalog::cameraTool(), m_payment.providerSession()));
    } catch (const PeloraError &) {
        // The next opening of the panel tries again.
    }
}

// A camera model is told the angle in numbers, and needs no words.
static void point(GenerationRequest &request, const ShotAngle &angle, bool byNumbers)
{
    if (!byNumbers) {
        request.prompt = angle.prompt();
        return;
    }
    // One decimal is always written, so 45 becomes "45.0".
    const auto number = [](double value) { return QString::number(value, 'f', 1); };
    request.options = {{u"horizontal_angle"_s, number(angle.horizontal)}, {u"vertical_angle"_s, number(angle.vertical)},
        {u"zoom"_s, number(angle.zoom)}};
    request.plainPrompt = true;
}

QList<GenerationRequest> ShotSets::requests(
    const QUuid &assetID, const QList<ShotAngle> &angles, const ComparisonModel &model) const
{
    const Asset *asset = m_shell.store.tables().assets.record(assetID);
    if (!isLive(asset, MediaType::image))
        throw PeloraError(u"Choose an image to shoot from."_s);
    QSet<QString> different;
    for (const ShotAngle &angle : angles)
        different.insert(angle.label);
    // A repeated label makes the set smaller than the list: three angles with two labels give 2 <
    // 3 and are refused.
    if (angles.size() < 2 || angles.size() > 8 || different.size() < angles.size())
        throw PeloraError(u"Choose between 2 and 8 different angles."_s);
    const ImageFormat *format = ImageFormat::closest(asset->width, asset->height, {model.model});
    if (!format)
        throw PeloraError(model.model.name + u" has no compatible output size."_s);

    const std::optional<FalModel> offered = m_shell.catalog.model(model.model.id);
    // Made anew on each call, so two calls for the same angles give separate comparisons.
    const QUuid comparisonID = QUuid::createUuid();
    QList<GenerationRequest> requests;
    for (const ShotAngle &angle : angles) {
        GenerationRequest request{.provider = model.provider,
            .model = model.model.id,
            .size = format->size,
            .referenceIDs = {assetID},
            .referenceBindings = QList<ReferenceBinding>{{.assetID = assetID, .label = u"Reference1"_s}},
            .relationship = RelationshipType::variationOf,
            .comparisonID = comparisonID,
            .comparisonOrder = requests.size(),
            .shot = angle.label};
        // Numbers are used only if the catalog has the model and marks it as a camera. In all
        // other cases the angle goes into the prompt.
        point(request, angle, offered && offered->camera == true);
        requests.append(request);
    }
    return requests;
}

QCoro::Task<QUuid> ShotSets::enqueueShotSet(QUuid assetID, QList<ShotAngle> angles, ComparisonModel model)
{
    // Built before the first wait, so bad input throws before anything is marked as waiting.
    const QList<GenerationRequest> shots = requests(assetID, angles, model);
    const OrderTerms terms = m_jobs.orders().terms(shots);
    // Identifies an order by image, model and angles. The comparison id would not do, since it
    // differs for equal orders.
    QStringList order{assetID.toString(), model.id()};
    for (const ShotAngle &angle : std::as_const(angles))
        order.append(angle.label);
    if (m_waiting.contains(order))
        throw Cancelled(); // the panel was closed and opened again, and shows nothing of the order
    m_waiting.append(order);
    const auto done = m_whileAlive.atEnd([this, order] { m_waiting.removeOne(order); });
    co_await m_whileAlive(m_jobs.orders().settled(terms));
    // Looked up again, because the image may have been removed during the wait.
    const Asset *asset = m_shell.store.tables().assets.record(assetID);
    if (!asset)
        throw PeloraError(u"Choose an image to shoot from."_s);
    // Only the last suffix is cut off: "hat.front.png" gives "Shot set · hat.front".
    const QString title = u"Shot set · "_s + QFileInfo(asset->localFilePath).completeBaseName();
    m_jobs.orders().enqueueRequests(shots, asset->projectID, title);
    // All shots carry the same id and requests() has ensured at least two, so the first one will
    // do.
    co_return *shots.first().comparisonID;
}
