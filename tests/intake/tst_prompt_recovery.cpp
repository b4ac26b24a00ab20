#include "intake/prompt_recovery.h"
#include "store/store_test.h"

#include <QImage>

namespace {

class PromptRecoveryTest : public StoreTest {
protected:
    // A picture as another generator has written it.
    QUuid add(const char *name, const char *prompt)
    {
        const QUuid id = addAsset(u"Inbox/imported/"_s + QString::fromLatin1(name));
        QImage picture(8, 8, QImage::Format_RGB32);
        picture.fill(Qt::darkCyan);
        picture.setText(
            u"parameters"_s, QString::fromUtf8(prompt) + u"\nSteps: 20, Sampler: Euler a, CFG scale: 7, Seed: 5, Size: 8x8"_s);
        EXPECT_TRUE(picture.save(path(asset(id).localFilePath), "PNG"));
        set(id, &Asset::importedAt, std::optional(Date::now()));
        return id;
    }
    template<class Value>
    void set(const QUuid &id, Value Asset::*member, const Value &value)
    {
        store.library()->edit([&](Edit &edit) { edit.set(&asset(id), member, value); });
    }
    PromptRecovery::Prompts found() { return waited(recovery.importedPromptsToRecover()); }

    PromptRecovery recovery{store};
};

} // namespace

TEST_F(PromptRecoveryTest, GivesImportedPicturesThePromptsInTheirFiles)
{
    const QUuid id = add("fox.png", "A fox"), trashed = add("hare.png", "A hare"), made = add("owl.png", "An owl");
    add("blank.png", " ");
    set(made, &Asset::importedAt, std::optional<Date>());
    set(addAsset(u"Inbox/imported/broken.png"_s), &Asset::importedAt, std::optional(Date::now()));
    PromptRecovery::Prompts prompts = found();
    EXPECT_EQ(QSet<QUuid>(prompts.keyBegin(), prompts.keyEnd()), QSet({id, trashed}));

    set(trashed, &Asset::deletedAt, std::optional(Date::now()));
    const quint64 before = store.revision();
    EXPECT_EQ(recovery.recoverPrompts({}), 0);
    EXPECT_EQ(store.revision(), before);
    EXPECT_EQ(recovery.recoverPrompts(prompts), 1);
    const Generation *generation = store.tables().generationIndex.first(id);
    EXPECT_EQ(generation->prompt, "A fox");
    EXPECT_EQ(generation->status, "imported");
    EXPECT_EQ(generation->createdAt, asset(id).createdAt);
    EXPECT_EQ(undoSteps(), QStringList());
    EXPECT_EQ(recovery.recoverPrompts(prompts), 0);
    EXPECT_TRUE(found().isEmpty());
}

TEST_F(PromptRecoveryTest, WaitsForOtherWork)
{
    add("fox.png", "A fox");
    const PromptRecovery::Prompts prompts = found();
    for (const LibraryStore::Work work : {LibraryStore::Work::Import, LibraryStore::Work::Export}) {
        const auto running = store.begin(work);
        EXPECT_TRUE(found().isEmpty());
        EXPECT_EQ(refusal([&] { recovery.recoverPrompts(prompts); }),
            "Wait for importing or exporting to finish, then try recovering prompts again.");
    }
    store.library()->setBackingUp(true);
    EXPECT_TRUE(found().isEmpty());
    EXPECT_NE(refusal([&] { recovery.recoverPrompts(prompts); }).find("backing up"), std::string::npos);
    store.library()->setBackingUp(false);
}
