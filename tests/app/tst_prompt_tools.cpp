#include "app/window_test.h"
#include "support/memory_secrets.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"
#include "ui/double_clicks.h"

#include <QSemaphore>

namespace {

struct LanguageModel {
    QString answer = u"A red fox at dawn."_s;
    QSemaphore released;
    QueueProvider provider{[this](const QString &, const QJsonObject &) { return QList{ModelOutput::answer(answer)}; }};
};

class PromptTools : protected LanguageModel, public WindowTest {
protected:
    explicit PromptTools(bool withKey = true)
        : WindowTest([&] {
            Outside outside = standIns(provider.hosts(), {});
            if (!withKey)
                outside.keyring = [] { return std::make_unique<MemorySecrets>(); };
            return outside;
        }())
    {
        waited(session.root().payment()->billing().keysReady());
        session.window()->resize(1600, 900); // with room for all titles
        state().noteTime = std::chrono::hours(1);
        hand().key(Qt::Key_L, Qt::ControlModifier);
    }
    ~PromptTools() override { release(); }

    // Until they are released, the provider says nothing to new requests.
    void hold()
    {
        provider.onAnswer([this](QueueProvider::Step step, HttpAnswer &) {
            if (step == QueueProvider::Step::Submit)
                released.acquire();
        });
    }
    void release()
    {
        provider.onAnswer({});
        released.release(10);
    }

    ComposerState &state() { return session.root().composer()->state(); }
    std::string text() { return state().text().toStdString(); }
    void improve() const { hand().click(chip); }
    bool settles()
    {
        return soon([&] { return !session.root().composer()->promptTools()->busy(); });
    }
    const QList<ExtraCharge> &charges() const { return services.store.extraCharges().entries; }

    const QString chip = u"Improve prompt with AI"_s;
    const QString done = u"Prompt rewritten · ≈ $0.0005. Click Undo to go back."_s;
};

class PromptToolsWithoutKey : public PromptTools {
protected:
    PromptToolsWithoutKey()
        : PromptTools(false)
    {
    }
};

} // namespace

TEST_F(PromptTools, ImproveAPromptAndTakeThatBack)
{
    EXPECT_FALSE(hand().item(chip).isEnabled());
    hand().type(u"fox"_s);
    improve();
    hand().item(done);
    EXPECT_EQ(text(), "A red fox at dawn.");
    EXPECT_EQ(state().improvements(), (QList<PromptImprovement>{{u"fox"_s, std::nullopt, QueueProvider::answerPrice}}));
    EXPECT_EQ(charges().size(), 1);

    hand().click(u"Undo"_s);
    EXPECT_EQ(text(), "fox");
    EXPECT_TRUE(state().improvements().isEmpty());
    EXPECT_TRUE(vanishes(u"Undo"_s));

    hand().key(Qt::Key_Z, Qt::ControlModifier); // the keyboard has stayed in the prompt
    EXPECT_EQ(text(), "A red fox at dawn.");
    EXPECT_EQ(state().improvements().size(), 1);
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(text(), "fox");
    EXPECT_TRUE(state().improvements().isEmpty());

    // Later typing is never thrown away.
    hand().key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
    hand().item(u"Undo"_s);
    hand().type(u" Snow."_s);
    EXPECT_TRUE(vanishes(u"Undo"_s));
    EXPECT_EQ(state().improvements().size(), 1);

    hand().key(Qt::Key_A, Qt::ControlModifier);
    hand().type(u"A dog."_s);
    EXPECT_EQ(text(), "A dog.");
    EXPECT_TRUE(state().improvements().isEmpty()) << "another prompt";
}

TEST_F(PromptTools, KeepWhatIsTypedMeanwhile)
{
    hold();
    hand().type(u"fox"_s);
    improve();
    hand().item(u"Improving…"_s);
    hand().type(u" asleep"_s);
    EXPECT_FALSE(hand().item(chip).isEnabled());
    EXPECT_TRUE(services.store.isBusy());
    release();
    EXPECT_TRUE(settles());
    EXPECT_EQ(text(), "fox asleep");
    EXPECT_EQ(charges().size(), 1);
    EXPECT_TRUE(state().improvements().isEmpty());
    EXPECT_TRUE(hand().item(chip).isEnabled());
    EXPECT_FALSE(hand().shows(u"Undo"_s));
}

