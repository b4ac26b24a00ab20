#pragma once

#include "app/window_test.h"

// Edits clips and sounds by hand, in the sheets that the item menu and the inspector open.
class ToolSheetTest : public WindowTest {
protected:
    using WindowTest::WindowTest;

    QUuid add(const QString &file) { return waited(services.import.importOne(file, {})); }
    QString path(const QString &name) const { return folder.filePath(name); }
    QString file(const QUuid &id) const { return services.store.workspacePath() + u'/' + item(id).localFilePath; }
    QByteArray bytes(const QUuid &id) const { return services.store.requireLibrary().workspace().read(item(id).localFilePath); }

    // What the window plays once the sheet is gone.
    const Asset &made() const
    {
        EXPECT_TRUE(soon([&] { return !services.sheets.clipTool(); }));
        return item(services.state.autoplayID().value());
    }
    // "trimmedFrom a.wav, …"
    std::string lineage(const Asset &asset) const
    {
        QStringList links;
        for (const AssetRelationship *link : services.store.tables().parentEdges.of(asset.id))
            links.append(link->relationshipType + u' ' + item(link->parentAssetID).filename());
        return links.join(u", ").toStdString();
    }
};
