#pragma once

#include "inspector/detail_line.h"
#include "inspector/inspected.h"
#include "inspector/linked_items.h"
#include "ui/view_model.h"

// How an item was made: by which model, from which prompt and references, and at what cost.
class OriginViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(QString title READ title NOTIFY changed)           // empty when nothing is known
    Q_PROPERTY(QAbstractItemModel *makers READ makers CONSTANT)   // DetailLine: who made it, and with which tool
    Q_PROPERTY(QAbstractItemModel *figures READ figures CONSTANT) // DetailLine: what else is known
    Q_PROPERTY(QString prompt READ prompt NOTIFY changed)
    Q_PROPERTY(QString rewritten READ rewritten NOTIFY changed)     // whether AI has rewritten the prompt, and at what cost
    Q_PROPERTY(QAbstractItemModel *rewrites READ rewrites CONSTANT) // DetailLine: the prompt before each rewrite
    Q_PROPERTY(QString submitted READ submitted NOTIFY changed)     // the text that the model got, where that is another
    Q_PROPERTY(QString costNote READ costNote NOTIFY changed)
    Q_PROPERTY(DetailLine took READ took NOTIFY changed)
    Q_PROPERTY(QString parameters READ parameters NOTIFY changed) // worked out for whoever reads it
    Q_PROPERTY(QString requestID READ requestID NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *references READ references CONSTANT) // LinkedItem
    Q_PROPERTY(bool hasReferences READ hasReferences NOTIFY changed)

public:
    OriginViewModel(const Shell &shell, Inspected &inspected);

    QString title() const;
    QAbstractItemModel *makers() { return &m_makers; }
    QAbstractItemModel *figures() { return &m_figures; }
    QString prompt() const;
    const QString &rewritten() const { return m_rewritten; }
    QAbstractItemModel *rewrites() { return &m_rewrites; }
    QString submitted() const { return m_inspected.details().submittedPrompt.value_or(QString()); }
    QString costNote() const;
    DetailLine took() const;
    QString parameters() const;
    QString requestID() const;
    QAbstractItemModel *references() { return &m_references; }
    bool hasReferences() const { return !m_references.values().isEmpty(); }

    Q_INVOKABLE void copyPrompt();

Q_SIGNALS:
    void changed();

private:
    void update();
    void updateRewrites(const Generation &generation);
    QList<DetailLine> makersOf(const Generation &generation) const;
    QList<DetailLine> figuresOf(const Generation &generation) const;
    QList<Link> referencesOf(const Generation &generation) const;

    const Shell &m_shell;
    Inspected &m_inspected;
    ValueList<DetailLine> m_makers;
    ValueList<DetailLine> m_figures;
    QString m_rewritten;
    ValueList<DetailLine> m_rewrites;
    LinkedItems m_references{m_shell.store};
};
