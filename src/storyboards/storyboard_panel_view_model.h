#pragma once

#include "model/video_length.h"
#include "references/mentions.h"
#include "storyboards/shot_rows_view_model.h"
#include "storyboards/story_plans.h"

// An order for everything of one kind that a film still lacks.
struct StoryOrder {
    Q_GADGET
    QML_VALUE_TYPE(storyOrder)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(bool ready MEMBER ready)
    Q_PROPERTY(QString cost MEMBER cost)

public:
    QString title; // "Draw 5 Stills"
    bool ready = false;
    QString cost;
};

// What stands beside the editor of a film: its script, its settings, the orders for what it lacks, and its shots.
class StoryboardPanelViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool readable READ isReadable NOTIFY changed)
    Q_PROPERTY(QString script READ script WRITE setScript NOTIFY changed)
    Q_PROPERTY(QString style READ style WRITE setStyle NOTIFY changed)
    Q_PROPERTY(bool planning READ isPlanning NOTIFY changed)
    Q_PROPERTY(bool plannable READ isPlannable NOTIFY changed)
    Q_PROPERTY(QString planTip READ planTip NOTIFY changed)
    Q_PROPERTY(QString shape READ shape NOTIFY changed)
    Q_PROPERTY(QString stillModel READ stillModel NOTIFY changed) // these are empty where there is nothing to choose
    Q_PROPERTY(QString clipModel READ clipModel NOTIFY changed)
    Q_PROPERTY(QString length READ length NOTIFY changed)
    Q_PROPERTY(StoryOrder stills READ stills NOTIFY changed)
    Q_PROPERTY(StoryOrder clips READ clips NOTIFY changed)
    Q_PROPERTY(QString problem READ problem NOTIFY changed)

public:
    StoryboardPanelViewModel(const Shell &shell, const BillingState &billing, Jobs &jobs, SequencePicker &picker,
        OpenStoryboard &open, StoryPlans &plans, ShotOrders &orders);

    bool isReadable() const { return m_open.plan().has_value(); }
    QString script() const { return plan().script; }
    QString style() const { return plan().style; }
    void setScript(const QString &text); // saved a moment later
    void setStyle(const QString &text);
    Q_INVOKABLE void leaveText() { m_open.texts().leave(); } // the keyboard has left any text of the panel

    bool isPlanning() const { return m_plans.isPlanning(m_open.id()); }
    bool isPlannable() const;
    QString planTip() const;
    Q_INVOKABLE void planAgain();

    QString shape() const;
    QString stillModel() const { return modelTitle(ShotPart::still); }
    QString clipModel() const { return modelTitle(ShotPart::clip); }
    QString length() const;
    Q_INVOKABLE QList<Choice> shapes();
    Q_INVOKABLE QList<Choice> stillModels() { return models(ShotPart::still); }
    Q_INVOKABLE QList<Choice> clipModels() { return models(ShotPart::clip); }
    Q_INVOKABLE QList<Choice> lengths();

    const StoryOrder &stills() const { return m_stills; }
    const StoryOrder &clips() const { return m_clips; }
    Q_INVOKABLE void drawStills() { order(ShotPart::still); }
    Q_INVOKABLE void animateShots() { order(ShotPart::clip); }

    QString problem() const;
    Q_INVOKABLE bool addShot(); // at the end; false when it can't be saved

Q_SIGNALS:
    void changed();
    void acted(); // the user has done something beside typing

private:
    Storyboard plan() const { return m_open.plan().value_or(Storyboard()); }
    void update();
    StoryOrder orderFor(ShotPart part) const;
    void order(ShotPart part);
    QString modelTitle(ShotPart part) const;
    QList<Choice> models(ShotPart part);
    std::optional<VideoLength::Choice> lengthChoice() const;
    void set(QString Storyboard::*member, const QString &value);
    QCoro::Task<> planShots(QUuid filmID);
    bool replaceShots(const QUuid &filmID, const StoryPlans::Plan &plan);

    const Shell &m_shell;
    const BillingState &m_billing;
    Jobs &m_jobs;
    SequencePicker &m_picker;
    OpenStoryboard &m_open;
    StoryPlans &m_plans;
    ShotOrders &m_orders;
    StoryOrder m_stills;
    StoryOrder m_clips;
    QHash<QUuid, QString> m_problems; // why a planning has failed, by film
    Lifetime m_whileAlive;
    PART(Mentions, mentions)
    PART(ShotRowsViewModel, shots, m_shell, m_billing, m_jobs, m_picker, m_open, m_orders)
};
