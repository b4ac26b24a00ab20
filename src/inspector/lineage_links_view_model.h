#pragma once

#include "inspector/inspected.h"
#include "inspector/linked_items.h"
#include "ui/view_model.h"

// The items that were made from the inspected one. How, is told by the record of each.
class MadeItems : public LinkedItems {
public:
    using LinkedItems::LinkedItems;

protected:
    QString label(const Link &link) const override;
};

// The items from which an item was made, and those made from it.
class LineageLinksViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(QAbstractItemModel *parents READ parents CONSTANT)   // LinkedItem
    Q_PROPERTY(QAbstractItemModel *children READ children CONSTANT) // LinkedItem
    Q_PROPERTY(QString parentsTitle READ parentsTitle NOTIFY changed)
    Q_PROPERTY(QString childrenTitle READ childrenTitle NOTIFY changed)
    Q_PROPERTY(QString alone READ alone NOTIFY changed) // stands there for an item without a lineage

public:
    LineageLinksViewModel(const Shell &shell, Inspected &inspected);

    QAbstractItemModel *parents() { return &m_parents; }
    QAbstractItemModel *children() { return &m_children; }
    QString parentsTitle() const;
    QString childrenTitle() const;
    QString alone() const;

Q_SIGNALS:
    void changed();

private:
    void update();

    const Shell &m_shell;
    Inspected &m_inspected;
    LinkedItems m_parents{m_shell.store};
    MadeItems m_children{m_shell.store};
    bool m_hasChildren = false; // also when all of them have been deleted for good
};
