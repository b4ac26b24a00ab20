#pragma once

#include "intake/local_media.h"
#include "sequences/open_sequence.h"
#include "ui/value_list.h"

#include <QtQml/qqmlregistration.h>

// One sound under the clips, as its row shows it. Shares are of the lane, which stands for the whole sequence.
struct SequenceBedRow {
    Q_GADGET
    QML_VALUE_TYPE(sequenceBedRow)
    Q_PROPERTY(QVariant id READ variantID) // QML knows no UUID
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(double startShare MEMBER startShare)
    Q_PROPERTY(double lengthShare MEMBER lengthShare)
    Q_PROPERTY(QString start MEMBER start)
    Q_PROPERTY(double volume MEMBER volume)
    Q_PROPERTY(bool selected MEMBER selected)

public:
    QUuid id;
    QString name;
    QString symbol;
    double startShare = 0;
    double lengthShare = 0;
    QString start; // "12.5 s"
    double volume = 1;
    bool selected = false;

    QVariant variantID() const { return id; }
    bool operator==(const SequenceBedRow &) const = default;
};

// The sounds that are laid under the clips of the open sequence. What is dragged is only shown where it is, and saved at the end.
class SequenceSoundsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT) // SequenceBedRow
    Q_PROPERTY(bool empty READ isEmpty NOTIFY changed)
    Q_PROPERTY(QList<double> cuts READ cuts NOTIFY changed) // where clips after the first begin, as shares of the lane

public:
    SequenceSoundsViewModel(const Shell &shell, LocalMedia &local, OpenSequence &open);

    QAbstractItemModel *rows() { return &m_rows; }
    bool isEmpty() const { return m_open.sounds().isEmpty(); }
    QList<double> cuts() const;

    // Lays the sounds one after another behind those that a sequence has, as soon as all their lengths are known.
    QCoro::Task<> addSounds(QUuid id, QList<QUuid> soundIDs);

    Q_INVOKABLE void select(const QUuid &id) { m_open.selectSound(id); }
    // The sound begins later by this share of the lane than it is saved.
    Q_INVOKABLE void drag(const QUuid &id, double share);
    Q_INVOKABLE void nudge(const QUuid &id, double seconds); // later than it stands now
    Q_INVOKABLE void setVolume(const QUuid &id, double volume);
    Q_INVOKABLE void drop();  // saves what was changed
    Q_INVOKABLE void letGo(); // changes nothing
    Q_INVOKABLE void remove(const QUuid &id);

Q_SIGNALS:
    void changed();

private:
    // What the user is just changing.
    struct Held {
        QUuid id;
        std::optional<double> at;
        std::optional<double> volume;
    };
    void read();
    void hold(const Held &held);
    void moveTo(const QUuid &id, double seconds);
    double latest() const { return m_open.total() - 0.1; } // when a sound can begin
    QCoro::Task<> measure(QUuid assetID);
    SequenceBedRow rowOf(const SequenceSound &bed) const;
    const SequenceSound *bed(const QUuid &id) const;

    const Shell &m_shell;
    LocalMedia &m_local;
    OpenSequence &m_open;
    ValueList<SequenceBedRow> m_rows;
    std::optional<Held> m_held;
    QHash<QUuid, double> m_measured; // the lengths of sounds for which the library has none
    Lifetime m_whileAlive;
};
