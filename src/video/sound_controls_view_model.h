#pragma once

#include "audio/improve_audio_view_model.h"
#include "picker/setting_chip.h"
#include "shell/part.h"
#include "video/sound_input.h"

struct Shell;

// What is asked of a model that makes effects or music for a clip. The texts and settings stay when another model is chosen, or
// the other kind.
class SoundControlsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that adds a sound to a clip.")
    Q_PROPERTY(QString about READ about NOTIFY changed)
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY changed)
    Q_PROPERTY(QList<SettingChip> toggles READ toggles NOTIFY changed)
    Q_PROPERTY(QString warning READ warning NOTIFY changed) // that the clip's length doesn't suit the model; else empty
    Q_PROPERTY(QList<SoundInput> inputs READ inputs NOTIFY inputsChanged)
    Q_PROPERTY(QString description READ description WRITE setDescription NOTIFY textsChanged)
    Q_PROPERTY(bool improvable READ isImprovable NOTIFY textsChanged)
    Q_PROPERTY(QVariantMap texts READ texts NOTIFY textsChanged) // by the field of their input

public:
    SoundControlsViewModel(const Shell &shell, Payment &payment, Assistant &assistant, const QUuid &clipID);

    void setLength(double seconds); // of the clip; 0 while it isn't known
    void setMusic(bool music);
    const QList<FalModel> &models() const;
    const FalModel &model() const;
    void setModel(const QString &id);
    const QString &prompt() const { return m_texts.text; }
    QMap<QString, QString> options() const; // without the length

    QString about() const;
    QString placeholder() const;
    QList<SettingChip> toggles();
    QString warning() const;
    QList<SoundInput> inputs() const;
    QString description() const { return text(mainField()); }
    void setDescription(const QString &text) { setText(mainField(), text); }
    bool isImprovable() const { return !description().trimmed().isEmpty(); }
    QVariantMap texts() const;
    Q_INVOKABLE void setText(const QString &field, const QString &text);

Q_SIGNALS:
    void changed();
    void inputsChanged();
    void textsChanged();

private:
    void changeModel();
    bool isMusicOfKling() const;
    QString mainField() const;
    QString text(const QString &field) const;
    QString value(const FalModel::Setting &toggle) const;
    ImproveAudioViewModel::Sound sound() const;
    void take(const AudioPromptImprovement &texts);

    const Shell &m_shell;
    Payment &m_payment;
    Assistant &m_assistant;
    const QUuid m_clipID;
    double m_length = 0;
    bool m_music = false;
    QString m_effectsModel;
    QString m_musicModel;
    AudioPromptImprovement m_texts; // what is switched on or off stands among the extras
    PART(
        ImproveAudioViewModel, improving, m_payment, m_assistant, [this] { return sound(); },
        [this](const AudioPromptImprovement &texts) { take(texts); })
};
