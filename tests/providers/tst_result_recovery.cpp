/*
 * Saves generated outputs through ResultRecovery into a temporary workspace and checks what can be
 * loaded again. The fixture's save() builds the files and their descriptions, and recovery.save()
 * stores the media beside a results.json manifest that load() reads back. read() and write() reach
 * into the same job folder directly, to inspect the stored bytes or to replace the manifest with a
 * bad one. The last test covers the failure text for support and needs no folder.
 */
#include "providers/result_recovery.h"
#include "support/waited.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class Recovery : public testing::Test {
protected:
    // Files and outputs run in parallel, one entry per content. A null QByteArray stands for an
    // output without a file, while an empty but non-null one still gets a file.
    QList<GeneratedOutput> save(const QList<QByteArray> &contents, const QString &ext = u"png"_s)
    {
        std::vector<std::optional<NewFile>> files;
        QList<GeneratedOutput> outputs;
        for (const QByteArray &bytes : contents) {
            files.push_back(bytes.isNull() ? std::nullopt : std::optional(recovery.newFile()));
            if (files.back())
                files.back()->write(bytes);
            outputs.append({.ext = ext, .seed = 7, .cost = GenerationCost{.perImageUSD = 0.25, .basis = u"x"_s}});
        }
        return recovery.save(std::move(files), outputs);
    }

    QByteArray read(const char *name) const { return workspace.read(place + QString::fromLatin1(name)); }
    void write(const char *name, const QByteArray &bytes) const { workspace.write(place + QString::fromLatin1(name), bytes); }

    // The order of these members matters, since they are initialized as declared: workspace needs
    // the folder's path, place needs the job, and recovery needs both workspace and job.
    const QTemporaryDir folder;
    const Folder workspace{folder.path()};
    const QUuid job = QUuid::createUuid();
    const QString place = u".pelora/recovery/%1/"_s.arg(job.toString(QUuid::WithoutBraces).toUpper());
    const ResultRecovery recovery{workspace, job};
};

} // namespace

TEST_F(Recovery, KeepsAResultUntilItIsRemoved)
{
    EXPECT_FALSE(recovery.exists());
    EXPECT_EQ(recovery.load(), std::nullopt);
    const QList<GeneratedOutput> saved = save({"one", "two"});
    EXPECT_TRUE(recovery.exists());
    EXPECT_EQ(recovery.load(), saved);
    EXPECT_EQ(read("0.media"), "one");
    EXPECT_EQ(read("1.media"), "two");
    EXPECT_EQ(read("results.json"),
        R"([{"cost":{"basis":"x","note":"","perImageUSD":0.25,"pricingDate":"","source":""},"ext":"png","file":"0.media","seed":7},)"
        R"({"cost":{"basis":"x","note":"","perImageUSD":0.25,"pricingDate":"","source":""},"ext":"png","file":"1.media","seed":7}])");
    recovery.remove();
    EXPECT_FALSE(workspace.exists(place));
    // Removing what is already gone must not fail.
    recovery.remove();
}

TEST_F(Recovery, AnEarlierResultStaysReadableBesideANewOne)
{
    save({"old"});
    const QByteArray old = read("results.json");
    const QList<GeneratedOutput> saved = save({"new", "newer"});
    EXPECT_EQ(recovery.load(), saved);
    EXPECT_EQ(read("results.json.previous"), old);
    EXPECT_EQ(read("0.media"), "old");
    // Five names: the old 0.media, two new media files, results.json and results.json.previous.
    // The new files must take other names, or the earlier manifest would point at the wrong
    // content.
    EXPECT_EQ(workspace.names(place).size(), 5);
}

TEST_F(Recovery, KnowsWhichOutputsAreNoLongerToBeHad)
{
    // The empty braces make a null QByteArray, so the second output has no file. It keeps its
    // place in the list, with an empty file name.
    const QList<GeneratedOutput> saved = save({"one", {}, "three"});
    EXPECT_EQ(saved[1].file, QString());
    EXPECT_EQ(recovery.load(), saved);
}

