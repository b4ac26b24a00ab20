/*
 * Declares the view model of the shot set panel and the value type of its angle boxes. QML reads
 * the boxes and texts and calls toggle(), models() and generate(); changes come back through the
 * boxes' list and the one changed() signal. The ticked labels and the model key are the whole
 * choice, and the rest is worked out from them.
 */
#pragma once

#include "actions/panel_drafts.h"
#include "billing/payment_view_models.h"
#include "model/comparison_model.h"
#include "model/shot_angle.h"
#include "shell/action_panels.h"
#include "shell/part.h"
#include "ui/choice.h"
#include "ui/value_list.h"

#include <QSet>

class Payment;
class ShotSets;
struct Shell;

// A camera angle that can be ticked.
struct AngleBox {
    Q_GADGET
    QML_VALUE_TYPE(angleBox)
    Q_PROPERTY(QString title MEMBER id)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(bool ticked MEMBER ticked)

public:
    // The angle's label, which QML sees as the title and which toggle() expects back.
    QString id;
    QString tip;
    bool ticked = false;
    bool operator==(const AngleBox &) const = default;
};

// Chooses the angles and the model of a shot set.
class ShotSetViewModel : public ActionPanel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of the panel has its own.")
    Q_PROPERTY(QAbstractItemModel *angles READ angles CONSTANT) // AngleBox
    Q_PROPERTY(QString model READ modelTitle NOTIFY changed)    // empty: there is none
    Q_PROPERTY(QString note READ note NOTIFY changed)           // how that model does it
    Q_PROPERTY(QString summary READ summary NOTIFY changed)
    Q_PROPERTY(bool enough READ isEnough NOTIFY changed) // angles are ticked
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)

public:
    ShotSetViewModel(const Shell &shell, Payment &payment, ShotSets &sets, PanelDrafts &drafts, const QUuid &assetID);
    ~ShotSetViewModel() override;

    QAbstractItemModel *angles() { return &m_angles; }
    QString modelTitle() const;
    QString note() const;
    QString summary() const;
    // Two is also the least that ShotSets::requests() accepts.
    bool isEnough() const { return m_chosen.size() > 1; }
    // model() is asked afresh each time, so a model that leaves the catalog makes the panel
    // unready.
    bool isReady() const { return isEnough() && model() && !busy() && m_price.canPay(); }

    Q_INVOKABLE void toggle(const QString &angle);
    Q_INVOKABLE QList<Choice> models();
    Q_INVOKABLE void generate();

Q_SIGNALS:
    void changed();

private:
    std::optional<ComparisonModel> model() const;
    QList<ShotAngle> ticked() const;
    void update();

    const Shell &m_shell;
    // Stays declared above the price part, which is constructed with it.
    Payment &m_payment;
    ShotSets &m_sets;
    PanelDrafts &m_drafts;
    const QUuid m_assetID;
    // Ticked at first opening; a saved draft replaces the whole set.
    QSet<QString> m_chosen{u"Front"_s, u"Three-quarter"_s, u"Profile"_s, u"Close-up"_s}; // the labels of angles
    // Empty until the user picks a model, and model() then gives the first one.
    QString m_modelKey;
    ValueList<AngleBox> m_angles;
    PART(PayingWithViewModel, price, m_payment)
};
