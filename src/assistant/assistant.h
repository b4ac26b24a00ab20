#pragma once

#include "assistant/fal_assistant.h"

// What the language model does for people.
class Assistant {
public:
    Assistant(const Shell &shell, Payment &payment)
        : m_falAssistant(shell, payment)
    {
    }

    FalAssistant &falAssistant() { return m_falAssistant; }

private:
    FalAssistant m_falAssistant;
};
