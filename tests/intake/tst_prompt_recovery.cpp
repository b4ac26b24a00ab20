#include "intake/prompt_recovery.h"
#include "store/store_test.h"

#include <QImage>

#include <filesystem>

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
    std::optional<PromptRecovery::Prompts> found()
    {
        QList<QUuid> all;
        for (const Asset *asset : store.tables().assets.rows())
            all.append(asset->id);
        return waited(recovery.importedPromptsToRecover(all));
    }
    int recover(const PromptRecovery::Prompts &prompts) { return waited(recovery.recoverPrompts(prompts)); }

    PromptRecovery recovery{store};
};

} // namespace

TEST_F(PromptRecoveryTest, GivesImportedPicturesThePromptsInTheirFiles)
{
    const QUuid id = add("fox.png", "A fox"), trashed = add("hare.png", "A hare"), made = add("owl.png", "An owl");
    add("blank.png", " ");
    set(made, &Asset::importedAt, std::optional<Date>());
    set(addAsset(u"Inbox/imported/broken.png"_s), &Asset::importedAt, std::optional(Date::now()));
    const PromptRecovery::Prompts prompts = found().value();
    EXPECT_EQ(QSet<QUuid>(prompts.keyBegin(), prompts.keyEnd()), QSet({id, trashed}));

    set(trashed, &Asset::deletedAt, std::optional(Date::now()));
    const quint64 before = store.revision();
    EXPECT_EQ(recover({}), 0);
    EXPECT_EQ(store.revision(), before);
    EXPECT_EQ(recover(prompts), 1);
    const Generation *generation = store.tables().generationIndex.first(id);
    EXPECT_EQ(generation->prompt, "A fox");
    EXPECT_EQ(generation->status, "imported");
    EXPECT_EQ(generation->createdAt, asset(id).createdAt);
    EXPECT_EQ(undoSteps(), QStringList());
    EXPECT_EQ(recover(prompts), 0);
    EXPECT_TRUE(found().value().isEmpty());
}

TEST_F(PromptRecoveryTest, WaitsForOtherWork)
{
    add("fox.png", "A fox");
    const PromptRecovery::Prompts prompts = found().value();
    for (const LibraryStore::Work work : {LibraryStore::Work::Import, LibraryStore::Work::Export}) {
        const auto running = store.begin(work);
        EXPECT_EQ(found(), std::nullopt);
        EXPECT_EQ(
            refusal([&] { recover(prompts); }), "Wait for importing or exporting to finish, then try recovering prompts again.");
    }
    store.library()->setBackingUp(true);
    EXPECT_EQ(found(), std::nullopt);
    EXPECT_NE(refusal([&] { recover(prompts); }).find("backing up"), std::string::npos);
    store.library()->setBackingUp(false);
}

TEST_F(PromptRecoveryTest, ReadsNoFileAgainThatIsStillTheSame)
{
    const QUuid id = add("fox.png", "A fox");
    ASSERT_EQ(found()->size(), 1);
    const std::filesystem::path file = path(asset(id).localFilePath).toStdString();
    const auto written = std::filesystem::last_write_time(file);
    QFile picture(file);
    ASSERT_TRUE(picture.open(QFile::ReadWrite));
    picture.write(QByteArray(picture.size(), ' '));
    picture.close();
    std::filesystem::last_write_time(file, written);
    EXPECT_EQ(found()->size(), 1);
    std::filesystem::last_write_time(file, written + std::chrono::seconds(1));
    EXPECT_EQ(found()->size(), 0);
}

TEST_F(PromptRecoveryTest, LeavesTheWindowAliveBetweenManyPrompts)
{
    PromptRecovery::Prompts prompts;
    store.library()->edit([&](Edit &edit) {
        for (int i = 0; i < 1000; ++i) {
            Asset picture(std::nullopt, MediaType::image, u"Inbox/imported/%1.png"_s.arg(i), {}, {});
            picture.importedAt = Date::now();
            prompts.insert(picture.id, {.prompt = u"A fox"_s});
            edit.insert(picture);
        }
    });
    std::size_t most = 0;
    QObject::connect(&store, &LibraryStore::changed, [&](const Changes &changes) { most = std::max(most, changes.rows.size()); });
    EXPECT_EQ(recover(prompts), 1000);
    EXPECT_EQ(store.tables().generations.rows().size(), 1000);
    EXPECT_LE(most, 250u);
}
