#include "app/project_sheet.h"

#include "base/text.h"

ProjectSheet::ProjectSheet(Projects &projects, LibraryView &library)
    : m_projects(projects)
    , m_library(library)
{
}

void ProjectSheet::openForNew()
{
    m_renamed.reset();
    setOpen(true);
}

void ProjectSheet::openForRenaming(const Project &project)
{
    m_renamed = project.id;
    m_otherName = project.name;
    setOpen(true);
}

void ProjectSheet::setOpen(bool open)
{
    m_open = open;
    Q_EMIT nameChanged();
    Q_EMIT openChanged();
}

void ProjectSheet::cancel()
{
    setOpen(false);
}

void ProjectSheet::submit()
{
    const bool done = attempt([this] {
        if (m_renamed)
            return m_projects.renameProject(*m_renamed, m_otherName);
        m_library.changeLocation(uuidText(m_projects.createProject(m_newName)));
        m_newName.clear();
    });
    if (done)
        setOpen(false);
}

void ProjectSheet::setName(const QString &name)
{
    if (name == this->name())
        return;
    (m_renamed ? m_otherName : m_newName) = name;
    Q_EMIT nameChanged();
}

QString ProjectSheet::title() const
{
    return m_renamed ? QStringLiteral("Rename Project") : QStringLiteral("New Project");
}

QString ProjectSheet::message() const
{
    return m_renamed ? QString() : QStringLiteral("Keep an idea’s images, references, and versions together.");
}

QString ProjectSheet::action() const
{
    return m_renamed ? QStringLiteral("Rename") : QStringLiteral("Create Project");
}
