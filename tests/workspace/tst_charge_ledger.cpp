/*
 * Checks a ledger of charges that is held as a list, searched by id and stored in a file of the
 * workspace. The tests load it first, change it, and then compare it with a fresh read of the file
 * or with a plain search through the list.
 */
#include "workspace/charge_ledger.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(ChargeLedger, KeepsEachChargeOnceAndFollowsItsProject)
{
    const QTemporaryDir folder;
    const Folder workspace(folder.path());
    workspace.makeFolder(".pelora");
    ChargeLedger ledger;
    ledger.load(ledger.reader()(workspace));
    const auto onDisk = [&] {
        ledger.flush();
        return ledger.reader()(workspace).entries;
    };
    // Adding nothing and removing an unknown id are no changes, so the flush has nothing to write
    // and creates no file.
    ledger.add({});
    ledger.remove({QUuid::createUuid()});
    ledger.flush();
    EXPECT_FALSE(workspace.exists(".pelora/charges.json"));

    const QUuid project = QUuid::createUuid();
    const ExtraCharge one{.title = "One", .projectID = project, .usd = 0.25}, other{.title = "Other", .credits = 2};
    ledger.add({one});
    // The first of these repeats an id that the ledger already holds, so it is dropped and the
    // title stays "One".
    ledger.add({{.id = one.id, .title = "Again"}, other});
    EXPECT_EQ(onDisk(), QList({one, other}));
    EXPECT_EQ(ledger.projects(), (ProjectLinks::Projects{{one.id, project}, {other.id, std::nullopt}}));
    ledger.restoreProjects({{one.id, std::nullopt}});
    EXPECT_FALSE(onDisk().first().projectID);
    ledger.restoreProjects({{one.id, project}});
    ledger.remove({other.id});
    EXPECT_EQ(onDisk(), QList({one}));
}

// The entries are found through an index, which must hold whatever comes and goes.
TEST(ChargeLedger, FindsWhatItHolds)
{
    const QTemporaryDir folder;
    const Folder workspace(folder.path());
    workspace.makeFolder(".pelora");
    ChargeLedger ledger;
    ledger.load(ledger.reader()(workspace));
    QList<ExtraCharge> charges(6);
    for (ExtraCharge &charge : charges)
        charge.id = QUuid::createUuid();
    // Shares its id with charges[1] and comes in the same call. Both are kept, so add() compares
    // ids with what was held before the call, not within the batch.
    const ExtraCharge twin{.id = charges[1].id, .title = "Twin"};
    ledger.add({charges[0], charges[1], charges[2], twin, charges[3]});
    const auto expectFound = [&](const QList<ExtraCharge> &held) {
        EXPECT_EQ(ledger.entries, held);
        for (const ExtraCharge &charge : charges) {
            // The plain search is the measure for the index. Addresses are compared, so of two
            // entries with one id the first must be found.
            const auto first = std::ranges::find(held, charge.id, &ExtraCharge::id);
            EXPECT_EQ(ledger.find(charge.id), first == held.end() ? nullptr : &ledger.entries[first - held.begin()]);
        }
    };
    expectFound({charges[0], charges[1], charges[2], twin, charges[3]});
    // The last id was never added. Removing charges[2] moves charges[3] from position 4 to 3, and
    // the index has to follow.
    ledger.remove({charges[2].id, charges[5].id});
    expectFound({charges[0], charges[1], twin, charges[3]});
    charges[3].usd = 3;
    // An id that is held is replaced in its place, while an unknown one, as in the next call, is
    // appended.
    ledger.put(charges[3]);
    ledger.put(charges[4]);
    expectFound({charges[0], charges[1], twin, charges[3], charges[4]});
    // This takes out both entries that share the id.
    ledger.remove({twin.id});
    expectFound({charges[0], charges[3], charges[4]});
    ledger.flush();
    ledger.load(ledger.reader()(workspace));
    expectFound({charges[0], charges[3], charges[4]});
    // Loading without a workspace must empty the index along with the list.
    ledger.load(ledger.reader()(std::nullopt));
    expectFound({});
}
