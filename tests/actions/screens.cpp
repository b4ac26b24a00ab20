#include "support/shots/screens.h"

#include "providers/fal_catalog.h"

namespace {

const Asset &picture(Session &session)
{
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        if (isLive(asset, MediaType::image))
            return *asset;
    }
    throw PeloraError(u"The sample library has no picture."_s);
}

QQuickWindow *shotSet(Session &session)
{
    QQuickWindow *window = library(session);
    session.services().catalog.add({.id = FalCatalog::cameraTool().id,
        .name = FalCatalog::cameraTool().name,
        .category = u"image-to-image"_s,
        .imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true},
        .camera = true});
    session.services().state.inspect(picture(session));
    const WindowDriver hand(*window);
    hand.click(u"Shot Set…"_s);
    hand.item(u"Generate Shots"_s);
    return window;
}

const Screens screens("actions",
    {
        {"shot-set", shotSet},
    });

} // namespace
