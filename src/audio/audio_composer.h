#pragma once

#include "audio/audio_controls_view_model.h"
#include "audio/audio_order_view_model.h"
#include "audio/audio_words_view_model.h"
#include "audio/improve_draft_view_model.h"
#include "composer/composer.h"
#include "shell/part.h"

// Where new sounds are described and ordered. It takes the place of the prompt bar, which goes on living meanwhile: text that
// came along from the other one can be undone in either.
class AudioComposer : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(Composer *composer READ composer CONSTANT)
    Q_PROPERTY(bool composingAudio READ isComposingAudio NOTIFY composingAudioChanged)

public:
    AudioComposer(const Shell &shell, Payment &payment, Assistant &assistant, Jobs &jobs, Composer &composer);

    AudioDraft &draft() { return m_draft; }
    Composer *composer() { return &m_composer; } // whose status line and project are used here, too

    bool isComposingAudio() const { return m_composingAudio; }
    void startAudio();        // shows the sound composer, and gives it the keyboard
    Q_INVOKABLE void close(); // back to the prompt bar, where the words go along

Q_SIGNALS:
    void composingAudioChanged();
    void focusAsked(); // the words get the keyboard
    void begun();      // another workspace, where nothing can be undone of this one

private:
    void setComposingAudio(bool composing);

    const Shell &m_shell;
    Payment &m_payment;
    Assistant &m_assistant;
    Jobs &m_jobs;
    Composer &m_composer;
    AudioDraft m_draft;
    bool m_composingAudio = false;
    PART(AudioWordsViewModel, words, m_draft)
    PART(AudioControlsViewModel, controls, m_payment, m_draft)
    PART(ImproveDraftViewModel, improve, m_payment, m_assistant, m_composer.state(), m_draft)
    PART(AudioOrderViewModel, order, m_shell, m_payment, m_jobs, m_composer.state(), m_draft)
};
