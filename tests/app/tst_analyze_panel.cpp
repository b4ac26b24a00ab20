#include "app/own_key_test.h"

#include <QImage>

namespace {

const auto review =
    u"{\"verdict\": \"A <b>sly</b> fox\", \"issues\": [\"Five legs\"], \"edit_instruction\": \"Take one leg away.\", "
    "\"improved_prompt\": \"a fox on four legs\"}"_s;

// The language model answers what a test has told it to.
struct Remote {
    QString text = review;
    QueueProvider provider{[this](const QString &, const QJsonObject &) { return QList{ModelOutput::answer(text)}; }};
};

// The window with one picture selected.
class AnalyzePanelTest : public OwnKeyTest<WindowTest, Remote> {
protected:
    AnalyzePanelTest()
    {
        const Asset &asset = item(fox);
        QImage(8, 8, QImage::Format_RGB32).save(services.store.library()->workspace().absolute(asset.localFilePath));
        Generation made;
        made.id = QUuid::createUuid();
        made.assetID = fox;
        made.prompt = u"a fox"_s;
        services.store.requireLibrary().edit([&](Edit &edit) { edit.insert(made); });
        services.state.select({fox}, fox);
    }

    void openPanel()
    {
        hand().click("Analyze…");
        hand().item("Analyze & Fix");
    }
    void closePanel()
    {
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(vanishes("Analyze & Fix"));
    }
    QString prompt() { return session.root().composer()->state().text(); }
    const QList<ExtraCharge> &charges() const { return services.store.extraCharges().entries; }

    const QUuid fox = addItem();
};

} // namespace

TEST_F(AnalyzePanelTest, AReviewIsPaidOnceAndStays)
{
    provider.hold(true);
    openPanel();
    hand().item("Sends this image and its prompt to a language model.");
    hand().doubleClick("Analyze", [&] { hand().item("Looking…"); });
    closePanel();
    EXPECT_EQ(refusal([&] { waited(services.workspaces.openWorkspace(folder.filePath(u"Other"_s))); }),
        "Wait for exports, imports and generation jobs to finish before switching workspaces.");
    openPanel();
    hand().item("Looking…");
    hand().click("Analyze");
    provider.hold(false);
    hand().item("A <b>sly</b> fox");
    hand().item("Five legs");
    EXPECT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(provider.jobs().first().input[u"prompt"], u"The prompt was:\na fox"_s);
    ASSERT_EQ(charges().size(), 1);
    EXPECT_EQ(charges().first().title, u"Analyze & Fix"_s);
    EXPECT_EQ(charges().first().detail, u"a fox"_s);
    EXPECT_EQ(charges().first().assetID, fox);

    closePanel();
    ASSERT_TRUE(soon([&] { return !services.store.isBusy(); }));
    waited(services.workspaces.openWorkspace(folder.filePath(u"Other"_s)));
    waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
    services.state.select({fox}, fox);
    openPanel();
    hand().item("A <b>sly</b> fox");
    hand().item("Analyze Again");
}

TEST_F(AnalyzePanelTest, ItsFixesFillThePromptBarAndOrderNothing)
{
    services.store.analyses().keep(
        Critique{.verdict = u"Nearly"_s, .editInstruction = u"Take one leg away."_s, .improvedPrompt = u"four legs"_s}, fox);
    openPanel();
    hand().item("No problems found");
    hand().click("Edit with This");
    EXPECT_TRUE(vanishes("Analyze & Fix"));
    EXPECT_EQ(prompt(), u"Take one leg away."_s);
    const GenerationRequest &request = session.root().composer()->state().request();
    EXPECT_EQ(request.referenceIDs, QList{fox});
    EXPECT_EQ(request.referenceBindings->first().role, u"Edit source"_s);
    hand().type("!");
    EXPECT_EQ(prompt(), u"Take one leg away.!"_s);

    openPanel();
    hand().click("Use This Prompt");
    EXPECT_TRUE(vanishes("Analyze & Fix"));
    EXPECT_EQ(prompt(), u"four legs"_s);
    EXPECT_TRUE(provider.jobs().isEmpty());
}

TEST_F(AnalyzePanelTest, AFailureLeavesTheReviewThatWasThere)
{
    text = u"I can't say."_s;
    openPanel();
    hand().click("Analyze");
    const auto unreadable = u"The analysis came back in a form Pelora could not read. Try again."_s;
    hand().item(unreadable);
    EXPECT_EQ(charges().size(), 1);

    text = review;
    hand().click("Analyze");
    hand().item("Five legs");
    EXPECT_FALSE(hand().shows(unreadable));
    text = u"I can't say."_s;
    hand().click("Analyze Again");
    hand().item(unreadable);
    hand().item("Five legs");
    EXPECT_EQ(charges().size(), 3);
}
