#pragma once

#include "model/extra_charge.h"
#include "workspace/project_links.h"
#include "workspace/side_file.h"

#include <QSet>

// What was paid and stands in no generation's record, in the order in which it came.
class ChargeLedger : public SideFile<QList<ExtraCharge>>, public ProjectLinks {
public:
    ChargeLedger();
    ~ChargeLedger() override;

    const ExtraCharge *find(const QUuid &id) const;

    void add(QList<ExtraCharge> charges); // skips charges whose id the ledger holds already
    void put(const ExtraCharge &charge);  // in the place of the one with its id, if there is one
    void remove(const QSet<QUuid> &ids);

    Projects projects() const override;
    void restoreProjects(const Projects &projects) override;

private:
    void entriesLoaded() override;
    void append(const ExtraCharge &charge);
    void findPlaces(qsizetype from);

    QHash<QUuid, qsizetype> m_places; // of the entries, by their id
};
