#pragma once

#include "ui/choice.h"
#include "upkeep/workspace_health.h"

// One line of a section in the Workspace Health sheet.
struct HealthRow {
    Q_GADGET
    QML_VALUE_TYPE(healthRow)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(bool attention MEMBER attention)
    Q_PROPERTY(bool figure MEMBER figure)
    Q_PROPERTY(QString issue MEMBER issue)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(Choice repair READ repairChoice)

public:
    QString title;
    QString status;         // at the right
    bool attention = false; // the status is a warning
    bool figure = false;    // the status is what the row is there for
    QString issue;          // what is wrong, below the title
    QString tip;
    Choice repair; // a button of this row; none without a title

    const Choice &repairChoice() const { return repair; }
};

// What one area of the workspace is like, and how that can be mended.
struct HealthSection {
    Q_GADGET
    QML_VALUE_TYPE(healthSection)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(bool attention MEMBER attention)
    Q_PROPERTY(QList<HealthRow> rows READ shownRows)
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(QString listTitle MEMBER listTitle)
    Q_PROPERTY(QList<HealthRow> list READ listedRows)
    Q_PROPERTY(int listSpacing MEMBER listSpacing)
    Q_PROPERTY(QString more MEMBER more)
    Q_PROPERTY(QString note MEMBER note)
    Q_PROPERTY(QString offer MEMBER offer)
    Q_PROPERTY(Choice repair READ repairChoice)

public:
    QString title;
    QString symbol;
    QString status;
    bool attention = false; // the status is a warning
    // The contents, from top to bottom. What is empty isn't there.
    QList<HealthRow> rows;
    QString text;
    QString listTitle;
    QList<HealthRow> list; // folded until the user asks for it
    int listSpacing = 6;
    QString more; // how many the list leaves out
    QString note;
    QString offer; // what the button below it would do
    Choice repair; // a button; none without a title

    const QList<HealthRow> &shownRows() const { return rows; }
    const QList<HealthRow> &listedRows() const { return list; }
    const Choice &repairChoice() const { return repair; }
};

// They describe what a check has found. Whoever shows them adds the repairs.
HealthSection originals(const WorkspaceHealthReport &report);
HealthSection details(const WorkspaceHealthReport &report);
HealthSection savedInformation(const WorkspaceHealthReport &report);
HealthSection results(const WorkspaceHealthReport &report);
HealthSection cleanup(const WorkspaceHealthReport &report);
