/*
 * Builds the text that identifies an editing sheet from its kind, model and assets.
 */
#include "model/clip_tool.h"

#include "base/text.h"

#include <QStringList>

QString ClipTool::id() const
{
    // Indexed by ClipTool::Kind, so both must keep one order.
    constexpr const char *kinds[] = {"join-", "trim-", "sound-", "under-", "tool-", "entry-"};
    QStringList ids;
    for (const QUuid &assetID : assetIDs)
        ids.append(uuidText(assetID));
    return QLatin1String(kinds[kind]) + (kind == soundTool ? modelID + u'-' : QString()) + ids.join(u',');
}
