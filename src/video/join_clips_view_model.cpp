#include "video/join_clips_view_model.h"

#include "billing/free_text.h"
#include "store/clip_lookups.h"

#include <algorithm>
#include <numeric>

JoinClipsViewModel::JoinClipsViewModel(const Shell &shell, const BillingState &billing, ClipEdits &edits, const QList<QUuid> &ids)
    : JoinSheet(shell, billing, MediaType::video, 2)
    , m_edits(edits)
{
    append(ids);
}

QString JoinClipsViewModel::message() const
{
    return freeText(m_billing,
        u"The clips play one after another as one new clip. They are joined on this computer: nothing is sent and "
        "no credits are used. The clips themselves are left as they are."_s);
}

void JoinClipsViewModel::describe(JoinRow &row, const Asset &clip) const
{
    row.name = clip.filename();
    const Asset *before = row.place > 1 ? continued(m_shell.store.tables(), clip) : nullptr;
    if (before && before->id == ids()[row.place - 2])
        row.continues = u"Continues clip %1"_s.arg(row.place - 1);
}

bool JoinClipsViewModel::isContinuing() const
{
    return std::ranges::any_of(rows(), [](const JoinRow &row) { return !row.continues.isEmpty(); });
}

double JoinClipsViewModel::total() const
{
    const QList<double> lengths = this->lengths();
    return std::accumulate(lengths.begin(), lengths.end(), 0.0);
}

void JoinClipsViewModel::join()
{
    if (isPossible())
        make(m_edits.joinClips(ids(), m_smooth));
}
