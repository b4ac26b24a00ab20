#pragma once

#include "inspector/detail_line.h"
#include "inspector/inspected.h"
#include "inspector/linked_items.h"
#include "jobs/job_view_model.h"

class Composer;
class Gallery;

// The inspected job: what was asked for, how it stands, and what the user can do now.
class JobInspectorViewModel : public JobViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(QString state READ state NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString moneyNote READ moneyNote NOTIFY problemChanged)

    // What would mend it
    Q_PROPERTY(QString accountTitle READ accountTitle NOTIFY updated) // of the button that leads to the account; else empty
    Q_PROPERTY(bool ownKeyWaits READ ownKeyWaits NOTIFY updated) // the user's own key could pay instead
    Q_PROPERTY(bool editable READ isEditable NOTIFY updated)

    Q_PROPERTY(QList<LinkedItem> references READ references NOTIFY updated)
    Q_PROPERTY(LinkedItem picture READ picture NOTIFY updated) // the first reference, if it is still there
    Q_PROPERTY(QAbstractItemModel *facts READ facts CONSTANT)  // DetailLine

public:
    JobInspectorViewModel(Inspected &inspected, BillingState &billing, Gallery &gallery, Composer &composer, Jobs &jobs);

    QString state() const;
    QString title() const;
    QString moneyNote() const;
    QString accountTitle() const;
    bool ownKeyWaits() const;
    bool isEditable() const;
    const QList<LinkedItem> &references() const { return m_references; }
    LinkedItem picture() const;
    QAbstractItemModel *facts() { return &m_facts; }

    Q_INVOKABLE void openAccount();
    Q_INVOKABLE void payWithOwnKey();
    Q_INVOKABLE void editAndRetry();
    Q_INVOKABLE void dismiss();
    Q_INVOKABLE void copyPrompt();

Q_SIGNALS:
    void updated();

protected:
    void follow(const Changes &changes) override;

private:
    void update();

    BillingState &m_billing;
    Gallery &m_gallery;
    Composer &m_composer;
    QList<LinkedItem> m_references;
    ValueList<DetailLine> m_facts;
};
