#pragma once

#include "inspector/detail_line.h"
#include "inspector/inspected.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// Where an item's file came from and lies, and what can be done with it.
class FileFactsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(bool open MEMBER m_open WRITE setOpen NOTIFY changed) // whether the facts are unfolded
    Q_PROPERTY(QAbstractItemModel *facts READ facts CONSTANT)        // DetailLine; empty while they are folded
    Q_PROPERTY(QString path READ path NOTIFY changed)
    Q_PROPERTY(bool picture READ isPicture NOTIFY changed)
    Q_PROPERTY(bool trashed READ isTrashed NOTIFY changed)
    Q_PROPERTY(bool exportable READ isExportable NOTIFY exportableChanged) // no other export runs

public:
    FileFactsViewModel(const Shell &shell, Inspected &inspected);

    void setOpen(bool open);
    QAbstractItemModel *facts() { return &m_facts; }
    const QString &path() const { return m_path; }
    bool isPicture() const { return m_inspected.asset() && m_inspected.asset()->type() == MediaType::image; }
    bool isTrashed() const { return ::isTrashed(m_inspected.asset()); }

    Q_INVOKABLE void reveal() const;
    Q_INVOKABLE void copyPicture();

    bool isExportable() const { return !m_shell.store.exporting(); }
    Q_INVOKABLE void exportItem();

    Q_INVOKABLE QList<Choice> places(); // where the item can be moved
    Q_INVOKABLE void askTrash();
    Q_INVOKABLE void restore();

Q_SIGNALS:
    void changed();
    void exportableChanged();

private:
    void update();
    QList<DetailLine> findFacts() const;

    const Shell &m_shell;
    const Inspected &m_inspected;
    bool m_open = false;
    ValueList<DetailLine> m_facts;
    QString m_path;
};
