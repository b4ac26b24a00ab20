#pragma once

#include "shell/shell.h"
#include "ui/view_model.h"
#include "upkeep/health_section.h"

// The sheet that tells what is wrong in the workspace, and mends it. While a repair runs, the view model is busy; then it checks
// again.
class WorkspaceHealthViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool showingWorkspaceHealth READ isShown NOTIFY changed)
    Q_PROPERTY(bool checking READ checking NOTIFY changed)
    Q_PROPERTY(bool canCheck READ canCheck NOTIFY changed)
    Q_PROPERTY(bool hasReport READ hasReport NOTIFY changed)
    Q_PROPERTY(QString subtitle READ subtitle NOTIFY changed)
    Q_PROPERTY(QString summary READ summary NOTIFY changed)
    Q_PROPERTY(QString summarySymbol READ summarySymbol NOTIFY changed)
    Q_PROPERTY(bool healthy READ isHealthy NOTIFY changed)
    Q_PROPERTY(QString feedback READ feedback NOTIFY changed)
    Q_PROPERTY(bool failed READ failed NOTIFY changed)
    Q_PROPERTY(QList<HealthSection> sections READ sections NOTIFY changed)
    Q_PROPERTY(bool lastTwoAreShort READ lastTwoAreShort NOTIFY changed)

public:
    explicit WorkspaceHealthViewModel(const Shell &shell);

    void open(const std::optional<WorkspaceHealthReport> &previewReport = std::nullopt); // a preview is shown without any check
    Q_INVOKABLE void close();
    Q_INVOKABLE void forget(); // called when the closed sheet has faded
    Q_INVOKABLE void checkAgain();

    bool isShown() const { return m_shown; }
    bool checking() const { return m_checking; }
    bool canCheck() const { return !m_checking && !busy(); }
    bool hasReport() const { return m_report.has_value(); }
    QString subtitle() const;
    QString summary() const; // without a report it says why there is none
    QString summarySymbol() const;
    bool isHealthy() const { return m_report && m_report->attentionCount() == 0; }
    QString feedback() const { return failed() ? error() : m_done; } // what came of the last repair
    bool failed() const { return !error().isEmpty(); }
    const QList<HealthSection> &sections() const { return m_sections; } // none without a report
    bool lastTwoAreShort() const;                                       // so they stand side by side

Q_SIGNALS:
    void changed();

private:
    void update();
    QCoro::Task<> check();
    HealthSection detailsToRepair();
    HealthSection savedInformationToRepair();
    HealthSection cleanupToRepair();

    bool canRepair() const;
    Choice repair(const QString &title, const std::function<QCoro::Task<QString>()> &work);
    void askToStartAnew(const WorkspaceHealthReport::SavedInfo &info);
    void endRepair();

    // Each mends something, and returns what it has done in words for the user.
    QCoro::Task<QString> recoverPrompts();
    QCoro::Task<QString> saveAgain();
    QCoro::Task<QString> startAnew(QString savedInfoID);
    QCoro::Task<QString> removeLeftovers();

    const Shell &m_shell;
    WorkspaceHealth m_health;
    bool m_shown = false;
    bool m_preview = false;
    bool m_checking = false;
    int m_checkID = 0; // of the newest check; what earlier ones find is out of date
    std::optional<WorkspaceHealthReport> m_report;
    QString m_problem; // why the last check has no report
    QList<HealthSection> m_sections;
    QString m_done; // by the last repair
};
