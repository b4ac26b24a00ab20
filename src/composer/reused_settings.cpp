/*
 * Brings back the settings that made an item. reuse() looks up the item's request and hands it to
 * load(), or loads a bare prompt when there is no request. load() tries the places for sound first
 * and returns at the first that takes the request; after those it fills the prompt bar. The prompt
 * goes in before the provider and model are checked, so the user keeps the text even when the rest
 * can't be taken up.
 */
#include "composer/reused_settings.h"

#include "model/audio_kind.h"
#include "model/built_in_models.h"
#include "shell/app_bus.h"
#include "shell/sheets.h"
#include "store/library_store.h"
#include "store/lookups.h"

#include <algorithm>

void ReusedSettings::reuse(const QUuid &assetID, const QString &prompt)
{
    const Tables &tables = m_shell.store.tables();
    const Asset *asset = tables.assets.record(assetID);
    if (!asset)
        return;
    // The :: is needed, because from its own declaration on the name request means the local
    // variable.
    std::optional<GenerationRequest> request = ::request(*m_shell.store.library(), *asset);
    if (request && !prompt.isEmpty())
        request->prompt = prompt;
    // Sound from a model that is no audio kind may have been made for a clip. If its first
    // reference is a video that is still live, the sheet for adding sound opens on that clip;
    // otherwise the request takes the usual way below. value(0) gives a null id for an empty list.
    if (request && asset->type() == MediaType::audio && !audioKindOf(request->model)) {
        const Asset *source = tables.assets.record(request->referenceIDs.value(0)); // the clip that the sound was made for
        if (source && source->type() == MediaType::video && openSheet(ClipTool::addSound, *request, source->id))
            return;
    }
    // Comes after the attempt above, so a sheet opened there leaves the composer's project as it
    // was.
    m_state.setProjectID(asset->projectID);
    if (request)
        return load(*request, asset->filename());
    const Generation *generation = tables.generationIndex.first(assetID);
    // A prompt passed in wins over the stored one.
    loadPrompt(generation && prompt.isEmpty() ? generation->prompt : prompt);
    m_state.report(u"Prompt loaded. Choose a model to generate with it."_s);
}

// False when the item that it works on has gone.
bool ReusedSettings::openSheet(ClipTool::Kind kind, const GenerationRequest &request, const std::optional<QUuid> &itemID)
{
    if (!itemID || !isLive(m_shell.store.tables().assets.record(*itemID)))
        return false;
    m_shell.sheets.setClipTool(ClipTool{kind, {*itemID}, kind == ClipTool::soundTool ? request.model : QString()});
    // Read back from the sheets, so a tool that isn't set there counts as not opened and the
    // caller goes on.
    return m_shell.sheets.clipTool().has_value();
}

void ReusedSettings::loadPrompt(const QString &prompt)
{
    m_state.setMode(ComposerMode::generation);
    m_state.beginPrompt(prompt);
    m_state.focus();
}

void ReusedSettings::load(const GenerationRequest &made, const QString &source)
{
    if (audioKindOf(made.model)) {
        Q_EMIT m_shell.bus.audioSettingsAsked(made);
        return m_state.report(u"Settings loaded from %1. Change anything, then Generate."_s.arg(source));
    }
    // Without layUnder, openSheet() returns false at once and the request goes on to the next
    // test.
    if (openSheet(ClipTool::addSound, made, made.layUnder))
        return;
    const bool isTool = std::ranges::count(builtIn().soundTools, made.model, &FalModel::id);
    if (isTool && openSheet(ClipTool::soundTool, made, made.referenceIDs.value(0)))
        return;
    loadPrompt(made.prompt);
    if (made.provider == ProviderID::openAI)
        return m_state.report(u"Prompt loaded. This image was made with an OpenAI key, which Pelora no longer uses; "
                              "choose a model to generate with it."_s);
    const auto model =
        std::ranges::find(m_state.models().allModels(), made.model, [](const ComparisonModel &each) { return each.model.id; });
    // Ends with the prompt loaded and the other settings of the composer left as they were.
    if (model == m_state.models().allModels().end())
        return m_state.reportError(
            u"Prompt loaded. %1 is no longer in your model list; add it again from the model picker to reuse its "
            "settings."_s.arg(made.model));

    const auto isGone = [&](const QUuid &id) { return !isLive(m_shell.store.tables().assets.record(id)); };
    GenerationRequest request = made.recipe();
    request.provider = ProviderID::fal;
    // The number removed also decides about the marks and the final message. With three references
    // of which the second is gone, it is 1, and the marks are dropped although the first image is
    // the same.
    const qsizetype gone = request.referenceIDs.removeIf(isGone);
    if (request.referenceBindings)
        request.referenceBindings->removeIf([&](const ReferenceBinding &binding) { return isGone(binding.assetID); });
    // Marks belong to the first image, and which that is may have changed.
    const QList<MarkupBox> marks = gone == 0 ? request.markup.value_or(QList<MarkupBox>()) : QList<MarkupBox>();
    // The marks were copied above and go in through setMarkup() with the id of their image, after
    // the request that holds it. Confining to marks means nothing without marks, so it goes with
    // them.
    request.markup.reset();
    if (marks.isEmpty())
        request.confineToMarks.reset();

    m_state.setRequest(request);
    if (!request.referenceIDs.isEmpty())
        m_state.setMarkup(marks, request.referenceIDs.first());
    m_state.models().chooseOnly(ComparisonModel(*model));
    // A request without a seed clears the text, so a seed typed earlier doesn't carry over to
    // these settings.
    m_state.setSeedText(request.seed ? QString::number(*request.seed) : QString());
    m_state.report(gone == 0 ? u"Settings loaded from %1."_s.arg(source) : u"Settings loaded. "_s + ComposerState::leftOut(gone));
}
