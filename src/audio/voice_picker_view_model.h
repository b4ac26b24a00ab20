#pragma once

#include "model/audio_voice.h"
#include "ui/choice_chip.h"
#include "ui/value_list.h"

#include <QtQml/qqmlregistration.h>

// A voice to choose.
struct VoiceChoice {
    Q_GADGET
    QML_VALUE_TYPE(voiceChoice)
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString about MEMBER about)
    Q_PROPERTY(bool marked MEMBER marked)

public:
    QString id;
    QString name;
    QString about;
    bool marked = false;
    bool operator==(const VoiceChoice &) const = default;
};

// The panel in which the user chooses the voice of a speech model. `VoicePicker` shows it.
class VoicePickerViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Whoever has texts spoken has one.")
    Q_PROPERTY(QString modelName READ modelName NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> tabs READ tabs CONSTANT)
    Q_PROPERTY(QString tab READ tab WRITE setTab NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT) // VoiceChoice
    Q_PROPERTY(int firstChosen READ firstChosen NOTIFY changed)

public:
    // Offers the voices of the model, one of which may be chosen.
    void setChosen(const FalModel &model, const QString &voiceID);

    const QString &modelName() const { return m_modelName; }
    static QList<ChipChoice> tabs();
    QString tab() const;
    void setTab(const QString &tab);
    QAbstractItemModel *rows() { return &m_rows; }
    int firstChosen() const;

    Q_INVOKABLE void showChosen(); // the tab of the chosen voice, as the panel opens
    Q_INVOKABLE void choose(const QString &voiceID) { Q_EMIT chosen(voiceID); }

Q_SIGNALS:
    void changed();
    void chosen(const QString &voiceID);

private:
    void update();

    QString m_modelName;
    QList<AudioVoice> m_voices;
    QString m_voiceID;
    bool m_men = false; // or else everybody else
    ValueList<VoiceChoice> m_rows;
};
