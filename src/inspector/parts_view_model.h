#pragma once

#include "inspector/inspected.h"
#include "inspector/linked_items.h"
#include "ui/view_model.h"

// One part of a sound, as `SoundPartRow` shows it. The first part of a run also tells of the run.
struct SoundPart {
    Q_GADGET
    QML_VALUE_TYPE(soundPart)
    Q_PROPERTY(QString run MEMBER run)
    Q_PROPERTY(LinkedItem source MEMBER source)
    Q_PROPERTY(QUuid asset MEMBER asset)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString length MEMBER length)
    Q_PROPERTY(bool inspected MEMBER inspected)
    Q_PROPERTY(bool playing MEMBER playing)

public:
    int id = 0;        // its place, so that the rows stay when the next sound is inspected
    QString run;       // "Split into Parts · Mar 5, 3:04 PM", above the first part that was made from the inspected sound
    LinkedItem source; // above the first part that was made from another sound
    QUuid asset;
    QString name;
    QString length; // "1:05", if it is known
    bool inspected = false;
    bool playing = false;
    bool operator==(const SoundPart &) const = default;
};

// The parts into which a sound was separated.
class PartsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(QAbstractItemModel *parts READ parts CONSTANT) // SoundPart
    Q_PROPERTY(bool there READ isThere NOTIFY changed)

public:
    PartsViewModel(const Shell &shell, Inspected &inspected);

    QAbstractItemModel *parts() { return &m_parts; }
    bool isThere() const { return !m_parts.values().isEmpty(); }

Q_SIGNALS:
    void changed();

private:
    void update();

    const Shell &m_shell;
    Inspected &m_inspected;
    ValueList<SoundPart> m_parts;
};
