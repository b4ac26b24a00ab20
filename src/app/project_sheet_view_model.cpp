#include "app/project_sheet_view_model.h"

#include "composer/composer_state.h"
#include "shell/alerts.h"
#include "shell/commands.h"
#include "shell/pages.h"
#include "shell/project_actions.h"
#include "shell/sheets.h"
#include "store/projects.h"

ProjectSheetViewModel::ProjectSheetViewModel(const Shell &shell, ComposerState &composer)
    : m_shell(shell)
    , m_composer(composer)
{
    shell.alerts.follow(*this);
    shell.sheets.add({"App/ProjectSheetView", this});
    const auto command = [this] {
        return Choice{.title = u"New Project…"_s, .action = [this] { openForNew(); }, .keys = u"Ctrl+N"_s};
    };
    shell.commands.add(FileMenu::newProject, command);
    shell.commands.add(AboutWorkspaceMenu::newProject, command);
    shell.projectActions.add(ProjectMenu::rename, [this](const Project &project) {
        return Choice{.title = u"Rename Project…"_s, .action = [this, id = project.id] { openForRenaming(id); }};
    });
}

void ProjectSheetViewModel::openForNew()
{
    m_renamed.reset();
    setOpen(true);
}

void ProjectSheetViewModel::openForRenaming(const QUuid &projectID)
{
    const Project *project = m_shell.store.tables().projects.record(projectID);
    if (!project)
        return;
    m_renamed = projectID;
    m_otherName = project->name;
    setOpen(true);
}

void ProjectSheetViewModel::setOpen(bool open)
{
    m_open = open;
    Q_EMIT nameChanged();
    Q_EMIT openChanged();
}

void ProjectSheetViewModel::cancel()
{
    setOpen(false);
}

void ProjectSheetViewModel::submit()
{
    const bool isNew = !m_renamed;
    const bool done = attempt([this] {
        if (m_renamed)
            return m_shell.projects.renameProject(*m_renamed, m_otherName);
        m_shell.pages.changeLocation(m_shell.projects.createProject(m_newName));
        m_newName.clear();
    });
    if (!done)
        return;
    setOpen(false);
    if (isNew)
        m_composer.focus();
}

void ProjectSheetViewModel::setName(const QString &name)
{
    if (name == this->name())
        return;
    (m_renamed ? m_otherName : m_newName) = name;
    Q_EMIT nameChanged();
}

QString ProjectSheetViewModel::title() const
{
    return m_renamed ? u"Rename Project"_s : u"New Project"_s;
}

QString ProjectSheetViewModel::message() const
{
    return m_renamed ? QString() : u"Keep an idea’s images, references, and versions together."_s;
}

QString ProjectSheetViewModel::action() const
{
    return m_renamed ? u"Rename"_s : u"Create Project"_s;
}
