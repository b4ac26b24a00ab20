#pragma once

#include "composer/composer.h"
#include "gallery/gallery.h"
#include "jobs/studio.h"
#include "store/store_test.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"

#include <QTest>

// The prompt bar with everything behind it: an empty workspace, and stand-ins for the provider and the gateway.
class ComposerTest : public testing::Test {
protected:
    ComposerTest() { waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s))); }

    // An item without a file.
    QUuid addItem(
        const QString &name = u"picture.png"_s, const std::function<void(Asset &)> &change = [](Asset &) {})
    {
        // The change is applied before the insertion, so the store gets the finished record.
        Asset asset(std::nullopt, MediaType::image, u"Inbox/imported/"_s + name, name, {});
        change(asset);
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    QUuid addProject(const QString &name) { return services.projects.createProject(name); }
    void attach(const QList<QUuid> &assetIDs)
    {
        // Replaces the references of the request; earlier ones aren't kept.
        state.edit([&](GenerationRequest &request) { request.referenceIDs = assetIDs; });
    }
    const ComparisonModel &model(const QString &id) const
    {
        // The result of the search is used unchecked, so the ID must belong to a model the
        // composer lists.
        return *std::ranges::find(state.models().allModels(), id, [](const ComparisonModel &each) { return each.model.id; });
    }
    // Adds a model to the catalog, as if the user had.
    void addModel(const FalModel &model) { services.catalog.add(model); }

    const WorkspaceFolder folder;
    QueueProvider provider;
    StandInGateway gateway;
    Studio studio{folder.filePath(QString()), provider.hosts(), gateway.address()};
    Services &services = studio.services;
    LibraryStore &store = studio.store;
    Gallery gallery{services.shell, studio.payment.billing(), studio.jobs};
    Assistant assistant{services.shell, studio.payment};
    Composer composer{services.shell, studio.payment, assistant, gallery, studio.jobs};
    ComposerState &state = composer.state();
};
