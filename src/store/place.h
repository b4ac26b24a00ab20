#pragma once

#include <QString>
#include <QUuid>

#include <optional>

// Where in the library the window looks: one of the sidebar's fixed places, or a project.
class Place {
public:
    enum Kind { all, inbox, recent, favorites, trash, project };

    Place(Kind kind = all)
        : m_kind(kind)
    {
    }
    Place(const QUuid &projectID)
        : m_kind(project)
        , m_projectID(projectID)
    {
    }
    bool operator==(const Place &) const = default;

    std::optional<QUuid> projectID() const { return m_projectID; }
    bool holdsItems() const { return m_kind == inbox || m_kind == project; } // other places only show items from these
    QString title() const; // "All Media" for a project, whose name it can't know

    // The place as a text, by which views tell their rows apart: "inbox", "trash" …, or the id of the project.
    QString text() const;
    static Place fromText(const QString &text); // `all` for a text that names no place

private:
    Kind m_kind;
    std::optional<QUuid> m_projectID;
};
