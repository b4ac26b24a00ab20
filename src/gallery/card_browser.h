#pragma once

#include "gallery/saved_card.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "store/workspace_state.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QAbstractListModel>

// Cards in lines, each of which is as high as its highest card. A card is made when its line is looked at.
class CardLines : public QAbstractListModel {
    Q_OBJECT

public:
    using Make = std::function<std::optional<SavedCard>(const QUuid &id)>; // none for what is gone
    explicit CardLines(const Make &make)
        : m_make(make)
    {
    }

    const QList<QUuid> &ids() const { return m_ids; }
    int columns() const { return m_columns; }
    void begin(const QList<QUuid> &ids);               // others: a view starts at the top
    void change(const QList<QUuid> &ids, int columns); // the same, some of which came, went or changed

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : lines(m_ids.size(), m_columns); }
    QVariant data(const QModelIndex &index, int role) const override; // QList<SavedCard>
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "cards"}}; }

private:
    static int lines(qsizetype cards, int columns) { return int((cards + columns - 1) / columns); }

    const Make m_make;
    QList<QUuid> m_ids;
    int m_columns = 1;
};

// The page that lists what was made of items and is kept, such as contact sheets: those of a place that a search finds. They can
// be opened, renamed and deleted there. Each kind has a page of its own, which derives from this.
class CardBrowser : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each page has its own.")
    Q_PROPERTY(QAbstractItemModel *lines READ lines CONSTANT)
    Q_PROPERTY(int columns READ columns WRITE setColumns NOTIFY changed) // how many cards fit side by side
    Q_PROPERTY(QString emptyTitle READ emptyTitle NOTIFY changed)        // empty unless nothing is listed
    Q_PROPERTY(QString emptyMessage READ emptyMessage NOTIFY changed)
    Q_PROPERTY(QList<Choice> makers READ makers CONSTANT) // buttons that make a new one; the last matters most
    Q_PROPERTY(bool makersOffered READ areMakersOffered NOTIFY changed)
    Q_PROPERTY(QString things READ things CONSTANT)
    Q_PROPERTY(QString openTitle READ openTitle CONSTANT)
    Q_PROPERTY(QString openTip READ openTip CONSTANT)
    Q_PROPERTY(QString restoreTip READ restoreTip CONSTANT)
    Q_PROPERTY(QString renameTitle READ renameTitle CONSTANT)
    Q_PROPERTY(QString deleteTip READ deleteTip CONSTANT)

public:
    QAbstractItemModel *lines() { return &m_lines; }
    const QList<QUuid> &ids() const { return m_lines.ids(); }
    int columns() const { return m_lines.columns(); }
    void setColumns(int columns);
    QString emptyTitle() const;
    QString emptyMessage() const;
    virtual QList<Choice> makers() { return {}; }
    bool areMakersOffered() const;
    bool listsPlace(); // in the Trash only if that holds one

    Q_INVOKABLE void open(const SavedCard &card); // one in the Trash has to be restored first
    Q_INVOKABLE QList<Choice> menu(const SavedCard &card);
    Q_INVOKABLE void beginRename(const SavedCard &card);
    Q_INVOKABLE bool rename(const QString &name); // false when the name is refused
    Q_INVOKABLE void restore(const SavedCard &card);
    Q_INVOKABLE void askDeletion(const SavedCard &card); // to the Trash, and from there for good

    QString things() const;
    QString openTitle() const { return m_words.open; }
    QString openTip() const { return u"Open "_s + m_words.thing; }
    QString restoreTip() const { return u"Restore this %1 to open it"_s.arg(m_words.thing); }
    QString renameTitle() const;
    QString deleteTip() const { return u"Delete "_s + m_words.thing; }

Q_SIGNALS:
    void changed();
    void renaming(const QString &name); // one should get another name than this

protected:
    // What the page calls the things that it lists.
    struct Words {
        QString thing;     // "contact sheet"
        QString brief;     // "sheet"
        QString open;      // what the button says that opens one
        QString searched;  // by what else to search when nothing was found
        QString beginning; // how one comes to be, for a page that is still empty
        QString kept;      // what stays in the library when one is deleted
    };
    CardBrowser(const Shell &shell, WorkspaceMode::Kind mode, const Words &words);

    void refresh(); // what is listed may have changed, or look different

    virtual QList<QUuid> find(const Place &place, const QString &search) = 0;
    virtual std::optional<SavedCard> card(const QUuid &id) const = 0;
    virtual bool follow(const Changes &changes) = 0; // whether refresh() is needed
    virtual void forget() = 0;                       // the workspace is another one

    virtual void show(const QUuid &id) = 0;
    // These may throw PeloraError.
    virtual void setTitle(const QUuid &id, const QString &title) = 0;
    virtual void moveToTrash(const QUuid &id) = 0;
    virtual void takeFromTrash(const QUuid &id) = 0;
    virtual void deletePermanently(const QUuid &id) = 0;

    const Shell &m_shell;

private:
    bool isShown() const { return m_shell.state.mode().kind == m_mode; }
    void list();

    const WorkspaceMode::Kind m_mode;
    const Words m_words;
    CardLines m_lines{[this](const QUuid &id) { return card(id); }};
    QUuid m_renamed;
};
