/*
 * Switches between the prompt bar and the sound composer, and carries words from one to the other.
 * What asks for audio ends in startAudio(), while a request for the prompt's focus ends the audio
 * mode. close() doesn't switch the mode itself but calls focus() on the prompt's state.
 */
#include "audio/audio_composer.h"

#include "shell/app_bus.h"
#include "shell/commands.h"
#include "store/library_store.h"

AudioComposer::AudioComposer(const Shell &shell, Payment &payment, Assistant &assistant, Jobs &jobs, Composer &composer)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_jobs(jobs)
    , m_composer(composer)
{
    connect(&shell.bus, &AppBus::audioAsked, this, [this](const QString &words) {
        // Without words, the draft stays as it was.
        if (!words.isEmpty())
            m_draft.setText(words);
        startAudio();
    });
    connect(&shell.bus, &AppBus::audioSettingsAsked, this, [this](const GenerationRequest &request) {
        m_draft.load(request);
        startAudio();
    });
    // Whatever asks for the prompt gets the prompt bar.
    connect(&composer.state(), &ComposerState::focusAsked, this, [this] { setComposingAudio(false); });
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_draft.reset();
        Q_EMIT begun();
    });
    const auto command = [this] {
        return Choice{.title = u"New Audio"_s, .action = [this] { startAudio(); }, .keys = u"Ctrl+Shift+A"_s};
    };
    shell.commands.add(FileMenu::newAudio, command);
    shell.commands.add(AboutWorkspaceMenu::newAudio, command);
}

void AudioComposer::setComposingAudio(bool composing)
{
    // If the mode is the same already, nothing is told to anybody. Otherwise the flag is new
    // before the order and the listeners hear of it.
    if (std::exchange(m_composingAudio, composing) == composing)
        return;
    m_order.setShown(composing);
    if (!composing)
        m_composer.state().synchronizeReferenceNames();
    Q_EMIT composingAudioChanged();
}

void AudioComposer::startAudio()
{
    setComposingAudio(true);
    // Sent even if the composer is shown already, so asking again still brings the keyboard back.
    Q_EMIT focusAsked();
}

void AudioComposer::close()
{
    // An empty draft must not wipe out the text in the prompt bar.
    if (!m_draft.liveText().isEmpty())
        m_composer.state().setText(m_draft.liveText());
    m_composer.state().focus();
}
