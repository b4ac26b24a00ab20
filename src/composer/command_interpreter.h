#pragma once

#include "base/lifetime.h"
#include "composer/composer_state.h"
#include "composer/pelora_intent.h"

class FalAssistant;
class Payment;
struct CommandContext;
struct Shell;

// Has the gateway read commands that this computer doesn't understand, if the user's settings file says so. It costs credits.
class CommandInterpreter {
public:
    CommandInterpreter(const Shell &shell, Payment &payment, FalAssistant &assistant, const ComposerState &composer);

    bool isOn() const;

    // A command as the gateway has read it. It is carried out once the user has reviewed it.
    struct Reading {
        QString summary;
        PeloraIntent intent;
        QSet<QUuid> selection; // the items that it was given for
        double credits = 0;    // that it took
    };
    QCoro::Task<Reading> read(); // throws PeloraError

private:
    // What a reading belongs to. It is worthless once any of this has changed.
    struct Situation {
        QString text;
        ComposerMode mode;
        QSet<QUuid> selection;
        std::optional<QUuid> projectID;
        QList<QUuid> references;
        std::optional<QList<ReferenceBinding>> names;
        bool operator==(const Situation &) const = default;
    };
    Situation situation() const;
    CommandContext context() const;

    const Shell &m_shell;
    Payment &m_payment;
    FalAssistant &m_assistant;
    const ComposerState &m_composer;
    Lifetime m_whileAlive;
};
