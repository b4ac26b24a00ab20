#pragma once

#include "sequences/open_sequence.h"
#include "ui/choice.h"
#include "ui/value_list.h"

#include <QUrl>

// One clip of the open sequence, as its card shows it.
struct ClipCardRow {
    Q_GADGET
    QML_VALUE_TYPE(clipCardRow)
    Q_PROPERTY(QVariant id READ variantID) // QML knows no UUID
    Q_PROPERTY(int place MEMBER place)
    Q_PROPERTY(QString length MEMBER length)
    Q_PROPERTY(double width MEMBER width)
    Q_PROPERTY(bool trimmed MEMBER trimmed)
    Q_PROPERTY(bool missing MEMBER missing)
    Q_PROPERTY(QString description MEMBER description)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(bool selected MEMBER selected)

public:
    QUuid id;         // that of the entry: a clip may play several times
    int place = 1;    // in the sequence, from 1
    QString length;   // of what plays of it: "5.0 s"
    double width = 0; // of its picture
    bool trimmed = false;
    bool missing = false; // its file, without which the sequence doesn't play
    QString description; // the prompt that made it, or the name of its file
    QUrl thumbnail;
    bool selected = false;

    QVariant variantID() const { return id; }
    bool operator==(const ClipCardRow &) const = default;
};

// The clips of the open sequence in their order. Those of a storyboard follow its shots, and can't be moved here.
class ClipStripViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QAbstractItemModel *cards READ cards CONSTANT) // ClipCardRow
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(int selectedRow READ selectedRow NOTIFY changed) // or -1
    Q_PROPERTY(bool arrangeable READ isArrangeable NOTIFY changed)

public:
    ClipStripViewModel(const Shell &shell, OpenSequence &open);

    QAbstractItemModel *cards() { return &m_cards; }
    int count() const { return m_cards.rowCount(); }
    int selectedRow() const { return rowOf(m_open.selectedClip()); }
    bool isArrangeable() const { return m_open.row() && !m_open.row()->isStoryboard(); }

    Q_INVOKABLE void select(const QUuid &id) { m_open.selectClip(id); }
    Q_INVOKABLE void trim(const QUuid &id) { Q_EMIT m_open.trimmingAsked(id); }
    Q_INVOKABLE void move(const QUuid &id, const QUuid &target); // gives a clip the place of another one
    Q_INVOKABLE void addClips() { Q_EMIT m_open.pickingAsked(MediaType::video); }
    Q_INVOKABLE QList<Choice> menu(const QUuid &id);
    // Returns false for a key that the strip doesn't use. `held` says that the key repeats.
    Q_INVOKABLE bool press(int key, bool held);

Q_SIGNALS:
    void changed();

private:
    void read();
    void change(const QString &step, const std::function<void(QList<SequenceClip> &)> &change);
    void exchange(const QString &step, const QUuid &id, const QUuid &neighbour);
    void repeat(const QUuid &id);
    void remove(const QUuid &id);
    void openClip(const QUuid &id);
    void step(int offset);
    void stepTo(int row);
    int rowOf(const QUuid &id) const;

    const Shell &m_shell;
    OpenSequence &m_open;
    ValueList<ClipCardRow> m_cards;
    int m_lastRow = 0; // where the selected clip was last, since it may be gone
};
