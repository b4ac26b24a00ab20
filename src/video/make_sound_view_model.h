#pragma once

#include "audio/sound_orders.h"
#include "billing/spending.h"
#include "ui/choice.h"
#include "video/sound_controls_view_model.h"
#include "video/voice_controls_view_model.h"

// Has a model make a sound for a clip: effects, music or a voice.
class MakeSoundViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that adds a sound to a clip.")
    Q_PROPERTY(QList<ChipChoice> kinds READ kinds CONSTANT)
    Q_PROPERTY(QString kind READ kind WRITE setKind NOTIFY changed)
    Q_PROPERTY(bool speaks READ speaks NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(QString model READ model NOTIFY changed)
    Q_PROPERTY(QString warning READ warning NOTIFY changed)  // that credits can't pay for it, or won't do; else empty
    Q_PROPERTY(bool hasOwn READ hasOwn NOTIFY changed)       // the clip has a sound already,
    Q_PROPERTY(bool keepOwn MEMBER m_keepOwn NOTIFY changed) // which stays underneath a voice

public:
    MakeSoundViewModel(const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const QUuid &clipID);

    void setClip(double seconds, bool hasSound);
    void askForPrices();

    static QList<ChipChoice> kinds();
    QString kind() const;
    void setKind(const QString &kind);
    bool speaks() const { return m_kind == Voice; }
    QString message() const;
    QString model() const { return titleOf(chosen()); }
    QString warning() const;
    Q_INVOKABLE QList<Choice> models();
    bool hasOwn() const { return m_hasOwn; }

    bool isReady() const; // it can be ordered
    OrderCost price() const { return price(chosen()); }
    QString cost() const;                 // the chosen model, and what it takes for this
    QString action() const;               // "Make Music"
    QString made() const;                 // "music"
    OrderTerms terms() const;             // what the user sees; only while it is ready
    QCoro::Task<> order(OrderTerms seen); // ends once its job is queued

Q_SIGNALS:
    void changed();
    void submitted(); // Return was pressed in a text

private:
    enum Kind { Effects, Music, Voice };
    const FalModel &chosen() const { return speaks() ? m_voice.model() : m_sound.model(); }
    QString titleOf(const FalModel &model) const;
    QList<GenerationRequest> requests(const FalModel &model) const; // none while the model couldn't be asked for anything
    OrderCost price(const FalModel &model) const;
    bool paysWithCredits() const;

    const Shell &m_shell;
    Payment &m_payment;
    Assistant &m_assistant;
    SoundOrders &m_orders;
    const QUuid m_clipID;
    Kind m_kind = Effects;
    double m_length = 0; // of the clip in seconds; 0 while it isn't known
    bool m_hasOwn = false;
    bool m_keepOwn = true;
    PART(SoundControlsViewModel, sound, m_shell, m_payment, m_assistant, m_clipID)
    PART(VoiceControlsViewModel, voice, m_payment)
};
