#pragma once

#include "library/library.h"
#include "ui/value_list.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>

class LibraryStore;

// An item that has to do with the inspected one, as `LinkedItemRow` shows it.
struct LinkedItem {
    Q_GADGET
    QML_VALUE_TYPE(linkedItem)
    Q_PROPERTY(QUuid asset MEMBER asset)
    Q_PROPERTY(QString label MEMBER label)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(QString type MEMBER type)

public:
    LinkedItem() = default;
    LinkedItem(const Library &library, const Asset &asset, const QString &label);
    bool operator==(const LinkedItem &) const = default;

    QUuid asset; // null once the item has been deleted for good
    QString label;
    QString name;
    QUrl thumbnail;
    QString type;
};

// One of the items in a list, by its place: so the rows stay when the next item is inspected, and only show something else.
struct Link {
    int id = 0;
    QUuid asset;
    QString label;
    QString gone; // what stands there once the item has been deleted for good
    bool operator==(const Link &) const = default;
};

// Items that have to do with the inspected one. There may be thousands, so what a row shows is looked up when it comes into
// sight.
class LinkedItems : public ValueList<Link> {
public:
    explicit LinkedItems(const LibraryStore &store)
        : m_store(store)
    {
    }

    void show(const QList<Link> &links);
    QVariant data(const QModelIndex &index, int role) const override;

protected:
    virtual QString label(const Link &link) const { return link.label; }

    const LibraryStore &m_store;
};
