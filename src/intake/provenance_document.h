#pragma once

#include "base/date.h"

#include <QJsonObject>

class LibraryStore;
struct Asset;

// What travels with an exported file: what the item is and how it was made. An import reads it back.
QJsonObject provenanceDocument(LibraryStore &store, const Asset &asset);

// The file beside an exported one that holds its document, which is otherwise in the manifest of a pack. An import reads neither
// when it is larger than this.
QString sidecarOf(const QString &file);
inline constexpr qint64 largestDocument = 32 << 20;

// A date in such documents, in UTC and to the second: "2025-03-14T15:04:05Z".
QString isoText(Date date);
