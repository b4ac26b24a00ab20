/*
 * Turns enum values into the words shown for them.
 */
#include "model/enums.h"

#include "base/text.h"

QString nounOf(MediaType type)
{
    return type == MediaType::video ? u"clip"_s : type == MediaType::audio ? u"sound"_s : u"image"_s;
}

QString label(AssetStatus status)
{
    // The stored text doubles as the label, so changing it in rawValues changes this too.
    return capitalized(rawText(status));
}

QString label(RelationshipType type)
{
    // Indexed by the enum's value; the assertion below checks the count, not the order.
    static constexpr auto labels = std::to_array<const char *>({"Generated from", "Variation of", "Edited from", "Image to video",
        "Upscaled from", "Reference for", "Frame of", "Copied from", "Joined from", "Trimmed from", "Sound from"});
    static_assert(labels.size() == rawValues<RelationshipType>.size());
    return QString::fromLatin1(labels[std::size_t(type)]);
}
