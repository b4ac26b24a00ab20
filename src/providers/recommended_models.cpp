#include "providers/fal_catalog.h"

#include <algorithm>

namespace {

struct Row {
    const char *id;
    const char *name;
    const char *summary;
    const char *badge = "";
};

constexpr Row textToImage[] = {
    {"openai/gpt-image-2.5/sunburst/text-to-image", "GPT Image 2.5 Sunburst", "OpenAI · top rated, precise premium work",
        "Top rated"},
    {"openai/gpt-image-2.5/flare/text-to-image", "GPT Image 2.5 Flare", "OpenAI · fast default, near the top"},
    {"fal-ai/nano-banana-2", "Nano Banana 2", "Google · fast, strong all-rounder"},
    {"fal-ai/nano-banana-pro", "Nano Banana Pro", "Google · realism and typography"},
    {"xai/grok-imagine-image/v2.0/text-to-image", "Grok Imagine Image 2.0", "xAI · highly rated aesthetics"},
    {"bytedance/seedream/v5/pro/text-to-image", "Seedream 5.0 Pro", "ByteDance flagship"},
    {"blackforestlabs/flux-3/text-to-image", "FLUX 3", "Black Forest Labs · newest FLUX", "New"},
    {"ideogram/v4.5", "Ideogram 4.5", "Ideogram · lettering, posters and logos"},
    {"bytedance/seedream/v5/flash/text-to-image", "Seedream 5.0 Flash", "ByteDance · quick and low cost"},
    {"recraft/v4.1/flash/text-to-image", "Recraft 4.1 Flash", "Recraft · design and illustration, very low cost", "Low cost"},
    {"fal-ai/gpt-image-1.5", "GPT Image 1.5", "OpenAI · earlier generation, low cost"},
    {"fal-ai/gpt-image-1-mini", "GPT Image 1 Mini", "OpenAI · cheapest GPT Image model"},
    {"fal-ai/flux/schnell", "FLUX.1 Schnell", "Fastest, cheapest drafts", "Drafts"},
};
constexpr Row imageToImage[] = {
    {"openai/gpt-image-2.5/sunburst/edit", "GPT Image 2.5 Sunburst Edit", "OpenAI · top rated, tightly scoped edits",
        "Top rated"},
    {"openai/gpt-image-2.5/flare/edit", "GPT Image 2.5 Flare Edit", "OpenAI · fast, changes only what is asked"},
    {"fal-ai/nano-banana-2/edit", "Nano Banana 2 Edit", "Google · fast, several input images"},
    {"fal-ai/nano-banana-pro/edit", "Nano Banana Pro Edit", "Google · realism and typography"},
    {"xai/grok-imagine-image/v2.0/edit", "Grok Imagine Image 2.0 Edit", "xAI"},
    {"bytedance/seedream/v5/pro/edit", "Seedream 5.0 Pro Edit", "ByteDance · region-precise edits"},
    {"blackforestlabs/flux-3/edit-image", "FLUX 3 Edit", "Black Forest Labs · local edits"},
    {"bytedance/seedream/v5/flash/edit", "Seedream 5.0 Flash Edit", "ByteDance · quick and low cost"},
    {"fal-ai/gpt-image-1.5/edit", "GPT Image 1.5 Edit", "OpenAI · earlier generation, low cost"},
    {"fal-ai/gpt-image-1-mini/edit", "GPT Image 1 Mini Edit", "OpenAI · cheapest GPT Image edits"},
    {"fal-ai/seedvr/upscale/image", "Upscale (SeedVR2)", "Enlarges one image · no prompt needed", "Tool"},
    {"fal-ai/birefnet/v2", "Remove Background (BiRefNet)", "Cuts out the subject · no prompt needed", "Tool"},
};
constexpr Row textToVideo[] = {
    {"alibaba/wan-3.0/text-to-video", "Wan 3.0", "Alibaba · top rated text-to-video", "Top rated"},
    {"bytedance/seedance-2.5/text-to-video", "Seedance 2.5", "ByteDance · long single shots, near the top"},
    {"minimax/h3-max/text-to-video", "MiniMax H3 Max", "MiniMax · near the top, and the most used"},
    {"blackforestlabs/flux-3/text-to-video", "FLUX 3 Video", "Black Forest Labs"},
    {"google/gemini-omni-flash/v1.1/text-to-video", "Gemini Omni Flash 1.1", "Google · video with sound"},
    {"fal-ai/kling-video/v3/pro/text-to-video", "Kling 3.0 Pro", "Kling · widely used, cinematic motion"},
    {"fal-ai/veo3.1/fast", "Veo 3.1 Fast", "Google · widely used, lower cost"},
    {"fal-ai/veo3.1", "Veo 3.1", "Google · premium, with sound"},
    {"xai/grok-imagine-video/v1.5/text-to-video", "Grok Imagine Video 1.5", "xAI"},
    {"minimax/h3-max-turbo/text-to-video", "MiniMax H3 Max Turbo", "MiniMax · fast and low cost", "Low cost"},
    {"xai/grok-imagine-video/v1.5/lite/text-to-video", "Grok Imagine Video 1.5 Lite", "xAI · lowest cost drafts", "Drafts"},
};
constexpr Row imageToVideo[] = {
    {"minimax/h3-max/image-to-video", "MiniMax H3 Max", "MiniMax · top rated image-to-video", "Top rated"},
    {"google/gemini-omni-flash/v1.1/image-to-video", "Gemini Omni Flash 1.1", "Google · near the top, video with sound"},
    {"bytedance/seedance-2.5/image-to-video", "Seedance 2.5", "ByteDance · long single shots"},
    {"alibaba/wan-3.0/image-to-video", "Wan 3.0", "Alibaba · highly rated"},
    {"fal-ai/kling-video/v3/pro/image-to-video", "Kling 3.0 Pro", "Kling · most used on fal.ai"},
    {"fal-ai/veo3.1/fast/image-to-video", "Veo 3.1 Fast", "Google · widely used, lower cost"},
    {"bytedance/seedance-2.5/reference-to-video", "Seedance 2.5 References", "ByteDance · video from several reference images"},
    {"blackforestlabs/flux-3/image-to-video", "FLUX 3 Video", "Black Forest Labs"},
    {"xai/grok-imagine-video/v1.5/image-to-video", "Grok Imagine Video 1.5", "xAI"},
    {"minimax/h3-max-turbo/image-to-video", "MiniMax H3 Max Turbo", "MiniMax · fast and low cost", "Low cost"},
    {"xai/grok-imagine-video/v1.5/lite/image-to-video", "Grok Imagine Video 1.5 Lite", "xAI · lowest cost drafts", "Drafts"},
};

// The first of each list stands in the recommended one, too, under a name that says what it does.
constexpr Row upscaling[] = {
    {"fal-ai/seedvr/upscale/image", "SeedVR2", "Faithful · keeps the image as it is, only larger", "Tool"},
    {"fal-ai/topaz/upscale/image", "Topaz", "Photo-grade sharpening with face recovery", "Tool"},
    {"fal-ai/clarity-upscaler", "Clarity Upscaler", "Creative · invents fine detail, so small things may change", "Tool"},
};
constexpr Row cuttingOut[] = {
    {"fal-ai/birefnet/v2", "BiRefNet v2", "Automatic · keeps whatever stands out most", "Tool"},
    {"fal-ai/bria/background/remove", "Bria RMBG 2.0", "Automatic · a second opinion when the first misses", "Tool"},
    {"fal-ai/sam-3/image", "SAM 3", "Keeps what you describe, such as “the dog on the left”", "Tool"},
};
constexpr Row movingTheCamera[] = {
    {"fal-ai/qwen-image-edit-2511-multiple-angles", "Qwen Multiple Angles", "Moves the camera by exact angles", "Tool"},
};

template<std::size_t count>
QList<FalListing> listings(const QString &category, const Row (&rows)[count])
{
    QList<FalListing> list;
    for (const Row &row : rows)
        list.append({row.id, row.name, category, row.summary, row.badge});
    return list;
}

const FalListing &recommendedTool(const char *id)
{
    return *std::ranges::find_if(
        FalCatalog::recommended("image-to-image"), [id](const FalListing &listing) { return listing.id == id; });
}

} // namespace

