#pragma once

#include "audio/audio_controls_view_model.h"
#include "shell/part.h"
#include "video/sound_input.h"

// The line that a voice is to say in a clip, and the voice.
class VoiceControlsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that adds a sound to a clip.")
    Q_PROPERTY(QString about READ about NOTIFY changed)
    Q_PROPERTY(QString warning READ warning NOTIFY changed) // that the line is too long; else empty
    Q_PROPERTY(QString words READ words WRITE setWords NOTIFY textsChanged)
    Q_PROPERTY(QList<SoundInput> inputs READ inputs NOTIFY inputsChanged)
    Q_PROPERTY(QVariantMap texts READ texts NOTIFY textsChanged) // by the field of their input

public:
    explicit VoiceControlsViewModel(Payment &payment);

    void setLength(double seconds); // of the clip; 0 while it isn't known
    const FalModel &model() const { return m_draft.model(); }
    void setModel(const QString &id);
    GenerationRequest request() const { return m_draft.request(); }
    bool isReady() const;

    QString about() const { return model().summary; }
    QString warning() const;
    const QString &words() const { return m_draft.liveText(); }
    void setWords(const QString &words) { m_draft.updateLiveDraft(words); }
    QList<SoundInput> inputs() const;
    QVariantMap texts() const;
    Q_INVOKABLE void setText(const QString &field, const QString &text) { m_draft.updateLiveValue(field, text); }

Q_SIGNALS:
    void changed();
    void inputsChanged();
    void textsChanged();

private:
    Payment &m_payment;
    AudioDraft m_draft;
    double m_length = 0;
    PART(AudioControlsViewModel, settings, m_payment, m_draft)
};
