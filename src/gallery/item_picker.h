#pragma once

#include "base/lifetime.h"
#include "gallery/item_list.h"
#include "preview/player.h"
#include "ui/choice_chip.h"

struct Shell;

// An item that can be picked, as its row shows it.
struct PickerRow {
    Q_GADGET
    QML_VALUE_TYPE(pickerRow)
    Q_PROPERTY(QVariant id READ variantID) // QML knows no UUID
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QString mediaType MEMBER mediaType)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(bool playing MEMBER playing)
    Q_PROPERTY(int place MEMBER place)
    Q_PROPERTY(QString tip MEMBER tip)

public:
    QUuid id;
    QString name;
    QString detail;
    QString mediaType;
    QUrl thumbnail;
    bool playing = false;
    int place = 0; // the number that picking gave it; 0 while it isn't picked
    QString tip;   // what the number means

    QVariant variantID() const { return id; }
};

// The library's items of one kind, newest first, of which some are picked in an order. What is picked stays so while a search
// hides it. Sounds can be heard before.
class ItemPicker : public ItemList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each sheet has its own.")
    Q_PROPERTY(QString things READ things NOTIFY changed) // "Clips"
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> wheres READ wheres NOTIFY changed)
    Q_PROPERTY(QString where READ where WRITE setWhere NOTIFY changed)
    Q_PROPERTY(QString emptyNote READ emptyNote NOTIFY changed) // says why nothing is listed; empty while something is

public:
    // Among what the user picks.
    struct Range {
        MediaType kind = MediaType::audio;
        std::optional<QUuid> projectID; // the place where the user looks first; none stands for the Inbox
        QList<QUuid> excluded;
        bool operator==(const Range &) const = default;
    };

    ItemPicker(const Shell &shell, const GalleryModel &items);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "item"}}; } // PickerRow

    QString things() const;
    const QString &search() const { return m_search; }
    void setSearch(const QString &search);
    QList<ChipChoice> wheres() const;
    QString where() const;
    void setWhere(const QString &where);
    QString emptyNote() const;

    const QList<QUuid> &picked() const { return m_picked; } // in the order in which they were picked
    void setPicked(const QList<QUuid> &ids);
    Q_INVOKABLE virtual void pick(const QUuid &id); // or takes the choice back

    const QUuid &playing() const { return m_playing; }
    Q_INVOKABLE void toggle(const QUuid &id); // plays a sound, or stops it
    void stop();

Q_SIGNALS:
    void changed();

protected:
    const Range &range() const { return m_range; }
    void setRange(const Range &range);
    bool isEverywhere() const { return m_everywhere; }
    void list();                                      // shows what there is, and reads it for searches
    void listSomewhere();                             // the same, and everywhere if the project has nothing to offer
    void forget();                                    // shows nothing until it lists again
    void ask();                                       // lists anew, from the top
    bool isRead() const { return m_read == &rows(); } // what a search asks of the items is known

    virtual QString reason() const = 0;                       // why nothing is listed
    virtual QStringList details(const Asset &item) const = 0; // all that a row tells but for its place and date
    virtual int firstPlace() const { return 1; }
    virtual QString tip(int) const { return {}; } // for a row with this number
    virtual void read(int index);                 // what a search asks of this one among the library's rows
    std::vector<int> found() const override;

    const Shell &m_shell;

private:
    QString detail(const Asset &item, bool withPlace) const;
    void follow(const Changes &changes);
    void readAll();
    QCoro::Task<> readUnread();
    bool readSome();

    Range m_range;
    QList<QUuid> m_picked;
    QString m_search;
    bool m_everywhere = false;
    Player m_player;
    QUuid m_playing;

    // By the index of an item among the library's rows. They are read in small steps, so that the window never waits.
    GalleryTexts m_texts;
    GalleryTexts m_placeTexts; // for searches everywhere
    std::vector<QUuid> m_unread;
    const GalleryRows *m_read = nullptr; // the rows whose texts these are, once each has been read
    bool m_isListing = false;
    bool m_isReading = false;
    Lifetime m_whileAlive;
};
