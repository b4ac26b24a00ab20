#pragma once

#include "model/request.h"

#include <QHash>

// A text that the language model has written anew.
struct Rewrite {
    QString text;
    PromptImprovement improvement; // what it was before, and what the rewrite has cost
    QString cost;                  // for people; may be empty

    void requireNames() const; // throws PeloraError when an @name was left out

    // Takes off what the language model puts around its answer: blanks, and quotation marks that enclose all of it.
    static QString clean(const QString &answer);
    static QString withoutQuotes(const QString &text); // takes off such marks only
};

// What a text was before each of its rewrites. A rewrite that the user takes back no longer counts, whether that was the button
// beside it or Undo in the editor, and it counts again after Redo.
class Rewrites {
public:
    const QList<PromptImprovement> &list() const { return m_list; }
    void begin(const QList<PromptImprovement> &list); // with another text, which comes with these
    void add(const Rewrite &rewrite);
    void follow(const QString &text); // tell each text that takes the place of the last
    // What the last rewrite was made from, while the text is just as that has left it.
    std::optional<QString> before(const QString &text) const;

private:
    QList<PromptImprovement> m_list;
    QHash<QString, QList<PromptImprovement>> m_known; // of each text that was rewritten, or is a rewrite
    std::optional<Rewrite> m_newest;
};
