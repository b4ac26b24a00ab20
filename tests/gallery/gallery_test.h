#pragma once

#include "base/settings.h"
#include "gallery/gallery_model.h"
#include "providers/fal_catalog.h"
#include "store/store_test.h"

// A window's gallery on an empty workspace.
class GalleryTest : public StoreTest {
protected:
    // The id of the new item. It is one day older than the one before.
    QUuid add(
        const QString &name, const std::function<void(Asset &)> &change = [](Asset &) {})
    {
        Asset asset(std::nullopt, MediaType::image, u"Inbox/"_s + name, name, {});
        asset.createdAt = m_next = m_next + -86'400.;
        change(asset);
        return insert(asset)->id;
    }

    const Generation *addGeneration(const QUuid &assetID, const QString &model, const QString &prompt = {})
    {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = assetID;
        generation.provider = u"fal.ai"_s;
        generation.model = model;
        generation.prompt = prompt;
        generation.createdAt = asset(assetID).createdAt;
        return insert(generation);
    }

    // Names can be searched and ordered from here on.
    void prepare()
    {
        QThreadPool::globalInstance()->waitForDone();
        QCoreApplication::processEvents();
    }

    // The file names that are shown, without their extensions.
    std::string shown() const
    {
        QStringList names;
        for (int row = 0; row < gallery.count(); ++row)
            names.append(gallery.asset(row)->filename().section(u'.', 0, 0));
        return names.join(u' ').toStdString();
    }

    Settings settings{folder.filePath(u"settings"_s)};
    FalCatalog catalog{settings};
    WorkspaceState state{store, settings};
    GalleryModel gallery{store, state, catalog};

private:
    Date m_next = Date::now();
};
