/*
 * Finds the recorded price of one picture by model, quality and size, and wraps it in a
 * GenerationCost that says what the estimate excludes. A combination without a price gives no
 * record, so it can't be mistaken for a free picture.
 */
#include "model/openai_image_pricing.h"

// In dollars for one picture.
static constexpr struct {
    const char *model;
    const char *quality;
    double square;
    double oblong;
} prices[] = {{"gpt-image-1.5", "low", 0.009, 0.013}, {"gpt-image-1.5", "medium", 0.034, 0.05},
    {"gpt-image-1.5", "high", 0.133, 0.2}, {"gpt-image-1", "low", 0.011, 0.016}, {"gpt-image-1", "medium", 0.042, 0.063},
    {"gpt-image-1", "high", 0.167, 0.25}, {"gpt-image-1-mini", "low", 0.005, 0.006}, {"gpt-image-1-mini", "medium", 0.011, 0.015},
    {"gpt-image-1-mini", "high", 0.036, 0.052}};

std::optional<GenerationCost> OpenAIImagePricing::outputEstimate(
    const QString &model, const QString &size, const QString &quality)
{
    // The rows hold no sizes, so the size is settled first: both oblong ones share a price, and
    // any other ends here.
    const bool square = size == u"1024x1024";
    if (!square && size != u"1024x1536" && size != u"1536x1024")
        return std::nullopt;
    for (const auto &price : prices) {
        // Both names must match exactly, letter case included. "gpt-image-1" in "high" at
        // "1536x1024" gives 0.25.
        if (model == QLatin1String(price.model) && quality == QLatin1String(price.quality)) {
            return GenerationCost{.perImageUSD = square ? price.square : price.oblong,
                .basis = u"outputOnly"_s,
                .note = u"Output-only estimate at recorded list prices. Input text and reference-image charges are excluded; "
                        "original usage is unavailable."_s,
                .pricingDate = u"2026-10-06"_s,
                .source = u"https://platform.openai.com/docs/guides/image-generation"_s};
        }
    }
    return std::nullopt;
}
