/*
 * Checks how reviews of items are kept by id and stored in one JSON file of the workspace. The
 * function that reader() returns turns a folder into contents, load() takes these over, keep()
 * sets the entry of an item and flush() writes the file. One test compares the exact bytes, the
 * other feeds the reader files of the wrong shape.
 */
#include "workspace/analysis_ledger.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

const QUuid a("{0A000000-0000-4000-8000-000000000001}"), b("{0B000000-0000-4000-8000-000000000002}");
const auto file = u".pelora/analyses.json"_s;

} // namespace

TEST(AnalysisLedger, KeepsTheNewestReviewOfEachItem)
{
    const QTemporaryDir folder;
    const Folder workspace(folder.path());
    workspace.makeFolder(".pelora");
    AnalysisLedger ledger;
    ledger.load(ledger.reader()(workspace));
    ledger.keep(Critique{.verdict = u"Old"_s}, a);
    // A bare critique gets its date from the ledger. The saved analyses below bring their own,
    // which makes the expected text predictable.
    EXPECT_GT(ledger.entries[a].date, Date{});
    ledger.keep(SavedAnalysis{{12.5}, {.verdict = u"Good"_s, .issues = {u"One hand"_s}}}, a);
    ledger.keep(SavedAnalysis{{3}, {.cost = 0.5, .costText = u"≈ $0.5000"_s, .credits = 2}}, b);
    ledger.flush();
    // Ids and reviews alternate in one flat array. The cost fields are left out where they are
    // unset, as for the first item, while empty texts and lists are written.
    const QByteArray text = R"(["0A000000-0000-4000-8000-000000000001",)"
                            R"({"critique":{"editInstruction":"","improvedPrompt":"","issues":["One hand"],"verdict":"Good"},)"
                            R"("date":12.5},"0B000000-0000-4000-8000-000000000002",{"critique":{"cost":0.5,)"
                            R"("costText":"≈ $0.5000","credits":2,"editInstruction":"","improvedPrompt":"","issues":[],)"
                            R"("verdict":""},"date":3}])";
    EXPECT_EQ(workspace.read(file), text);
    EXPECT_EQ(ledger.reader()(workspace).entries, ledger.entries);
}

TEST(AnalysisLedger, RefusesWhatIsNoListOfReviews)
{
    const QTemporaryDir folder;
    const Folder workspace(folder.path());
    workspace.makeFolder(".pelora");
    const QByteArray id = "\"" + uuidText(a).toLatin1() + "\"";
    const QByteArray review = R"({"critique":{"editInstruction":"","improvedPrompt":"","issues":[],"verdict":""},"date":3})";
    // The number is how many entries must be read, and -1 means that the file counts as unreadable
    // and gives none. An empty list is valid. An id without a review, a malformed id and a review
    // that lacks a key each spoil the whole file.
    const std::pair<QByteArray, int> files[] = {
        {"[" + id + "," + review + "]", 1},
        {"[]", 0},
        {"{}", -1},
        {"[" + id + "]", -1},
        {"[\"a\"," + review + "]", -1},
        {"[" + id + "," + QByteArray(review).replace("\"improvedPrompt\":\"\",", "") + "]", -1},
    };
    for (const auto &[text, count] : files) {
        workspace.write(file, text);
        const AnalysisLedger ledger;
        const auto contents = ledger.reader()(workspace);
        EXPECT_EQ(contents.state.unreadable, count < 0) << text.toStdString();
        EXPECT_EQ(contents.entries.size(), std::max(count, 0)) << text.toStdString();
    }
}
