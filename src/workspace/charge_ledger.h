#pragma once

#include "model/extra_charge.h"
#include "workspace/side_file.h"

#include <QHash>
#include <QSet>

// What was paid and stands in no generation's record, in the order in which it came.
class ChargeLedger : public SideFile<QList<ExtraCharge>> {
public:
    ChargeLedger();
    ~ChargeLedger() override;

    const ExtraCharge *find(const QUuid &id) const;

    void add(const QList<ExtraCharge> &charges); // skips charges whose id the ledger holds already
    void remove(const QSet<QUuid> &ids);
    void removeProject(const QUuid &projectID); // its charges count under the Inbox
    void restoreProjects(
        const QHash<QUuid, std::optional<QUuid>> &projectIDs); // gives charges, by their ids, their projects back
};
