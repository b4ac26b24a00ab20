/*
 * Turns a shot into the request that its still or its clip is ordered by. A still takes its text
 * from the shot and the look of the film, its size from the shape of the film, and its pictures
 * from the references that this text mentions. A clip starts from a finished still and takes its
 * text from the motion. Both carry the id of the shot, and both go through forModel last, when all
 * else is filled in.
 */
#include "storyboards/shot_requests.h"

#include "actions/generate_choices.h"
#include "model/image_format.h"
#include "references/attach_reference.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "store/story_shots.h"

#include <QRegularExpression>

static QString stillPrompt(const Storyboard &plan, const StoryShot &shot)
{
    const QString style = plan.style.trimmed();
    return shot.picture.trimmed() + (style.isEmpty() ? QString() : u"\n\nLook: "_s + style);
}

Rows<SavedReference> stillReferences(
    const Tables &tables, const ClipSequence &film, const Storyboard &plan, const StoryShot &shot)
{
    // The look is searched together with the picture, so a reference that is named only in the
    // style of the film counts for each shot.
    return storyReferences(tables, stillPrompt(plan, shot), plan.referenceIDs, film.projectID);
}

// The size nearest to the shape of the film that the model makes.
static QString sizeOf(const Storyboard &plan, const FalModel &model)
{
    const auto shape = std::ranges::find(ImageFormat::all(), plan.shape, &ImageFormat::ratio);
    if (shape == ImageFormat::all().end())
        return GenerationRequest().size;
    // A size such as "1536x864" is split into 1536 and 864 to find the nearest one the model has.
    const QStringList sides = shape->size.split(u'x');
    const ImageFormat *format = ImageFormat::closest(sides[0].toInt(), sides[1].toInt(), {model.option()});
    return format ? format->size : GenerationRequest().size;
}

GenerationRequest stillRequest(const Shell &shell, const ClipSequence &film, const Storyboard &plan, const StoryShot &shot,
    const FalModel &model, bool creditsPay)
{
    GenerationRequest request{.prompt = stillPrompt(plan, shot), .size = sizeOf(plan, model), .storyShot = shot.id};
    for (const SavedReference *reference : stillReferences(shell.store.tables(), film, plan, shot))
        attachReference(shell, *reference, request);
    return request.forModel(model.id, &model, creditsPay);
}

// The clip has no references of its own, so the names in its text are plain words.
GenerationRequest clipRequest(
    const Asset &still, const Storyboard &plan, const StoryShot &shot, const FalModel &model, bool creditsPay)
{
    GenerationRequest request{.prompt = shot.motion.trimmed().replace(ReferenceMentions::pattern(), u"\\1"_s),
        .referenceBindings = {{{.label = u"Reference1"_s}}},
        .relationship = RelationshipType::imageToVideo,
        .storyShot = shot.id};
    startFrom(request, still, model.option());
    // This replaces the whole set of options, so another option has to be added after it.
    if (!plan.length.isEmpty())
        request.options = {{u"duration"_s, plan.length}};
    return request.forModel(model.id, &model, creditsPay);
}
