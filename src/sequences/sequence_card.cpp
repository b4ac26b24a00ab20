#include "sequences/sequence_card.h"

#include "base/text.h"
#include "model/sequence.h"
#include "model/storyboard.h"
#include "store/clip_lookups.h"
#include "store/lookups.h"
#include "store/place_lookups.h"
#include "ui/isolated.h"

SavedCard sequenceCard(const Library &library, const ClipSequence &sequence)
{
    constexpr int mostPictures = 6;
    const Tables &tables = library.tables();
    const auto clips = sequenceClips(tables, sequence);
    SavedCard card{.id = sequence.id,
        .kind = u"SEQUENCE"_s,
        .symbol = u"film.stack"_s,
        .size = playedClock(sequenceLength(tables, sequence)),
        .title = sequence.title,
        .date = dateText(sequence.updatedAt, u"MMMdjm"_s),
        .trashed = isTrashed(&sequence),
        .inRow = true};
    if (sequence.isStoryboard()) {
        card.kind = u"STORYBOARD · %1 SHOTS"_s.arg(sequence.storyboard().value_or(Storyboard()).shots.size());
        card.symbol = u"rectangle.split.3x1"_s;
    }
    for (const auto &[entry, clip] : clips.first(std::min<qsizetype>(clips.size(), mostPictures)))
        card.pictures.append(thumbnailURL(library, *clip));
    QString held = isolated(placeName(tables, sequence.projectID)) + u" · "_s + counted(clips.size(), u"clip"_s);
    if (const qsizetype sounds = sequence.sounds().size(); sounds > 0)
        held += u" · "_s + counted(sounds, u"sound"_s);
    card.details = {held};
    return card;
}
