/*
 * Builds titles and menu choices from the list of image formats, in which a format is found by its
 * ratio alone.
 */
#include "storyboards/story_shapes.h"

#include "model/image_format.h"

#include <algorithm>

static QString titleOf(const ImageFormat &format)
{
    return format.name + u" · "_s + format.ratio;
}

QString shapeTitle(const QString &ratio)
{
    // A ratio that no format has serves as its own title.
    const auto format = std::ranges::find(ImageFormat::all(), ratio, &ImageFormat::ratio);
    return format == ImageFormat::all().end() ? ratio : titleOf(*format);
}

QList<Choice> shapeChoices(const QString &chosen, const std::function<void(const QString &ratio)> &choose)
{
    QList<Choice> choices;
    for (const ImageFormat &format : ImageFormat::all()) {
        choices.append({.title = titleOf(format),
            .action = [choose, ratio = format.ratio] { choose(ratio); },
            .selected = format.ratio == chosen});
    }
    return choices;
}
