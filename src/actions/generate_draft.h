#pragma once

#include "actions/generate_choices.h"

// What is chosen in the panel of one kind for one item. Every opening of that panel shows the same, and what comes when it has
// closed, a rewrite that was paid for, say, isn't lost.
class GenerateDraft : public QObject {
    Q_OBJECT

public:
    GenerateDraft(PanelDrafts &drafts, GenerateKind kind, const QUuid &itemID)
        : kind(kind)
        , itemID(itemID)
        , m_drafts(drafts)
        , m_choices(drafts.get(rawText(kind), itemID))
    {
        connect(&drafts, &PanelDrafts::changed, this, [this](const QString &panel, const QUuid &itemID) {
            if (panel == rawText(this->kind) && itemID == this->itemID)
                follow(GenerateChoices(m_drafts.get(panel, itemID)));
        });
    }

    const GenerateChoices &choices() const { return m_choices; }
    template<class Change>
    void change(Change change)
    {
        GenerateChoices choices = m_choices;
        change(choices);
        m_drafts.keep(rawText(kind), itemID, choices.draft());
    }

    const GenerateKind kind;
    const QUuid itemID;

Q_SIGNALS:
    void textChanged(); // or its rewrites
    void changed();     // anything else

private:
    void follow(const GenerateChoices &choices)
    {
        GenerateChoices before = std::exchange(m_choices, choices);
        if (before.text != choices.text || before.improvements != choices.improvements)
            Q_EMIT textChanged();
        before.text = choices.text;
        before.improvements = choices.improvements;
        if (before != choices)
            Q_EMIT changed();
    }

    PanelDrafts &m_drafts;
    GenerateChoices m_choices;
};
