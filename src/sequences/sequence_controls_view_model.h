#pragma once

#include "sequences/open_sequence.h"
#include "ui/choice.h"

// What stands between the preview of a sequence and its clips: the ways to add to it, and how its clips go together.
class SequenceControlsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool planned READ isPlanned NOTIFY changed) // a storyboard gets its clips from its shots
    Q_PROPERTY(bool trimmable READ isTrimmable NOTIFY changed)
    Q_PROPERTY(QString trimTip READ trimTip NOTIFY changed)
    Q_PROPERTY(QString transition READ transition NOTIFY changed)
    Q_PROPERTY(QString clipSound READ clipSound NOTIFY changed) // empty for a level that isn't among the choices

public:
    explicit SequenceControlsViewModel(OpenSequence &open);

    bool isPlanned() const { return m_open.row() && m_open.row()->isStoryboard(); }
    bool isTrimmable() const;
    QString trimTip() const;
    QString transition() const { return chosen(transitions()); }
    QString clipSound() const { return chosen(clipSounds()); }
    Q_INVOKABLE QList<Choice> transitions() const;
    Q_INVOKABLE QList<Choice> clipSounds() const;

    Q_INVOKABLE void addClips() { Q_EMIT m_open.pickingAsked(MediaType::video); }
    Q_INVOKABLE void addSounds() { Q_EMIT m_open.pickingAsked(MediaType::audio); }
    Q_INVOKABLE void trim() { Q_EMIT m_open.trimmingAsked(m_open.selectedClip()); } // the selected clip

Q_SIGNALS:
    void changed();

private:
    static QString chosen(const QList<Choice> &choices);
    template<class Value>
    Choice choice(
        const QString &title, const QString &step, Value SequenceDraft::*member, const Value &value, bool selected) const;

    OpenSequence &m_open;
};
