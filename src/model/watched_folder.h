#pragma once

#include "base/fields.h"

#include <QByteArray>
#include <QString>
#include <QUuid>

#include <optional>

// A folder outside the workspace whose new media come into the library by themselves.
struct WatchedFolder {
    QUuid id = QUuid::createUuid();
    QByteArray bookmark;            // the folder's path as the system has it, byte by byte
    QString path;                   // for people
    std::optional<QUuid> projectID; // none for the Inbox
    bool operator==(const WatchedFolder &) const = default;

    QString name() const { return path.section(u'/', -1); }
};
template<>
inline constexpr auto describe<WatchedFolder> = table("WatchedFolder", field("id", &WatchedFolder::id),
    field("bookmark", &WatchedFolder::bookmark), field("path", &WatchedFolder::path),
    field("projectID", &WatchedFolder::projectID));
