#pragma once

#include "actions/generate_model_view_model.h"
#include "actions/generate_orders.h"
#include "assistant/rewrite.h"
#include "billing/payment_view_models.h"
#include "markup/marking.h"
#include "shell/action_panels.h"
#include "shell/part.h"

class Assistant;
class Composer;

// What the panels have in common that edit, animate, vary and continue items.
struct GenerateTools {
    const Shell &shell;
    Payment &payment;
    Assistant &assistant;
    Composer &composer;
    Marking &marking;
    PanelDrafts &drafts;
    GenerateOrders &orders;
};

// The panel in which one item is edited, animated, varied or continued.
class GenerateActionViewModel : public ActionPanel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of the panel has its own.")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString button READ button CONSTANT)
    Q_PROPERTY(QString placeholder READ placeholder CONSTANT)
    Q_PROPERTY(QString hint READ hint CONSTANT)
    Q_PROPERTY(bool varies READ varies CONSTANT)
    Q_PROPERTY(bool continues READ continues CONSTANT)

    Q_PROPERTY(QString text READ text WRITE type NOTIFY changed)
    Q_PROPERTY(bool improvable READ isImprovable NOTIFY changed)
    Q_PROPERTY(bool improving READ isImproving NOTIFY changed)
    Q_PROPERTY(QString improveTitle READ improveTitle NOTIFY changed)
    Q_PROPERTY(QString improveTip READ improveTip NOTIFY changed)
    Q_PROPERTY(bool undoable READ isUndoable NOTIFY changed)

    Q_PROPERTY(bool marks READ takesMarks CONSTANT) // areas of the image that alone should change
    Q_PROPERTY(QUrl picture READ picture CONSTANT)
    Q_PROPERTY(double aspect READ aspect CONSTANT) // its width by its height, or 0
    Q_PROPERTY(QList<QRectF> areas READ areas NOTIFY changed)
    Q_PROPERTY(QString marked READ marked NOTIFY changed)
    Q_PROPERTY(bool confined READ isConfined WRITE setConfined NOTIFY changed)

    Q_PROPERTY(QString problem READ problem NOTIFY changed)
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)

public:
    GenerateActionViewModel(const GenerateTools &tools, GenerateKind kind, const QUuid &assetID);

    const QString &title() const { return info().title; }
    const QString &button() const { return info().button; }
    const QString &placeholder() const { return info().placeholder; }
    const QString &hint() const { return info().hint; }
    bool varies() const { return m_draft.kind == GenerateKind::variation; }
    bool continues() const { return m_draft.kind == GenerateKind::extend; }

    const QString &text() const { return m_draft.choices().text; }
    void type(const QString &text);
    bool isImprovable() const { return !m_improving && m_draft.choices().hasText(); }
    bool isImproving() const { return m_improving; }
    QString improveTitle() const;
    QString improveTip() const;
    bool isUndoable() const { return m_rewrites.before(text()).has_value(); }
    Q_INVOKABLE void improve();
    Q_INVOKABLE void undoImprove();

    bool takesMarks() const { return m_draft.kind == GenerateKind::edit; }
    QUrl picture() const;
    double aspect() const;
    QList<QRectF> areas() const { return areasOf(boxes()); }
    QString marked() const;
    bool isConfined() const { return m_draft.choices().confine; }
    void setConfined(bool confined);
    Q_INVOKABLE void markAreas(); // leads to the image at full size, and back here

    QString problem() const { return error().isEmpty() ? m_model.problem() : error(); }
    bool isRunning() const { return m_tools.orders.isWaiting(m_draft.kind, m_draft.itemID); }
    bool isReady() const;
    Q_INVOKABLE void generate();
    Q_INVOKABLE void openInComposer();

Q_SIGNALS:
    void changed();

private:
    const GenerateKindInfo &info() const { return GenerateKindInfo::of(m_draft.kind); }
    QList<MarkupBox> boxes() const { return m_tools.marking.boxes(m_draft.itemID); }
    const Asset *asset() const { return m_tools.shell.store.tables().assets.record(m_draft.itemID); }
    void update();
    std::optional<GenerationRequest> request() const;
    void write(const QString &text);
    void accept(const Rewrite &rewrite);

    const GenerateTools m_tools;
    GenerateDraft m_draft;
    Rewrites m_rewrites;
    bool m_improving = false;
    bool m_leaving = false; // for the prompt bar
    PART(GenerateModelViewModel, model, m_tools.shell, m_tools.payment, m_draft)
    PART(PayingWithViewModel, price, m_tools.payment)
};
