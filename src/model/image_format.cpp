/*
 * Holds the fixed list of output sizes and searches it, by the exact text of a size or by nearness
 * of shape. closest() gets each format's shape from shapeOf(), which reads it out of the size
 * text. The pointers returned lead into the one static list, so callers don't own them.
 */
#include "model/image_format.h"

#include "base/text.h"

#include <algorithm>
#include <cmath>

const QList<ImageFormat> &ImageFormat::all()
{
    static const QList<ImageFormat> formats{
        {"1024x1024", "Square", "1:1", true},
        {"1536x1024", "Landscape", "3:2", true},
        {"1024x1536", "Portrait", "2:3", true},
        {"1408x1056", "Landscape", "4:3", false},
        {"1056x1408", "Portrait", "3:4", false},
        {"1536x864", "Widescreen", "16:9", false},
        {"864x1536", "Vertical", "9:16", false},
        {"1024x1280", "Social Portrait", "4:5", false},
    };
    return formats;
}

const ImageFormat *ImageFormat::find(const QString &size)
{
    const auto found = std::find_if(all().begin(), all().end(), [&](const ImageFormat &format) { return format.size == size; });
    return found == all().end() ? nullptr : &*found;
}

const ImageFormat *ImageFormat::closest(qint64 width, qint64 height, const QList<ModelOption> &models)
{
    // Logarithms make twice as wide and twice as tall equally far from square. The result of
    // shapeOf() is used unchecked, so each size in all() must hold two positive numbers around an
    // "x".
    const auto distance = [shape = std::log(double(width) / double(height))](
                              const ImageFormat &format) { return std::abs(std::log(*shapeOf(format.size)) - shape); };
    const ImageFormat *best = nullptr;
    for (const ImageFormat &format : all()) {
        // A model without a list of ratios takes any, and an empty list of models rules out
        // nothing.
        const bool taken = std::ranges::all_of(
            models, [&](const ModelOption &model) { return !model.ratios || model.ratios->contains(format.ratio); });
        const bool hasShape = width > 0 && height > 0;
        // Without a real width and height the first format taken wins. The strict comparison also
        // leaves a tie to the earlier one.
        if (taken && (!best || (hasShape && distance(format) < distance(*best))))
            best = &format;
    }
    return best;
}

std::optional<double> shapeOf(const QString &size, QChar between)
{
    QList<double> numbers;
    for (const QString &part : size.split(between, Qt::SkipEmptyParts)) {
        if (const std::optional<double> number = decimalNumber(part))
            numbers.append(*number);
    }
    // Parts that are no numbers were dropped above, so "auto" fails the count. Zero is refused
    // because it can't be divided by.
    if (numbers.size() != 2 || numbers[0] <= 0 || numbers[1] <= 0)
        return std::nullopt;
    return numbers[0] / numbers[1];
}
