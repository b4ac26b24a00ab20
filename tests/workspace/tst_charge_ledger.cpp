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
    ledger.add({});
    ledger.remove({QUuid::createUuid()});
    ledger.flush();
    EXPECT_FALSE(workspace.exists(".pelora/charges.json"));

    const QUuid project = QUuid::createUuid();
    const ExtraCharge one{.title = "One", .projectID = project, .usd = 0.25}, other{.title = "Other", .credits = 2};
    ledger.add({one});
    ledger.add({{.id = one.id, .title = "Again"}, other});
    EXPECT_EQ(onDisk(), QList({one, other}));
    EXPECT_EQ(ledger.projects(), (ProjectLinks::Projects{{one.id, project}, {other.id, std::nullopt}}));
    ledger.restoreProjects({{one.id, std::nullopt}});
    EXPECT_FALSE(onDisk().first().projectID);
    ledger.restoreProjects({{one.id, project}});
    ledger.remove({other.id});
    EXPECT_EQ(onDisk(), QList({one}));
}
