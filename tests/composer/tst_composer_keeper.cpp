/*
 * Checks how the unfinished prompt is kept in a file inside each workspace and comes back when
 * that workspace is opened again. The tests switch between two folders, since leaving one writes
 * its prompt and entering one reads it. They also cover unreadable files, a request that can't be
 * encoded, and a chosen project that disappears through undo.
 */
#include "composer/composer_test.h"

namespace {

const QString file = u".pelora/composer.json"_s;

class ComposerKeeperTest : public ComposerTest {
protected:
    void open(const char *name) { waited(store.openWorkspace(folder.filePath(QString::fromLatin1(name)))); }
    Folder in(const char *name) const { return Folder(folder.filePath(QString::fromLatin1(name))); }
    QString text() const { return state.text(); }
    void write(const char *text) { state.setText(QString::fromUtf8(text)); }
};

} // namespace

TEST_F(ComposerKeeperTest, EachWorkspaceHasItsOwnPrompt)
{
    write("A fox");
    state.setMode(ComposerMode::command);
    // Not awaited yet, so that the next text arrives while the switch is under way. It must still
    // be saved with the workspace being left.
    QCoro::Task<> opening = store.openWorkspace(folder.filePath(u"Other"_s));
    write("A fox, written to the last moment");
    waited(std::move(opening));
    EXPECT_EQ(text(), QString());
    EXPECT_EQ(state.mode(), ComposerMode::generation);
    write("A hare");
    open("Pelora");
    EXPECT_EQ(text(), u"A fox, written to the last moment"_s);
    EXPECT_TRUE(in("Other").read(file).contains("A hare"));
    // An emptied prompt must be saved too, or the old text would come back.
    write("");
    open("Other");
    EXPECT_EQ(text(), u"A hare"_s);
    open("Pelora");
    EXPECT_EQ(text(), QString());
}

TEST_F(ComposerKeeperTest, WritesWhatHasChangedSoonAndNothingElse)
{
    const Folder workspace = in("Pelora");
    write("A fox");
    ASSERT_TRUE(soon([&] { return workspace.exists(file); }));
    // The inode stands for this very file: if it is the same at the end, the file wasn't replaced
    // in between.
    const quint64 written = workspace.info(file)->inode;
    write("A hare");
    // Back to what is on disk, so there is nothing to save.
    write("A fox");
    open("Other");
    open("Pelora");
    open("Other");
    EXPECT_EQ(workspace.info(file)->inode, written);
    EXPECT_FALSE(in("Other").exists(file));
}

TEST_F(ComposerKeeperTest, KeepsWhatItCannotRead)
{
    // Well-formed JSON, unlike the lone brace it is tested with, so it has to be refused for its
    // contents.
    const QByteArray badRequest =
        R"({"improvements":[],"request":"e30=","seedText":"","selectedModels":[],"text":"Years of work"})";
    int number = 0;
    for (const QByteArray &bad : {QByteArray("{"), badRequest}) {
        in("Pelora").write(file, bad);
        open("Other");
        open("Pelora");
        EXPECT_EQ(text(), QString());
        EXPECT_EQ(in("Pelora").read(file), bad) << "nothing new has to be written";
        write("A fox");
        open("Other");
        EXPECT_TRUE(in("Pelora").read(file).contains("A fox"));
        // Damaged files are set aside one by one, only when a new prompt needs the place. The
        // second round finds two, so the search below can't rely on their order.
        const QStringList kept = in("Pelora").names(u".pelora"_s).filter(u"composer.json.damaged "_s);
        ASSERT_EQ(kept.size(), ++number);
        EXPECT_TRUE(
            std::ranges::any_of(kept, [&](const QString &name) { return in("Pelora").read(u".pelora/"_s + name) == bad; }));
        open("Pelora");
        EXPECT_EQ(text(), u"A fox"_s);
        write("");
        // Leaves the workspace, so that the next round puts its bad file into one that isn't open.
        open("Other");
    }
}

TEST_F(ComposerKeeperTest, ARequestThatCannotBeWrittenCostsNoText)
{
    write("A fox");
    const QUuid picture = addItem();
    attach({picture});
    // JSON has no number for NaN, so the request can't be encoded while the text still can.
    state.setMarkup({{.x = std::nan("")}}, picture);
    open("Other");
    open("Pelora");
    EXPECT_EQ(text(), u"A fox"_s);
}

TEST_F(ComposerKeeperTest, AProjectThatIsGoneGetsNoResults)
{
    const QUuid project = addProject(u"Harbour film"_s);
    state.setProjectID(project);
    addProject(u"Fox film"_s);
    EXPECT_EQ(state.projectID(), project);
    // Takes back only the second project; the chosen one still exists and must stay chosen. The
    // next undo removes it.
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(state.projectID(), project);
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(state.projectID(), std::nullopt);
}
