#pragma once

#include "model/collections.h"
#include "model/storyboard.h"
#include "storyboards/story_texts.h"

#include <QObject>

struct Changes;

// The storyboard that the window shows, or has shown before an item at full size. Its plan is read once for each change.
class OpenStoryboard : public QObject {
    Q_OBJECT

public:
    explicit OpenStoryboard(const Shell &shell);

    const QUuid &id() const { return m_id; }                         // null while no storyboard is shown
    const ClipSequence *row() const;                                 // null as well when it is gone or in the Trash
    const std::optional<Storyboard> &plan() const { return m_plan; } // with what was typed into it; none if it can't be read

    StoryTexts &texts() { return m_texts; }
    // Comes before whatever the user does beside typing. False when what was typed can't be saved; then nothing else is done.
    bool act();
    // One step of Undo. Returns false when something can't be saved, and the user is told.
    bool change(const QString &step, const std::function<void(Storyboard &)> &change);

Q_SIGNALS:
    void opened();  // another storyboard is shown, or none
    void acted();   // what was told of the user's last action is of no use any more
    void changed(); // its plan, or what was made for it; follows opened(), too. The progress of a job is no change.

private:
    void open();
    void follow(const Changes &changes);
    void read();

    const Shell &m_shell;
    QUuid m_id;
    std::optional<Storyboard> m_plan;
    StoryTexts m_texts{m_shell};
};
