/*
 * Checks the state behind the export sheet: when it opens, when it is ready to start, and what it
 * shows after a failure, a cancellation or a success. A test presents items, answers the file
 * chooser with a folder, sets the choices and starts the export, which runs on in the event loop
 * until busy() is false.
 */
#include "reports/media_export.h"
#include "shell/services.h"
#include "store/store_test.h"

namespace {

class ExportSheet : public testing::Test {
protected:
    ExportSheet() { waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s))); }

    QUuid addItem(const QString &name, MediaType type = MediaType::image)
    {
        const Asset asset(std::nullopt, type, u"Inbox/generated/"_s + name, name, {});
        services.store.library()->workspace().write(asset.localFilePath, "x");
        return services.store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    void chooseFolder(const QString &path)
    {
        // The sheet has to ask first, as the answer goes to the question that is open.
        sheet.chooseFolder();
        services.files.answer({QUrl::fromLocalFile(path)});
    }
    // Returns why it failed, if it did.
    std::string exportNow()
    {
        sheet.startExport();
        EXPECT_TRUE(soon([&] { return !sheet.busy(); }));
        return sheet.error().toStdString();
    }
    static QStringList made(const ExportViewModel &sheet) { return Folder(sheet.property("result").toString()).names({}); }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    ExportViewModel sheet{services.shell};
    const Folder disk{folder.filePath(u"Disk"_s), true};
};

} // namespace

TEST_F(ExportSheet, BeginsAnewEachTime)
{
    const QUuid picture = addItem(u"a.png"_s);
    sheet.presentExport({});
    EXPECT_FALSE(sheet.isOpen());
    {
        // Holds the store's export work until the block ends, so the sheet must stay shut here and
        // may open right after.
        const auto running = services.store.begin(LibraryStore::Work::Export);
        sheet.presentExport({picture});
        EXPECT_FALSE(sheet.isOpen());
    }
    sheet.presentExport({picture});
    EXPECT_EQ(sheet.title(), u"Export 1 item"_s);
    EXPECT_EQ(sheet.destinationName(), u"Choose a destination"_s);
    EXPECT_FALSE(sheet.isReady());
    // Return can get here although the sheet isn't ready, so starting must check that itself.
    sheet.startExport(); // by Return in the field of the name
    EXPECT_FALSE(sheet.busy());

    chooseFolder(disk.path());
    EXPECT_EQ(sheet.destinationName(), u"Disk"_s);
    EXPECT_TRUE(sheet.isReady());
    sheet.setProperty("asPack", true);
    sheet.setProperty("packName", u"  "_s);
    EXPECT_FALSE(sheet.isReady());
    sheet.setProperty("includeProvenance", true);
    EXPECT_TRUE(sheet.privacy().startsWith(u"Includes prompts"_s));
    sheet.cancel();
    EXPECT_FALSE(sheet.isOpen());

    const QUuid clip = addItem(u"b.mp4"_s, MediaType::video);
    sheet.presentExport({picture, clip});
    EXPECT_EQ(sheet.title(), u"Export 2 items"_s);
    EXPECT_FALSE(sheet.property("convertible").toBool());
    // Both were switched on before the sheet was cancelled and must not carry over to the next
    // export.
    for (const char *choice : {"asPack", "includeProvenance"})
        EXPECT_FALSE(sheet.property(choice).toBool()) << choice;
}

TEST_F(ExportSheet, TellsHowItEnded)
{
    const QUuid picture = addItem(u"a.png"_s);
    sheet.presentExport({picture, addItem(u"b.png"_s)});
    chooseFolder(folder.filePath(u"missing"_s));
    EXPECT_NE(exportNow(), "");
    EXPECT_TRUE(sheet.isOpen() && sheet.isReady());

    chooseFolder(disk.path());
    sheet.startExport();
    // Nothing has let the event loop run since the start, so the count is still 0 and the second
    // start and the cancel both meet an export under way.
    EXPECT_TRUE(sheet.busy() && !sheet.isReady());
    EXPECT_EQ(sheet.progressText(), u"Exporting 0 of 2"_s);
    sheet.startExport(); // a double click
    sheet.cancel();
    EXPECT_TRUE(soon([&] { return !sheet.busy(); }));
    EXPECT_EQ(sheet.error(), u"Export cancelled. No export folder was created."_s);
    EXPECT_TRUE(sheet.isOpen() && disk.names({}).isEmpty());

    // What is switched on but out of sight doesn't count.
    sheet.setFormat(u"PNG"_s);
    sheet.setProperty("resize", true);
    // With Original, a longest edge would be refused, so resize has to be ignored while it is
    // hidden. The same goes for the name of the pack as long as asPack is off: the folder below is
    // a "Pelora Export" and not "Review".
    sheet.setFormat(u"Original"_s);
    sheet.setProperty("packName", u"Review"_s);
    EXPECT_EQ(exportNow(), "");
    EXPECT_TRUE(sheet.property("result").toString().contains(u"/Disk/Pelora Export "_s));
    EXPECT_EQ(made(sheet).size(), 2);
    EXPECT_EQ(sheet.progress(), 1);
}