const QList<FalCatalog::Category> &FalCatalog::categories()
{
    static const QList<Category> list{
        {"text-to-image", "Text to Image"},
        {"image-to-image", "Image to Image"},
        {"text-to-video", "Text to Video"},
        {"image-to-video", "Image to Video"},
    };
    return list;
}

const QList<FalListing> &FalCatalog::recommended(const QString &category)
{
    static const QHash<QString, QList<FalListing>> lists{
        {"text-to-image", listings("text-to-image", textToImage)},
        {"image-to-image", listings("image-to-image", imageToImage)},
        {"text-to-video", listings("text-to-video", textToVideo)},
        {"image-to-video", listings("image-to-video", imageToVideo)},
    };
    static const QList<FalListing> none;
    const auto found = lists.constFind(category);
    return found == lists.cend() ? none : *found;
}

const FalListing &FalCatalog::upscaler()
{
    return recommendedTool("fal-ai/seedvr/upscale/image");
}

const FalListing &FalCatalog::backgroundRemover()
{
    return recommendedTool("fal-ai/birefnet/v2");
}

const QList<FalListing> &FalCatalog::upscaleTools()
{
    static const QList<FalListing> list = listings("image-to-image", upscaling);
    return list;
}

const QList<FalListing> &FalCatalog::cutOutTools()
{
    static const QList<FalListing> list = listings("image-to-image", cuttingOut);
    return list;
}

const FalListing &FalCatalog::describedCutOut()
{
    return cutOutTools().last();
}

const FalListing &FalCatalog::cameraTool()
{
    static const FalListing tool = listings("image-to-image", movingTheCamera).first();
    return tool;
}

std::optional<FalListing> FalCatalog::tool(const QString &id)
{
    static const QList<FalListing> tools = upscaleTools() + cutOutTools() + QList{cameraTool()};
    const auto found = std::ranges::find(tools, id, &FalListing::id);
    return found == tools.end() ? std::nullopt : std::optional(*found);
}
