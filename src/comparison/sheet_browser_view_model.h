#pragma once

#include "comparison/sheet_card.h"
#include "comparison/sheet_index.h"
#include "shell/shell.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QAbstractListModel>

// The cards of contact sheets in lines, each of which is as high as its highest card. A card is made when its line is looked at.
class SheetLines : public QAbstractListModel {
    Q_OBJECT

public:
    SheetLines(const LibraryStore &store, const FalCatalog &catalog);

    const QList<QUuid> &sheets() const { return m_sheets; }
    int columns() const { return m_columns; }
    void begin(const QList<QUuid> &sheets);               // others: a view starts at the top
    void change(const QList<QUuid> &sheets, int columns); // the same, some of which came, went or changed

    int rowCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : lines(m_sheets.size(), m_columns);
    }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "cards"}}; }

private:
    static int lines(qsizetype sheets, int columns) { return int((sheets + columns - 1) / columns); }

    const LibraryStore &m_store;
    const FalCatalog &m_catalog;
    QList<QUuid> m_sheets;
    int m_columns = 1;
};

// The saved contact sheets of a place, those that a search finds.
class SheetBrowserViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QAbstractItemModel *lines READ lines CONSTANT)
    Q_PROPERTY(int columns READ columns WRITE setColumns NOTIFY changed) // how many cards fit side by side
    Q_PROPERTY(QString emptyTitle READ emptyTitle NOTIFY changed)        // empty unless nothing is listed
    Q_PROPERTY(QString emptyMessage READ emptyMessage NOTIFY changed)
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged) // what is typed while a sheet is renamed
    Q_PROPERTY(bool named READ isNamed NOTIFY nameChanged)

public:
    explicit SheetBrowserViewModel(const Shell &shell);

    QAbstractItemModel *lines() { return &m_lines; }
    const QList<QUuid> &sheets() const { return m_lines.sheets(); }
    int columns() const { return m_lines.columns(); }
    void setColumns(int columns);
    QString emptyTitle() const;
    QString emptyMessage() const;

    // The selected items, newest first, if they can be compared: there are 2 to 8, not counting those in the Trash.
    QList<QUuid> comparable() const;
    void openComparison(); // makes a sheet of them, or shows the saved sheets if they can't be compared

    Q_INVOKABLE void open(const SheetCard &card); // one in the Trash has to be restored first
    Q_INVOKABLE QList<Choice> menu(const SheetCard &card);
    Q_INVOKABLE void beginRename(const SheetCard &card);
    Q_INVOKABLE bool rename(); // false when the name is refused
    const QString &name() const { return m_name; }
    void setName(const QString &name);
    bool isNamed() const { return !m_name.trimmed().isEmpty(); }
    Q_INVOKABLE void restore(const SheetCard &card);
    Q_INVOKABLE void askDeletion(const SheetCard &card); // to the Trash, and from there for good

Q_SIGNALS:
    void changed();
    void nameChanged();
    void renaming(); // a sheet should get another name

private:
    enum class Scroll { stay, toTop };
    void update(Scroll scroll);

    const Shell &m_shell;
    SheetIndex m_index;
    SheetLines m_lines;
    bool m_stale = true; // nobody has looked since something changed
    QUuid m_renamed;
    QString m_name;
};
