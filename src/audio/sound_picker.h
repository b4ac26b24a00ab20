#pragma once

#include "base/lifetime.h"
#include "gallery/item_list.h"
#include "model/audio_kind.h"
#include "ui/choice_chip.h"

struct Shell;

// A sound that can be added to a join.
struct SoundChoice {
    Q_GADGET
    QML_VALUE_TYPE(soundChoice)
    Q_PROPERTY(QVariant id READ variantID) // QML knows no UUID
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(bool playing MEMBER playing)
    Q_PROPERTY(int place MEMBER place)
    Q_PROPERTY(QString tip MEMBER tip)

public:
    QUuid id;
    QString name;
    QString detail;
    QUrl thumbnail;
    bool playing = false;
    int place = 0; // that it will have in the join; 0 while it isn't chosen
    QString tip;   // what the place means

    QVariant variantID() const { return id; }
};

// The library's sounds, from which further ones are chosen for a join: first those of the place where its first sound lies. What
// is chosen stays so while a search hides it.
class SoundPicker : public ItemList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that joins sounds.")
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> wheres READ wheres CONSTANT)
    Q_PROPERTY(QString where READ where WRITE setWhere NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> kinds READ kinds CONSTANT)
    Q_PROPERTY(QString kind READ kind WRITE setKind NOTIFY changed)
    Q_PROPERTY(QString emptyNote READ emptyNote NOTIFY changed) // says why there are no sounds; empty while there are

public:
    // Tells the length of a sound for which none is recorded, if it is known.
    using Measured = std::function<std::optional<double>(const QUuid &id)>;
    SoundPicker(const Shell &shell, const GalleryModel &items, const Measured &measured);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "sound"}}; } // SoundChoice

    void setJoined(const QList<QUuid> &ids); // the sounds of the join so far
    void open();
    // For a sheet that was opened with one sound: where that is the only one, it looks everywhere.
    void openForOne();

    const QString &search() const { return m_search; }
    void setSearch(const QString &search);
    static QList<ChipChoice> wheres();
    QString where() const;
    void setWhere(const QString &where);
    static QList<ChipChoice> kinds();
    QString kind() const { return m_kind ? rawText(*m_kind) : QString(); }
    void setKind(const QString &kind);
    QString emptyNote() const;

    const QList<QUuid> &picked() const { return m_picked; } // in the order in which they were chosen
    void setPicked(const QList<QUuid> &ids);
    Q_INVOKABLE void pick(const QUuid &id); // or takes the choice back
    void setPlaying(const QUuid &id);

Q_SIGNALS:
    void changed();

protected:
    std::vector<int> found() const override;

private:
    void ask();
    void follow(const Changes &changes);
    void readAll();
    QCoro::Task<> read();
    bool readSome();
    void readTexts(int index);
    std::optional<double> length(const Asset &sound) const;

    const Shell &m_shell;
    const Measured m_measured;
    QList<QUuid> m_joined;
    QList<QUuid> m_picked;
    QUuid m_playing;
    QString m_search;
    bool m_everywhere = false;
    std::optional<AudioKind> m_kind;

    // By the index of a sound among the library's rows. They are read in small steps, so that the window never waits.
    GalleryTexts m_texts; // a search in the names of these doesn't find places
    std::vector<std::optional<AudioKind>> m_kinds;
    std::vector<QUuid> m_unread;
    bool m_isOpened = false;
    bool m_isReading = false;
    bool m_isPrepared = false; // every text has been read once
    Lifetime m_whileAlive;
};
