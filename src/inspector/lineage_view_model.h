#pragma once

#include "inspector/lineage.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "ui/value_list.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>

// An item of the generation history, as its row shows it.
struct LineageItem {
    Q_GADGET
    QML_VALUE_TYPE(lineageItem)
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(int depth MEMBER depth)
    Q_PROPERTY(bool there MEMBER there)
    Q_PROPERTY(bool trashed MEMBER trashed)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QString prompt MEMBER prompt)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(QString type MEMBER type)

public:
    QUuid id;
    int depth = 0;
    bool there = false; // or else the item was deleted for good
    bool trashed = false;
    QString name;
    QString detail; // how it was made, and by which model
    QString prompt;
    QUrl thumbnail;
    QString type;
};

// The places of a family's items. A family may have thousands, so what a row shows is looked up when it comes into sight.
class LineageItems : public ValueList<LineagePlace> {
public:
    explicit LineageItems(const Shell &shell)
        : m_shell(shell)
    {
    }
    QVariant data(const QModelIndex &index, int role) const override;
    void refresh();

private:
    const Shell &m_shell;
};

// "Generation History": an item with all that it was made from, and all that was made from them.
class LineageViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool there READ isThere NOTIFY changed) // the library still has the item
    Q_PROPERTY(QUuid opened READ opened NOTIFY openedChanged)
    Q_PROPERTY(QUuid inspected READ inspected NOTIFY inspectedChanged)
    Q_PROPERTY(QString backTitle READ backTitle NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *items READ items CONSTANT) // LineageItem

public:
    explicit LineageViewModel(const Shell &shell);

    bool isThere() const { return !m_items.values().isEmpty(); }
    const QUuid &opened() const { return m_opened; }
    QUuid inspected() const;
    QString backTitle() const;
    QAbstractItemModel *items() { return &m_items; }

    Q_INVOKABLE void inspect(const QUuid &id);
    Q_INVOKABLE void open(const QUuid &id); // full size, with the others to step through
    Q_INVOKABLE void back();
    Q_INVOKABLE int openedRow() const; // -1 without an item

Q_SIGNALS:
    void changed();
    void openedChanged();
    void inspectedChanged();

private:
    void update();

    const Shell &m_shell;
    QUuid m_opened;
    LineageItems m_items{m_shell};
};