TEST_F(Recovery, KeepsAllOutputsOrNone)
{
    // A folder under the manifest's name makes writing the manifest fail. Only that folder may be
    // left afterwards, so the media files must not stay behind.
    workspace.makeFolder(place + u"results.json"_s);
    EXPECT_NE(failureOf([&] { save({"one", "two"}); }), QString());
    EXPECT_EQ(workspace.names(place).size(), 1);
}

TEST_F(Recovery, ASoundIsCalledWhatItIs)
{
    // Each sound is saved as "mp4" and must be renamed by its first bytes; content not recognized
    // as sound keeps "mp4". The arrays starting with a zero byte need their length of 12, or they
    // would end at once. Their literals are split because the f of "ftyp" would otherwise be read
    // as part of the hex escape.
    const std::pair<QByteArray, const char *> cases[] = {
        {"RIFF\1\2\3\4WAVEfmt ", "wav"},
        {"fLaC....", "flac"},
        {"ID3\4", "mp3"},
        {"\xFF\xFB\x90", "mp3"},
        {QByteArray("\0\0\0\x1C"
                    "ftypM4A ",
             12),
            "m4a"},
        {QByteArray("\0\0\0\x1C"
                    "ftypisom",
             12),
            "mp4"},
        {"\xFF\xD8\xFF", "mp4"},
        {"\xFF\xF1\x50", "mp4"},
        {"", "mp4"},
    };
    for (const auto &[bytes, ext] : cases) {
        save({bytes}, u"mp4"_s);
        // Each round saves into the same job folder, so load() has to return the newest result.
        EXPECT_EQ(recovery.load()->first().ext, QString::fromLatin1(ext));
    }
}

TEST_F(Recovery, AManifestCannotLeadElsewhere)
{
    // This file really exists three levels above the job folder, where "../../../private" leads,
    // so the refusal below cannot come from a missing file.
    workspace.write(u"private"_s, "text");
    save({"one"});
    const QString invalid = u"Invalid recovery manifest."_s;
    const auto failure = [&](const QByteArray &manifest) {
        write("results.json", manifest);
        return failureOf([&] { recovery.load(); });
    };
    EXPECT_EQ(failure(R"([{"file": "../../../private", "ext": "png"}])"), invalid);
    EXPECT_EQ(failure(R"([{"file": "..", "ext": "png"}])"), invalid);
    EXPECT_EQ(failure(R"([{"file": "", "ext": "png"}])"), invalid);
    EXPECT_EQ(failure(R"([{"file": "0.media", "ext": "png/../../x"}])"), invalid);
    // The name is acceptable but no such file exists, so some failure is required and its wording
    // is left open.
    EXPECT_NE(failure(R"([{"file": "9.media", "ext": "png"}])"), QString());
    EXPECT_NE(failure("damaged"), QString());
    EXPECT_EQ(failure("[]"), QString());
    // An empty manifest loads as an empty list, which differs from the nullopt given when nothing
    // was saved.
    EXPECT_EQ(recovery.load(), QList<GeneratedOutput>());
}

TEST(FailureDetails, SayWhatSupportNeeds)
{
    GenerationJob job;
    job.id = QUuid(u"{0f0e0d0c-0b0a-4908-8706-050403020100}"_s);
    job.status = u"failed"_s;
    job.detail = u"Interrupted"_s;
    EXPECT_TRUE(failureDetails(job, {}, false)
                    .startsWith(u"Interrupted\nModel: unknown\nRequest: not recorded\n"
                                "Job: 0F0E0D0C-0B0A-4908-8706-050403020100\nState: failed\nPelora "_s));
    // Once an error message is set, it takes the first line in place of the detail.
    job.errorMessage = u"Provider error 500: x"_s;
    job.providerRequestID = u"abc"_s;
    const QStringList lines = failureDetails(job, u"FLUX"_s, true).split(u'\n');
    // Stops the test here if the count is wrong, since the checks below index into the list.
    ASSERT_EQ(lines.size(), 6);
    EXPECT_EQ(lines[0], *job.errorMessage);
    EXPECT_EQ(lines[1] + lines[2], u"Model: FLUXRequest: abc"_s);
    EXPECT_EQ(lines[4], u"State: failed, result saved locally"_s);
}
