#pragma once

#include "actions/panel_drafts.h"
#include "actions/tool_panel.h"
#include "shell/shell.h"
#include "ui/choice_chip.h"

#include <QSize>

#include <stop_token>

// Enlarges a picture with a hosted tool.
class UpscaleViewModel : public ToolPanel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of the panel has its own.")
    Q_PROPERTY(bool loading READ isLoading NOTIFY changed) // what the tool can do isn't known yet
    Q_PROPERTY(QList<ChipChoice> factors READ factors NOTIFY factorsChanged)
    Q_PROPERTY(QString factor READ factor NOTIFY changed)         // the one of them that is sent, or empty
    Q_PROPERTY(QString factorText READ factorText NOTIFY changed) // where there is nothing to choose
    Q_PROPERTY(QString sizes READ sizes NOTIFY changed)
    Q_PROPERTY(QString problem READ problem NOTIFY changed)

public:
    UpscaleViewModel(const Shell &shell, Payment &payment, JobOrders &orders, PanelDrafts &drafts, const QUuid &itemID);
    ~UpscaleViewModel() override { m_reading.request_stop(); }

    bool isLoading() const { return m_loading; }
    bool isReady() const override { return !m_loading && ToolPanel::isReady(); }
    QList<ChipChoice> factors() const;
    QString factor() const;
    QString factorText() const;
    QString sizes() const;
    QString problem() const { return m_problem; }

    Q_INVOKABLE void setFactor(const QString &factor);
    Q_INVOKABLE void upscale();

Q_SIGNALS:
    void factorsChanged();

protected:
    void choose(const QString &toolID) override;

private:
    std::optional<FalModel::Setting> scale() const;
    QList<qint64> offeredFactors() const;
    std::optional<qint64> appliedFactor() const;
    std::optional<QSize> newSize() const; // none when the tool chooses it
    QMap<QString, QString> options() const;
    void readTool();
    QCoro::Task<> read(FalListing tool, std::stop_token stop);
    void keepDraft();
    void update();

    const Shell &m_shell;
    Payment &m_payment;
    PanelDrafts &m_drafts;
    const QSize m_size;      // of the picture
    QList<qint64> m_factors; // that have buttons, which must stay while they are the same, or a click is lost
    qint64 m_factor = 2;     // as it was chosen; another tool may not offer it
    bool m_loading = false;
    QString m_problem;
    std::stop_source m_reading;
};
