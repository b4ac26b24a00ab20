#include "audio/improve_draft_view_model.h"

#include "composer/composer_state.h"
#include "model/built_in_models.h"

static ImproveAudioViewModel::Sound soundOf(const AudioDraft &draft, const ComposerState &composer)
{
    ImproveAudioViewModel::Sound sound{.texts = {.text = draft.liveText()},
        .model = draft.model(),
        .options = draft.options(),
        .projectID = composer.projectID()};
    for (const FalModel::TextInput &text : draft.model().textList())
        sound.texts.extras.insert(text.field, draft.value(text.field));
    return sound;
}

static void write(AudioDraft &draft, const AudioPromptImprovement &texts)
{
    draft.setText(texts.text);
    for (const auto &[field, text] : texts.extras.asKeyValueRange())
        draft.set(field, text);
}

ImproveDraftViewModel::ImproveDraftViewModel(Payment &payment, Assistant &assistant, ComposerState &composer, AudioDraft &draft)
    : ImproveAudioViewModel(
        payment, assistant, [&] { return soundOf(draft, composer); },
        [&](const AudioPromptImprovement &texts) { write(draft, texts); })
    , m_draft(draft)
{
    connect(&draft, &AudioDraft::changed, this, &ImproveAudioViewModel::changed);
    connect(&draft, &AudioDraft::modelChanged, this, &ImproveAudioViewModel::forget);
    connect(&draft, &AudioDraft::cleared, this, &ImproveAudioViewModel::forget);
    connect(this, &ImproveAudioViewModel::improved, &composer, [&](const QString &cost) {
        composer.report((draft.kind() == AudioKind::voice ? u"Text prepared for speaking"_s : u"Prompt rewritten"_s)
            + (cost.isEmpty() ? QString() : u" · "_s + cost) + u". Click Undo to go back."_s);
    });
    composer.reportErrorsOf(*this);
}

QString ImproveDraftViewModel::title() const
{
    return m_draft.kind() == AudioKind::voice ? u"Improve Delivery with AI"_s : u"Improve Prompt with AI"_s;
}

QString ImproveDraftViewModel::spoken() const
{
    return m_draft.kind() == AudioKind::voice ? u"Improve delivery with AI"_s : u"Improve prompt with AI"_s;
}

// What it does for the chosen model
QString ImproveDraftViewModel::effect() const
{
    const QString &model = m_draft.model().id;
    if (m_draft.kind() == AudioKind::voice) {
        const QString rule = u"Keeps your words and makes them easier to speak: pauses, numbers written out"_s;
        if (model == builtIn().elevenV4.id)
            return rule + u", and cues such as [warmly]."_s;
        return rule + (model == builtIn().geminiSpeech.id ? u". Also writes a Direction."_s : u"."_s);
    }
    const QString rule = u"Rewrites the description with detail the model can use"_s;
    if (model == builtIn().minimaxMusic.id)
        return rule + u", and writes or tidies the lyrics."_s;
    return rule + (model == builtIn().lyria.id ? u", and suggests what to leave out."_s : u"."_s);
}

QString ImproveDraftViewModel::tip() const
{
    if (!isImprovable())
        return u"Type something first, then click to have it improved"_s;
    return effect() + u' ' + price() + u" Can be undone."_s;
}
