#pragma once

#include "model/critique.h"
#include "workspace/side_file.h"

// In the file, ids and reviews take turns in one list.
template<>
struct JsonForm<QMap<QUuid, SavedAnalysis>> {
    static QJsonValue write(const QMap<QUuid, SavedAnalysis> &reviews);
    static QMap<QUuid, SavedAnalysis> read(const QJsonValue &value);
};

// The newest review of each picture, by the item's id. It stays when the item goes.
class AnalysisLedger : public SideFile<QMap<QUuid, SavedAnalysis>> {
public:
    AnalysisLedger();
    ~AnalysisLedger() override;

    void keep(const Critique &critique, const QUuid &assetID); // as made now
    void keep(const SavedAnalysis &analysis, const QUuid &assetID);
};
