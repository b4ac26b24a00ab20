#pragma once

#include "audio/improve_audio_view_model.h"
#include "audio/sound_orders.h"
#include "media/timeline.h"
#include "shell/tool_sheet.h"

class Payment;
struct Asset;
struct OrderCost;

// A sheet in which a paid model is asked to work on a sound. What it makes arrives in the gallery later.
class PaidToolSheet : public ToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each kind of tool has its own.")
    Q_PROPERTY(QString describing READ describing WRITE setDescribing NOTIFY changed)
    Q_PROPERTY(ImproveAudioViewModel *improvement READ improvement CONSTANT) // of the description
    Q_PROPERTY(QString summary READ summary NOTIFY changed)                  // "42 s of sound · about 3 credits"
    Q_PROPERTY(QString refusal READ refusal NOTIFY changed)                  // why the model wouldn't take this; may be empty
    Q_PROPERTY(QString shortfall READ shortfall NOTIFY changed)              // that the credits won't do; else empty
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)

public:
    ~PaidToolSheet() override;

    const QString &describing() const { return m_describing; }
    void setDescribing(const QString &text);
    ImproveAudioViewModel *improvement() { return &m_improvement; }
    QString summary() const;
    virtual QString refusal() const;
    QString shortfall() const;
    virtual bool isReady() const;
    Q_INVOKABLE void order();

Q_SIGNALS:
    void changed();

protected:
    PaidToolSheet(const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const QUuid &soundID);

    virtual const FalModel &model() const = 0;
    virtual QMap<QString, QString> options() const { return {}; }
    // What the language model is told when it improves the description, and the other texts that it may write anew.
    virtual QMap<QString, QString> knownOptions() const { return options(); }
    virtual QMap<QString, QString> extras() const { return {}; }
    virtual void setExtras(const QMap<QString, QString> &) { }
    virtual qint64 billedSeconds() const = 0;  // for how much sound the model is paid
    virtual QString unknownLength() const = 0; // stands for the length until that is known
    virtual QString orderedText() const = 0;   // tells that the model is at work
    void askForPrices(const QList<FalModel> &models);
    QString titleOf(const FalModel &model) const; // its name and its price

    const Asset &sound() const;
    double length() const { return secondsOf(m_facts.length); } // 0 until it is known

    const QUuid m_id;
    const QString m_name; // of the sound's file

private:
    QCoro::Task<> measure();
    ImproveAudioViewModel::Sound written() const;
    GenerationRequest priced(const FalModel &model) const;
    OrderCost cost(const FalModel &model) const; // of this order
    std::optional<QString> price(const FalModel &model) const;

    Payment &m_payment;
    SoundOrders &m_orders;
    const QString m_file;
    MediaFacts m_facts;
    QString m_describing;
    ImproveAudioViewModel m_improvement;
    std::stop_source m_stop;
};
