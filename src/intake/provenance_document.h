#pragma once

#include "base/date.h"

#include <QJsonObject>

class LibraryStore;
struct Asset;

// What travels with an exported file: what the item is and how it was made. An import reads it back.
QJsonObject provenanceDocument(LibraryStore &store, const Asset &asset);

// A date in such documents, in UTC and to the second: "2025-03-14T15:04:05Z".
QString isoText(Date date);
