#pragma once

#include "model/sequence.h"
#include "shell/shell.h"
#include "video/sequence_render.h"

#include <QObject>

#include <functional>

struct SequenceDraft;

// The sequence that the editor shows: its lists, read once for each change, what is selected in them, and how they play.
class OpenSequence : public QObject {
    Q_OBJECT

public:
    explicit OpenSequence(const Shell &shell);

    const QUuid &id() const { return m_id; }                        // null while no editor is shown
    const ClipSequence *row() const;                                // null as well when the sequence is gone or in the Trash
    const QList<SequenceClip> &clips() const { return m_clips; }    // without those whose clip is missing or in the Trash
    std::optional<SequenceClip> entry(const QUuid &id) const;       // of the clip list, also one that isn't among these
    const QList<SequenceSound> &sounds() const { return m_sounds; } // the same

    const QUuid &selectedClip() const { return m_selectedClip; } // the id of an entry, which may be gone
    void selectClip(const QUuid &entryID);                       // and goes to where it begins
    const QUuid &selectedSound() const { return m_selectedSound; }
    void selectSound(const QUuid &bedID);

    void change(const QString &step, const std::function<void(SequenceDraft &)> &change); // by the user; one step of Undo

    // The newest layout that could be made of it; none before the first, and after one has failed.
    const std::optional<SequenceRender> &render() const { return m_render; }
    // The files that stand in the way of one, as their items name them.
    const QSet<QString> &missingFiles() const { return m_missingFiles; }
    void setRender(const std::optional<SequenceRender> &render, const QSet<QString> &missingFiles = {});
    double total() const;       // how many seconds the lanes of the sounds stand for
    QList<double> cuts() const; // when clips after the first begin

Q_SIGNALS:
    void opened();  // another sequence is shown, or none
    void acted();   // the user is about to change it
    void changed(); // anything of it that the editor shows; follows opened(), too
    void selectionChanged();
    void renderChanged();
    void timeAsked(double seconds); // the preview should show this moment
    // These open the sheet in which clips or sounds are chosen from the library, and the one that trims this entry.
    void pickingAsked(MediaType type);
    void trimmingAsked(const QUuid &entryID);

private:
    void open();
    void read();

    const Shell &m_shell;
    QUuid m_id;
    QList<SequenceClip> m_clips;
    QList<SequenceSound> m_sounds;
    QUuid m_selectedClip;
    QUuid m_selectedSound;
    std::optional<SequenceRender> m_render;
    QSet<QString> m_missingFiles;
};
