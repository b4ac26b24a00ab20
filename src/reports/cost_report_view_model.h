#pragma once

#include "reports/charge_list.h"
#include "reports/charge_reader.h"
#include "reports/cost_summary.h"
#include "reports/today.h"
#include "ui/choice.h"
#include "ui/choice_chip.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

// The page that tells what work has cost: whose and when is chosen there.
class CostReportViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString subtitle READ subtitle NOTIFY billingChanged)
    Q_PROPERTY(QString scopeName READ scopeName NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> periods READ periods CONSTANT)
    Q_PROPERTY(QString period READ period WRITE setPeriod NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> views READ views CONSTANT)
    Q_PROPERTY(QString showing MEMBER m_showing NOTIFY changed) // the value of the view that the user has chosen
    Q_PROPERTY(Content content READ content NOTIFY changed)
    Q_PROPERTY(bool canExport READ canExport NOTIFY changed)
    Q_PROPERTY(QString emptyMessage READ emptyMessage NOTIFY changed)
    Q_PROPERTY(CostSummary summary READ summary NOTIFY summaryChanged)
    Q_PROPERTY(QAbstractItemModel *bars READ bars CONSTANT) // of the summary's chart, as `SpendBar`s
    Q_PROPERTY(QAbstractItemModel *charges READ charges CONSTANT)
    Q_PROPERTY(QString chargesDetail READ chargesDetail NOTIFY summaryChanged)

public:
    CostReportViewModel(const Shell &shell, const BillingState &billing, const Today &today);

    void open(const Place &scope);

    QString subtitle() const;
    QString scopeName() const;
    Q_INVOKABLE QList<Choice> scopes();
    static QList<ChipChoice> periods();
    const QString &period() const { return m_query.period; }
    void setPeriod(const QString &period);
    static QList<ChipChoice> views();

    enum Content { Nothing, Empty, Summary, List }; // nothing until the first figures are there
    Q_ENUM(Content)
    Content content() const;
    bool canExport() const { return m_shown && m_hasCharges; }
    QString emptyMessage() const;
    const CostSummary &summary() const { return m_summary; }
    QAbstractItemModel *bars() { return &m_bars; }
    QAbstractItemModel *charges() { return &m_charges; }
    QString chargesDetail() const;

    Q_INVOKABLE void exportCharges(); // asks for a file, and writes the charges as they stand now

Q_SIGNALS:
    void changed();
    void billingChanged();
    void summaryChanged();
    void beganAnew(); // the page is shown anew

private:
    struct Query {
        Place scope;
        QString period = u"month"_s;
        bool ownKeyAllowed = true; // whether amounts are in dollars
        QDate today;
        std::optional<DateInterval> interval() const;
        bool operator==(const Query &) const = default;
    };
    struct Figures;

    bool isShown() const;
    void setScope(const Place &scope);
    void followMode();
    void followProjects();
    QCoro::Task<> update();
    QCoro::Task<> save(QFuture<QByteArray> text, QString path);

    const Shell &m_shell;
    const BillingState &m_billing;
    const Today &m_today;
    ChargeReader m_source{m_shell};
    ChargeList m_charges{m_shell, m_billing};

    Query m_query;
    QString m_showing = u"summary"_s;
    bool m_open = false;
    bool m_updating = false;

    ChargeReader::Reading m_read;                     // what the figures come from
    std::optional<std::pair<Query, quint64>> m_shown; // what they answer, and the revision of what was read
    bool m_hasCharges = false;
    CostSummary m_summary;
    ValueList<SpendBar> m_bars; // there may be hundreds, so one more charge makes none of them anew
};
