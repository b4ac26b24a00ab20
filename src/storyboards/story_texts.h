#pragma once

#include "model/storyboard.h"
#include "shell/shell.h"

#include <QObject>
#include <QTimer>

#include <functional>
#include <memory>

class Library;

// One of the texts that are typed into a storyboard.
struct StoryText {
    QUuid filmID;
    QUuid shotID; // null for a text of the film itself
    enum Kind { script, style, picture, motion } kind;

    QString *in(Storyboard &plan) const; // null when the shot is gone
    bool operator==(const StoryText &) const = default;
};

// What is typed into storyboards, until it is saved: half a second after the last key, or as soon as somebody needs it. What
// can't be saved, during a backup or on a full disk, stays typed, also when its storyboard is left, and is saved as soon as it
// can be.
class StoryTexts : public QObject {
    Q_OBJECT

public:
    explicit StoryTexts(const Shell &shell);

    void type(const StoryText &text, const QString &value);
    void apply(const QUuid &filmID, Storyboard &plan) const; // puts in what isn't saved yet
    void leave(); // the keyboard has left the text; until then all that is typed there is one step of Undo
    bool save();  // all of it; false when something couldn't be saved
    // The text with the keyboard now mentions a saved reference, which is to be found first by its name. Returns whether that
    // could be saved.
    bool mention(const QUuid &referenceID);

    const QString &problem() const { return m_problem; } // why the last save failed; else empty

Q_SIGNALS:
    void typed();
    void problemChanged();

private:
    struct Typed {
        std::shared_ptr<Library> library;
        StoryText text;
        QString value;
        quint64 gesture;
    };
    quint64 gestureIn(const StoryText &text);
    void change(Library &library, const QUuid &filmID, const QString &step, quint64 gesture,
        const std::function<void(Storyboard &)> &change); // throws PeloraError
    void setProblem(const QString &problem);

    const Shell &m_shell;
    QList<Typed> m_typed;
    std::optional<StoryText> m_current; // the text that has the keyboard
    quint64 m_gesture = 0;
    QString m_problem;
    QTimer m_saving;
};
