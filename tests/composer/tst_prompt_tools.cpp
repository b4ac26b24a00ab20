#include "assistant/rewrite_texts.h"
#include "composer/composer_test.h"
#include "model/built_in_models.h"
#include "support/full_disk.h"

namespace {

class PromptToolsTest : public ComposerTest {
protected:
    // What the language model is told for the prompt in the bar.
    QString rules()
    {
        composer.promptTools()->improve();
        Studio::runUntil([&] { return !composer.promptTools()->busy(); });
        return provider.jobs().last().input[u"system_prompt"].toString();
    }
    // The prompt bar holds the rewrite of "fox".
    void rewrite()
    {
        state.beginPrompt(u"fox"_s);
        state.takeRewrite({u"a red fox"_s, {.from = u"fox"_s, .usd = 0.01}, {}});
        EXPECT_TRUE(composer.promptTools()->isUndoable());
    }
    void addJob(const GenerationRequest &request)
    {
        GenerationJob job({}, request);
        job.status = u"completed"_s;
        job.createdAt = job.createdAt + ++m_jobs;
        store.requireLibrary().edit([&](Edit &edit) { edit.insert(job); });
    }
    QUuid addResult(const QString &prompt)
    {
        const QUuid id = addItem();
        const GenerationRequest request{.prompt = prompt};
        store.requireLibrary().edit(
            [&](Edit &edit) { edit.insert(Generation(id, GenerationJob({}, request), request, nullptr, 1, {})); });
        return id;
    }
    QStringList recent()
    {
        history.open();
        QStringList texts;
        for (const EarlierPrompt &prompt : history.recent())
            texts.append(prompt.text);
        return texts;
    }

    PromptHistoryViewModel &history = *composer.promptTools()->history();

private:
    int m_jobs = 0;
};

} // namespace

TEST_F(PromptToolsTest, TellTheLanguageModelWhatThePromptIsFor)
{
    waited(studio.payment.account().refresh());
    studio.payment.billing().setPicked(Billing::ownKey);
    state.setText(u"a fox by @Reference1"_s);
    EXPECT_EQ(rules(), rulesForNew(false) + referenceRules(state.text(), {}));
    const QUuid picture = addResult(u"a harbour"_s);
    attach({picture});
    EXPECT_EQ(rules(), rulesForNew(false) + referenceRules(state.text(), state.request().orderedReferences()));

    composer.workFromItem().compose(picture, RelationshipType::editedFrom);
    state.setText(u"make it dusk"_s);
    EXPECT_EQ(rules(), (PromptSource{PromptSource::edit, u"a harbour"_s}.rules()));
    state.edit([](GenerationRequest &request) { request.relationship = RelationshipType::imageToVideo; });
    EXPECT_EQ(rules(), (PromptSource{PromptSource::animate, u"a harbour"_s}.rules()));

    const FalModel reel{.id = u"Reel"_s, .name = u"Reel"_s, .output = MediaType::video, .hasPrompt = true};
    addModel(reel);
    state.models().chooseOnly({ProviderID::fal, reel.option()});
    attach({});
    EXPECT_EQ(rules(), rulesForNew(true));
}

TEST_F(PromptToolsTest, TellWhatWentWrongUntilTheyTryAgain)
{
    studio.payment.billing().setPicked(Billing::ownKey);
    state.setText(u"fox"_s);
    provider.refuse(QueueProvider::Step::Submit, u"No"_s);
    PromptToolsViewModel &tools = *composer.promptTools();
    tools.improve();
    Studio::runUntil([&] { return !tools.busy(); });
    EXPECT_TRUE(state.message() && state.isError());
    tools.improve();
    EXPECT_FALSE(state.message());
    Studio::runUntil([&] { return !tools.busy(); });
}

TEST_F(PromptToolsTest, TellOnceThatAPromptIsNotSaved)
{
    const FullDisk full;
    state.setText(u"fox"_s);
    history.save();
    Studio::runUntil([&] { return !history.busy(); });
    EXPECT_TRUE(state.message().value_or(QString()).startsWith(u"Your saved prompts couldn’t be saved."));
    EXPECT_FALSE(services.alerts.asking());
}

// Else the next item would tell of a rewrite that it never had.
TEST_F(PromptToolsTest, AnotherPromptLeavesTheRewritesBehind)
{
    const QUuid item = addResult(u"a red fox"_s);
    const std::function<void()> ways[] = {
        [&] { composer.reusedSettings().reuse(item); },
        [&] { composer.workFromItem().compose(item, RelationshipType::variationOf); },
        [&] {
            history.use({{}, {}, u"a red fox"_s});
        },
    };
    for (const auto &way : ways) {
        rewrite();
        way();
        EXPECT_EQ(state.text(), u"a red fox");
        EXPECT_TRUE(state.improvements().isEmpty());
        EXPECT_FALSE(composer.promptTools()->isUndoable());
    }

    attach({item});
    state.takeRewrite({u"@Reference1 at dawn"_s, {.from = u"a red fox"_s}, {}});
    state.renameReference(item, u"Tin"_s, {});
    EXPECT_EQ(state.text(), u"@Tin at dawn");
    EXPECT_EQ(state.improvements().size(), 1);
}

TEST_F(PromptToolsTest, OfferWhatWasSentLast)
{
    for (int i = 0; i < 14; ++i)
        addJob({.prompt = u"fox %1"_s.arg(i)});
    addJob({.prompt = u" fox 13\n"_s});
    addJob({.prompt = u" "_s});
    addJob({.prompt = u"seen from above"_s, .shot = u"above"_s});
    store.requireLibrary().edit([&](Edit &edit) {
        GenerationJob damaged({}, {});
        damaged.requestData = QByteArray("{");
        edit.insert(damaged);
    });
    store.prompts().save(u"fox 12"_s);
    const QStringList texts = recent();
    EXPECT_EQ(texts.size(), 12);
    EXPECT_EQ(texts.first(), u"fox 13");
    EXPECT_EQ(texts.last(), u"fox 1");

    addJob({.prompt = QString(60, u'a')});
    addJob({.prompt = QString(61, u'b')});
    EXPECT_EQ(recent().first().size(), 61);
    EXPECT_EQ(history.recent()[0].title, QString(58, u'b') + u'…');
    EXPECT_EQ(history.recent()[1].title, QString(60, u'a'));
}
