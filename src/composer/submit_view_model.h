#pragma once

#include "billing/billing_state.h"
#include "composer/command_interpreter.h"
#include "composer/intent_preview.h"
#include "composer/pelora_command_router.h"
#include "ui/view_model.h"

class ComposerCosts;

// The button that sends the prompt or command, and the way from there to a queued job or a changed library. One thing is under
// way at a time, and whatever asks for another meanwhile is ignored: nothing is bought twice.
class SubmitViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString cost READ cost NOTIFY changed)               // empty when nothing is known
    Q_PROPERTY(QString spokenTitle READ spokenTitle NOTIFY changed) // with the cost
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(bool waiting READ isWaiting NOTIFY changed)           // for references, or for the description of a model
    Q_PROPERTY(bool interpreting READ isInterpreting NOTIFY changed) // the text can't be edited meanwhile
    Q_PROPERTY(QString review READ review NOTIFY changed)            // what the next run will do, as the gateway has read it

public:
    SubmitViewModel(const Shell &shell, Payment &payment, FalAssistant &assistant, Jobs &jobs, GalleryCells &cells,
        ComposerState &composer, const IntentPreview &preview, const ComposerCosts &costs);

    QString title() const;
    QString cost() const;
    QString spokenTitle() const;
    QString tip() const;
    bool isWaiting() const { return m_composer.importingReferences() || m_composer.models().isWaiting(); }
    bool isInterpreting() const { return m_interpreting; }
    QString review() const;
    bool isRefused() const { return m_refused.has_value(); }                             // the status line tells why
    bool needsInterpretation() const { return needsInterpretation(m_preview.intent()); } // the gateway has to read the text

    Q_INVOKABLE void run();   // for Return in the prompt field
    Q_INVOKABLE void press(); // for a click, which gives the keyboard to an empty prompt field

Q_SIGNALS:
    void changed();
    void carriedOut(); // the prompt field is empty again, and needs the keyboard no longer

private:
    // What a refusal may be about: the request, which of its references are in the Trash, its models, its project and seed, who
    // pays, and whether they can.
    using Situation =
        std::tuple<GenerationRequest, QList<QUuid>, QSet<QString>, std::optional<QUuid>, QString, Billing, bool, bool>;

    bool needsInterpretation(const PeloraIntent &intent) const;
    void interpret();
    void follow(QCoro::Task<bool> work);
    void forgetReading();
    Situation situation() const;
    void keepRefusal();
    void forgetRefusal();

    const Shell &m_shell;
    Payment &m_payment;
    ComposerState &m_composer;
    const IntentPreview &m_preview;
    const ComposerCosts &m_costs;
    PeloraCommandRouter m_router;
    CommandInterpreter m_interpreter;
    std::optional<CommandInterpreter::Reading> m_reading;
    bool m_interpreting = false;
    std::optional<Situation> m_refused; // where it was
};
