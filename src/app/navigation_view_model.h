#pragma once

#include "shell/pages.h"
#include "shell/shell.h"
#include "store/workspace_state.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// The library window while a workspace is open: where it is, and the way to its pages.
class NavigationViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(QList<Choice> tabs READ tabs NOTIFY tabsChanged) // the tabs of the central column
    Q_PROPERTY(bool viewingGallery READ viewingGallery NOTIFY modeChanged)
    Q_PROPERTY(bool sidebarVisible MEMBER m_sidebarVisible NOTIFY sidebarVisibleChanged)

public:
    explicit NavigationViewModel(const Shell &shell);

    QString title() const { return m_title; } // the name of the place that is shown
    const Project *currentProject() const;    // null when the place is no project

    QList<Choice> tabs();
    bool viewingGallery() const { return m_shell.state.mode().isGallery(); }

Q_SIGNALS:
    void titleChanged();
    void modeChanged();
    void tabsChanged();
    void sidebarVisibleChanged();

private:
    Choice tab(const CentralPage &page);
    void updateTabs();
    void updateTitle();

    const Shell &m_shell;
    QList<const CentralPage *> m_tabs;
    const CentralPage *m_lit = nullptr;
    QString m_title;
    bool m_sidebarVisible = true;
};
