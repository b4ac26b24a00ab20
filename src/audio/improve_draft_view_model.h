#pragma once

#include "audio/audio_draft.h"
#include "audio/improve_audio_view_model.h"

class ComposerState;

// Has AI improve the texts in the sound composer, and says what that does for the chosen model.
class ImproveDraftViewModel : public ImproveAudioViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The sound composer has one.")
    Q_PROPERTY(bool improvable READ isImprovable NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString spoken READ spoken NOTIFY changed)
    Q_PROPERTY(QString tip READ tip NOTIFY changed)

public:
    ImproveDraftViewModel(Payment &payment, Assistant &assistant, ComposerState &composer, AudioDraft &draft);

    bool isImprovable() const { return m_draft.hasText(); }
    QString title() const;
    QString spoken() const;
    QString tip() const;

private:
    QString effect() const;

    const AudioDraft &m_draft;
};
