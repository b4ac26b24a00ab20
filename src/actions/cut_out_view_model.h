#pragma once

#include "actions/panel_drafts.h"
#include "actions/tool_panel.h"

// Cuts out of a picture what the user describes, or what stands out.
class CutOutViewModel : public ToolPanel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of the panel has its own.")
    Q_PROPERTY(QString keep READ keep WRITE setKeep NOTIFY changed) // what the result shall show
    Q_PROPERTY(QString hint READ hint NOTIFY changed)
    Q_PROPERTY(QString tip READ tip NOTIFY changed) // what is missing; else empty

public:
    CutOutViewModel(Payment &payment, JobOrders &orders, PanelDrafts &drafts, const QUuid &itemID);

    QString keep() const { return m_keep; }
    void setKeep(const QString &keep);
    QString hint() const;
    bool isReady() const override { return !lacksText() && ToolPanel::isReady(); }
    QString tip() const { return lacksText() ? u"Type what to keep first"_s : QString(); }

    Q_INVOKABLE void runCutOut();

Q_SIGNALS:
    void textAsked(); // the chosen tool needs a description

protected:
    void choose(const QString &toolID) override;

private:
    bool readsText() const;
    bool hasText() const { return !m_keep.trimmed().isEmpty(); }
    bool lacksText() const { return readsText() && !hasText(); }
    void update();

    PanelDrafts &m_drafts;
    QString m_keep;
    QString m_automaticTool; // chosen again when the description goes
};
