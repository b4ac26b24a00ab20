/*
 * Makes an image of the library the request's one reference, and sets mode, project, model, prompt
 * and size to go with it. compose() checks the item and goes on to attach(), at once or, when a
 * picture is to move and no model can do that, by way of animate(). That one waits until a model
 * is read, adds it to the catalog, and attaches only if the prompt bar is as it was.
 */
#include "composer/work_from_item.h"

#include "billing/payment.h"
#include "model/image_format.h"
#include "providers/read_model.h"
#include "store/library_store.h"

bool WorkFromItem::canUse(const Asset &asset)
{
    return isLive(&asset, MediaType::image);
}

void WorkFromItem::compose(const QUuid &assetID, RelationshipType relationship, const QString &prompt)
{
    const Asset *asset = m_shell.store.tables().assets.record(assetID);
    if (!asset || !canUse(*asset))
        return;
    // A stopped source stays stopped, so a new one takes its place. Otherwise the next animate()
    // would get a token that is stopped from the start.
    m_adding.request_stop();
    m_adding = {};
    const bool animates = relationship == RelationshipType::imageToVideo;
    m_state.setMode(ComposerMode::generation);
    m_state.setProjectID(asset->projectID);
    // useModel() is called for its effect too. Its answer counts only for animation; other work is
    // attached even when it is false.
    if (m_state.models().useModel(animates) || !animates)
        attach(*asset, relationship, prompt);
    else
        animate(assetID, prompt, FalCatalog::recommended(u"image-to-video"_s).first(), m_adding.get_token());
}

// The user may go on writing while the model is on its way, and must not lose that.
QCoro::Task<> WorkFromItem::animate(QUuid assetID, QString prompt, FalListing listing, std::stop_token stop)
{
    const auto written = [this] {
        return std::tuple(m_state.text(), m_state.request().referenceIDs, m_state.projectID(), m_state.mode());
    };
    const auto before = written();
    const auto [model, failure] = co_await m_whileAlive(readModel(listing, m_payment.providerSession(), stop));
    // A later compose() or the destructor asked for the stop, so nothing is reported or attached
    // for this item.
    if (stop.stop_requested())
        co_return;
    if (!model) {
        m_state.reportError(failure);
        co_return;
    }
    m_shell.catalog.add(*model);
    // Looked up again, since the record may be gone or in the Trash after the wait. The model
    // stays in the catalog either way.
    const Asset *asset = m_shell.store.tables().assets.record(assetID);
    if (!asset || !canUse(*asset) || written() != before)
        m_state.report(u"%1 was added to your models."_s.arg(model->name));
    else if (m_state.models().useModel(true))
        attach(*asset, RelationshipType::imageToVideo, prompt);
    else
        m_state.reportError(u"%1 can't animate an image. Choose another model."_s.arg(model->name));
}

void WorkFromItem::attach(const Asset &asset, RelationshipType relationship, const QString &prompt)
{
    // An edit is stored as referenceFor, and the role of its binding tells it apart. The checks
    // further down therefore ask the parameter, not the request.
    const bool edits = relationship == RelationshipType::editedFrom;
    QString text = prompt;
    if (text.isEmpty() && relationship == RelationshipType::variationOf) {
        const Generation *generation = m_shell.store.tables().generationIndex.first(asset.id);
        text = generation ? generation->prompt : u"Create a variation of the reference image"_s;
    }
    m_state.edit([&](GenerationRequest &request) {
        request.referenceIDs = {asset.id};
        request.relationship = edits ? RelationshipType::referenceFor : relationship;
        request.referenceBindings = {
            {.assetID = asset.id, .label = u"Reference1"_s, .role = edits ? std::optional(u"Edit source"_s) : std::nullopt}};
    });
    m_state.fitOutputSettings();
    m_state.beginPrompt(text);
    // Follows fitOutputSettings(), so that the item's shape has the last word on the size. A plain
    // reference leaves the size alone.
    if (relationship != RelationshipType::referenceFor)
        matchShape(asset);

    const QString model = m_shell.catalog.displayName(m_state.request().model);
    QString next = u"Attached as a reference. Describe what to make with it, then press Generate."_s;
    if (relationship == RelationshipType::variationOf)
        next = u"Adjust the prompt if you like, then press Generate. %1 will use this image as a reference."_s.arg(model);
    else if (edits)
        next = u"Describe the change, then press Generate. %1 will edit this image."_s.arg(model);
    else if (relationship == RelationshipType::imageToVideo)
        next = u"Describe the motion, then press Generate. %1 will animate this image."_s.arg(model);
    m_state.report(next);
    m_state.focus();
}

void WorkFromItem::matchShape(const Asset &asset)
{
    QList<ModelOption> models;
    for (const ComparisonModel &each : m_state.models().chosenModels())
        models.append(each.model);
    // Without dimensions or chosen models there is nothing to match, and the size stays as it is.
    if (asset.width <= 0 || asset.height <= 0 || models.isEmpty())
        return;
    if (const ImageFormat *format = ImageFormat::closest(asset.width, asset.height, models))
        m_state.edit([&](GenerationRequest &request) { request.size = format->size; });
}
