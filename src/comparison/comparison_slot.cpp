#include "comparison/comparison_slot.h"

#include <algorithm>
#include <cmath>

QList<ComparisonSlot> ComparisonSlot::make(const QList<ComparedJob> &jobs, const QList<QUuid> &ids)
{
    QList<ComparisonSlot> cells;
    QSet<QUuid> placed;
    for (const ComparedJob &job : jobs) {
        const int places = std::max(job.expected, int(job.outputs.size()));
        for (int index = 0; index < places; ++index) {
            const QUuid output = job.outputs.value(index);
            if (output.isNull() ? job.completed : !ids.contains(output))
                continue;
            cells.append({job.id, index, output});
            placed.insert(output);
        }
    }
    for (const QUuid &id : ids) {
        if (!placed.contains(id))
            cells.append({.assetID = id});
        placed.insert(id);
    }
    return cells;
}

ComparisonGrid::ComparisonGrid(double width, int cards, double narrowest)
{
    constexpr double leastWidth = 220;
    columns = std::clamp(int((width - gap) / (leastWidth + gap)), 1, std::max(cards, 1));
    cardWidth = std::max(std::floor((width - gap) / columns - gap), 1.);
    previewHeight = std::round(std::clamp(narrowest > 0 ? cardWidth / narrowest : cardWidth, 140., 360.));
}
