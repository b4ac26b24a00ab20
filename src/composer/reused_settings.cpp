#include "composer/reused_settings.h"

#include "model/built_in_models.h"
#include "store/library_store.h"
#include "store/lookups.h"

#include <algorithm>

bool ReusedSettings::canLoad(const GenerationRequest &request)
{
    const BuiltInModels &known = builtIn();
    const auto sounds = {&known.audio, &known.soundTools, &known.extendModels, &known.clipModels};
    return !request.layUnder && std::ranges::none_of(sounds, [&](const QList<FalModel> *models) {
        return std::ranges::any_of(*models, [&](const FalModel &model) { return model.id == request.model; });
    });
}

void ReusedSettings::reuse(const QUuid &assetID, const QString &prompt)
{
    const Tables &tables = m_shell.store.tables();
    const Asset *asset = tables.assets.record(assetID);
    if (!asset || asset->type() == MediaType::audio)
        return;
    std::optional<GenerationRequest> request = ::request(*m_shell.store.library(), *asset);
    if (request && !canLoad(*request))
        return;
    m_state.setProjectID(asset->projectID);
    if (request) {
        if (!prompt.isEmpty())
            request->prompt = prompt;
        return load(*request, asset->filename());
    }
    const Generation *generation = tables.generationIndex.first(assetID);
    loadPrompt(generation && prompt.isEmpty() ? generation->prompt : prompt);
    m_state.report(u"Prompt loaded. Choose a model to generate with it."_s);
}

void ReusedSettings::loadPrompt(const QString &prompt)
{
    m_state.setMode(ComposerMode::generation);
    m_state.beginPrompt(prompt);
    m_state.focus();
}

void ReusedSettings::load(const GenerationRequest &made, const QString &source)
{
    if (!canLoad(made))
        return;
    loadPrompt(made.prompt);
    if (made.provider == ProviderID::openAI)
        return m_state.report(u"Prompt loaded. This image was made with an OpenAI key, which Pelora no longer uses; "
                              "choose a model to generate with it."_s);
    const auto model =
        std::ranges::find(m_state.models().allModels(), made.model, [](const ComparisonModel &each) { return each.model.id; });
    if (model == m_state.models().allModels().end())
        return m_state.reportError(
            u"Prompt loaded. %1 is no longer in your model list; add it again from the model picker to reuse its "
            "settings."_s.arg(made.model));

    const auto isGone = [&](const QUuid &id) { return !isLive(m_shell.store.tables().assets.record(id)); };
    GenerationRequest request = made.recipe();
    request.provider = ProviderID::fal;
    const qsizetype gone = request.referenceIDs.removeIf(isGone);
    if (request.referenceBindings)
        request.referenceBindings->removeIf([&](const ReferenceBinding &binding) { return isGone(binding.assetID); });
    // Marks belong to the first image, and which that is may have changed.
    const QList<MarkupBox> marks = gone == 0 ? request.markup.value_or(QList<MarkupBox>()) : QList<MarkupBox>();
    request.markup.reset();
    if (marks.isEmpty())
        request.confineToMarks.reset();

    m_state.setRequest(request);
    if (!request.referenceIDs.isEmpty())
        m_state.setMarkup(marks, request.referenceIDs.first());
    m_state.models().chooseOnly(ComparisonModel(*model));
    m_state.setSeedText(request.seed ? QString::number(*request.seed) : QString());
    const QString message = gone == 0 ? u"Settings loaded from %1."_s.arg(source)
        : gone == 1                   ? u"Settings loaded. 1 reference is no longer available and was left out."_s
                                      : u"Settings loaded. %1 references are no longer available and were left out."_s.arg(gone);
    m_state.report(message);
}
