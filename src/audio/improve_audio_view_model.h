#pragma once

#include "assistant/assistant.h"
#include "ui/view_model.h"

class Payment;

// Has the language model write the texts of a sound anew, and takes that back. `ImproveAudio` shows it. The composer and the
// sheets with such texts have one each.
class ImproveAudioViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("It belongs to the texts of a sound.")
    Q_PROPERTY(QString workingTitle READ workingTitle NOTIFY changed)
    Q_PROPERTY(bool undoable READ isUndoable NOTIFY changed)
    Q_PROPERTY(QString price READ price NOTIFY changed)

public:
    // The texts as they are now, whom they are for, and what `audioRules` is to know. Settings may stand among the extras, too:
    // the answer counts only while all of them are the same.
    struct Sound {
        AudioPromptImprovement texts;
        FalModel model;
        QMap<QString, QString> options = {};
        std::optional<QUuid> projectID = {};
    };
    using Read = std::function<Sound()>;
    using Write = std::function<void(const AudioPromptImprovement &texts)>; // puts others in the place of all of them

    ImproveAudioViewModel(Payment &payment, Assistant &assistant, Read read, Write write);

    QString workingTitle() const { return m_assistant.workingTitle(); }
    bool isUndoable() const { return m_before.has_value(); }
    QString price() const { return m_price; } // "Costs 1 credit."; empty while nobody can pay

    Q_INVOKABLE void improve();
    Q_INVOKABLE void undo();
    void forget(); // what undo() would bring back

Q_SIGNALS:
    void changed();
    void improved(const QString &cost); // which may be empty

private:
    void accept(const Sound &asked, const Assistant::AudioRewrite &rewrite);

    Assistant &m_assistant;
    const Read m_read;
    const Write m_write;
    QString m_price;
    std::optional<AudioPromptImprovement> m_before;
};
