#pragma once

#include "audio/audio_draft.h"
#include "audio/audio_model_picker_view_model.h"
#include "audio/voice_picker_view_model.h"
#include "picker/setting_chip.h"

// What is chosen for a sound beside its words: the kind, the model, the voice, and the model's settings.
class AudioControlsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The sound composer has one.")
    Q_PROPERTY(QList<ChipChoice> kinds READ kinds CONSTANT)
    Q_PROPERTY(QString kind READ kind WRITE setKind NOTIFY changed)
    Q_PROPERTY(QString modelName READ modelName NOTIFY changed)
    Q_PROPERTY(QString modelTip READ modelTip NOTIFY changed)
    Q_PROPERTY(AudioModelPickerViewModel *models READ models CONSTANT)
    Q_PROPERTY(QString voice READ voice NOTIFY changed) // empty: the model has only one
    Q_PROPERTY(QString voiceTip READ voiceTip NOTIFY changed)
    Q_PROPERTY(VoicePickerViewModel *voices READ voices CONSTANT)
    Q_PROPERTY(QList<SettingChip> settings READ settings NOTIFY changed)
    Q_PROPERTY(bool clearable READ isClearable NOTIFY changed)

public:
    AudioControlsViewModel(Payment &payment, AudioDraft &draft);

    static QList<ChipChoice> kinds();
    QString kind() const { return rawText(m_draft.kind()); }
    void setKind(const QString &kind);
    const QString &modelName() const { return m_draft.model().name; }
    QString modelTip() const { return modelName() + u": "_s + m_draft.model().summary; }
    AudioModelPickerViewModel *models() { return &m_models; }
    QString voice() const { return m_voice.name.value_or(m_voice.id); }
    QString voiceTip() const;
    VoicePickerViewModel *voices() { return &m_voices; }
    const QList<SettingChip> &settings() const { return m_settings; }
    bool isClearable() const { return !m_draft.isUntouched(); }
    Q_INVOKABLE void clear() { m_draft.clear(); }

Q_SIGNALS:
    void changed();

private:
    void update();

    AudioDraft &m_draft;
    AudioModelPickerViewModel m_models;
    VoicePickerViewModel m_voices;
    AudioVoice m_voice;
    QList<SettingChip> m_settings;
};
