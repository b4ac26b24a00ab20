#pragma once

#include "billing/billing_state.h"
#include "jobs/jobs.h"
#include "storyboards/open_storyboard.h"
#include "storyboards/shot_orders.h"
#include "ui/choice.h"
#include "ui/value_list.h"

#include <QTimer>
#include <QUrl>

class SequencePicker;

// One of the two results of a shot, as its row shows it.
struct ShotFrame {
    Q_GADGET
    QML_VALUE_TYPE(shotFrame)
    Q_PROPERTY(QVariant job READ anyJob) // QML knows no UUID
    Q_PROPERTY(bool busy READ isBusy)
    Q_PROPERTY(bool made READ isMade)
    Q_PROPERTY(QString type READ type)
    Q_PROPERTY(QUrl picture MEMBER picture)
    Q_PROPERTY(QString button MEMBER button)
    Q_PROPERTY(bool ready MEMBER ready)
    Q_PROPERTY(QString cost MEMBER cost)
    Q_PROPERTY(QString costTip MEMBER costTip)
    Q_PROPERTY(QString failure MEMBER failure)

public:
    QUuid shotID;
    ShotPart part = ShotPart::still;
    QUuid jobID;   // is making it; else null
    QUuid assetID; // what the shot has now; else null
    QUrl picture;
    QString button; // "Draw Again"
    bool ready = false;
    QString cost; // of what it has now
    QString costTip;
    QString failure; // of the last try to make a newer one
    bool operator==(const ShotFrame &) const = default;

    QVariant anyJob() const { return jobID; }
    bool isBusy() const { return !jobID.isNull(); }
    bool isMade() const { return !assetID.isNull(); }
    QString type() const { return rawText(part == ShotPart::still ? MediaType::image : MediaType::video); }
};

struct ShotRow {
    Q_GADGET
    QML_VALUE_TYPE(shotRow)
    Q_PROPERTY(QVariant id READ anyID)
    Q_PROPERTY(int position MEMBER position)
    Q_PROPERTY(QString picture MEMBER picture)
    Q_PROPERTY(QString motion MEMBER motion)
    Q_PROPERTY(ShotFrame still MEMBER still)
    Q_PROPERTY(ShotFrame clip MEMBER clip)

public:
    QUuid id;
    int position = 1;
    QString picture;
    QString motion;
    ShotFrame still;
    ShotFrame clip;
    bool operator==(const ShotRow &) const = default;

    QVariant anyID() const { return id; }
};

// The shots of the film that the window shows, each with its texts, its still and its clip, and what can be done with it.
class ShotRowsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The panel of a storyboard has one.")
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT) // ShotRow
    Q_PROPERTY(Jobs *jobs READ jobs CONSTANT)

public:
    ShotRowsViewModel(const Shell &shell, const BillingState &billing, Jobs &jobs, SequencePicker &picker, OpenStoryboard &open,
        ShotOrders &orders);

    QAbstractItemModel *rows() { return &m_rows; }
    Jobs *jobs() const { return &m_jobs; }

    Q_INVOKABLE void setPicture(const QUuid &shotID, const QString &text);
    Q_INVOKABLE void setMotion(const QUuid &shotID, const QString &text);

    Q_INVOKABLE QString price(const ShotFrame &frame) const; // of making it
    Q_INVOKABLE void make(const ShotFrame &frame);
    Q_INVOKABLE void show(const ShotFrame &frame);
    Q_INVOKABLE QList<Choice> menu(const QUuid &shotID);

private:
    void update();
    void fill();
    ShotFrame frame(const StoryShot &shot, ShotPart part) const;
    void choose(const QUuid &shotID, ShotPart part);
    void move(const QUuid &shotID, int by);

    const Shell &m_shell;
    const BillingState &m_billing;
    Jobs &m_jobs;
    SequencePicker &m_picker;
    OpenStoryboard &m_open;
    ShotOrders &m_orders;
    QList<ShotRow> m_shots;
    // A view takes milliseconds to make a row. So a film begins with as many as are in sight, and the others follow one by one.
    ValueList<ShotRow> m_rows;
    qsizetype m_most = 0; // of the rows that may be there now
    QTimer m_next;
};
