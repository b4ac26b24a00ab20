/*
 * Keeps one review for each picture's id in a side file of the workspace. JsonForm turns the map
 * into a flat list and back, and both forms of keep end in the same insert and persist.
 */
#include "workspace/analysis_ledger.h"

QJsonValue JsonForm<QMap<QUuid, SavedAnalysis>>::write(const QMap<QUuid, SavedAnalysis> &reviews)
{
    QJsonArray list;
    // Two reviews become a list of four: id, review, id, review, in the order of the ids.
    for (auto each = reviews.begin(); each != reviews.end(); ++each) {
        list.append(toJson(each.key()));
        list.append(toJson(each.value()));
    }
    return list;
}

QMap<QUuid, SavedAnalysis> JsonForm<QMap<QUuid, SavedAnalysis>>::read(const QJsonValue &value)
{
    const auto list = fromJson<QList<QJsonValue>>(value);
    // An odd count would leave the last id without a review, and the loop would read past the end.
    json_detail::require(list.size() % 2 == 0);
    QMap<QUuid, SavedAnalysis> reviews;
    for (qsizetype i = 0; i < list.size(); i += 2)
        reviews.insert(fromJson<QUuid>(list[i]), fromJson<SavedAnalysis>(list[i + 1]));
    return reviews;
}

AnalysisLedger::AnalysisLedger()
    : SideFile({.file = u"analyses.json"_s,
        .id = u"reviews"_s,
        .title = u"Image reviews"_s,
        .subject = u"saved image reviews"_s,
        .noWorkspace = u"Choose a workspace before saving your saved image reviews."_s})
{
}

AnalysisLedger::~AnalysisLedger() = default;

void AnalysisLedger::keep(const Critique &critique, const QUuid &assetID)
{
    keep(SavedAnalysis{.critique = critique}, assetID);
}

void AnalysisLedger::keep(const SavedAnalysis &analysis, const QUuid &assetID)
{
    // Replaces an earlier review of the same item.
    entries.insert(assetID, analysis);
    persist();
}