TEST_F(PromptTools, BuyOneAnswerHoweverOftenTheyArePressed)
{
    hold();
    hand().type(u"fox"_s);
    hand().doubleClick(chip, [&] { hand().item(u"Improving…"_s); });
    release();
    hand().item(done);
    EXPECT_EQ(provider.jobs().size(), 1);

    const DoubleClicks doubleClicks; // which the application has
    hand().item(chip).forceActiveFocus(Qt::TabFocusReason);
    for (const bool repeated : {false, true, true, true}) {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_Return, {}, u"\r"_s, repeated);
        QCoreApplication::sendEvent(session.window(), &press);
        EXPECT_TRUE(settles());
    }
    EXPECT_EQ(provider.jobs().size(), 2);
}

TEST_F(PromptTools, TellWhyAPromptStaysAsItWas)
{
    hand().type(u"@Tin on a table"_s);
    improve();
    hand().item(u"The rewrite left out @Tin, so your prompt was kept as it was. Try Improve again."_s);
    EXPECT_EQ(charges().size(), 1);
    answer = u" \n"_s;
    improve();
    hand().item(u"The assistant returned nothing."_s);
    EXPECT_EQ(charges().size(), 2);
    provider.refuse(QueueProvider::Step::Submit, u"<b>No</b>"_s);
    improve();
    EXPECT_TRUE(settles());
    EXPECT_TRUE(state().isError());
    EXPECT_EQ(charges().size(), 2);
    EXPECT_EQ(text(), "@Tin on a table");
    EXPECT_TRUE(state().improvements().isEmpty());
}

TEST_F(PromptToolsWithoutKey, SayWhatTheyNeed)
{
    hand().type(u"fox"_s);
    improve();
    hand().item(u"Add your fal.ai key under Settings → fal.ai Key."_s);
    EXPECT_TRUE(provider.jobs().isEmpty());
}

// By mouse, and after a restart by keyboard.
TEST(PromptHistory, KeepsPromptsAcrossARestart)
{
    const QueueProvider provider;
    const WorkspaceFolder folder;
    const auto start = [&] {
        auto session = std::make_unique<Session>(folder.filePath(u"settings"_s), standIns(provider.hosts(), {}));
        session->showWindow();
        return session;
    };
    const QString history = u"Prompt History"_s, saving = u"Save This Prompt"_s;
    auto session = start();
    waited(session->services().workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
    {
        const WindowDriver hand(*session->window());
        session->root().composer()->state().noteTime = std::chrono::hours(1);
        hand.click(history);
        hand.item(u"Prompts you save or use appear here."_s);
        hand.settles(); // only then it has the keyboard
        hand.key(Qt::Key_Escape);
        EXPECT_TRUE(hand.vanishes(saving));
        for (const char *prompt : {"a heron", "a fox", "an owl"}) {
            session->root().composer()->state().setText(QString::fromLatin1(prompt));
            hand.click(history);
            hand.click(saving);
            hand.item(u"Prompt saved. Find it under Prompt History in the composer."_s);
            EXPECT_TRUE(hand.vanishes(saving));
        }
        hand.click(history);
        hand.click(u"a fox"_s);
        EXPECT_TRUE(hand.vanishes(saving));
        hand.type(u" asleep"_s);
        EXPECT_EQ(session->root().composer()->state().text(), u"a fox asleep");
    }
    session.reset();

    session = start();
    const WindowDriver hand(*session->window());
    LibraryStore &store = session->services().store;
    hand.item(history).forceActiveFocus(Qt::TabFocusReason);
    hand.key(Qt::Key_Return);
    hand.item(saving);
    hand.settles();
    hand.key(Qt::Key_Tab); // to the owl
    hand.key(Qt::Key_Tab); // to its removal
    hand.key(Qt::Key_Return);
    EXPECT_TRUE(hand.vanishes(u"an owl"_s));
    EXPECT_EQ(store.prompts().entries.size(), 2);
    hand.key(Qt::Key_Return);
    EXPECT_TRUE(hand.vanishes(saving));
    EXPECT_EQ(session->root().composer()->state().text(), u"a fox");
    EXPECT_EQ(store.prompts().entries.size(), 2);
}

TEST_F(PromptTools, TakeNoAnswerForMoreThanAPrompt)
{
    answer = u"<b>A fox</b> <img src=\"http://127.0.0.1/fox.png\">"_s;
    hand().type(u"fox"_s);
    improve();
    hand().item(done);
    EXPECT_EQ(state().text(), answer);
    const std::string before = text();
    answer = QString(1'000'000, u'x');
    improve();
    hand().item(u"The rewrite is too long for a prompt, so yours was kept as it was. Try Improve again."_s);
    EXPECT_EQ(text(), before);
    EXPECT_EQ(charges().size(), 2);
}
