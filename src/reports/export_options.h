#pragma once

#include "base/fields.h"

#include <QStringList>
#include <QUuid>

#include <array>
#include <optional>

enum class ExportFormat { original, png, jpeg };
template<>
inline constexpr auto rawValues<ExportFormat> = std::to_array<const char *>({"Original", "PNG", "JPEG"});

// An item as it was when its export began.
struct ExportItem {
    QUuid assetID;
    QString filename;
    bool isImage = true;
};

// What the user chose for one export.
struct ExportOptions {
    ExportFormat format = ExportFormat::original;
    std::optional<int> longestEdge;  // of converted pictures, in pixels; none leaves them as large as they are
    bool includeProvenance = false;  // what is known of each item goes along
    std::optional<QString> packName; // as typed; with a name, the files are numbered and listed in a manifest

    // Throws PeloraError when these items can't be exported in this way.
    void validate(const QList<ExportItem> &items) const;
    QString pack() const; // the pack's name as a folder can have it; empty without a pack
    // The names that the files get, in the order of the items. No two differ only in letter case.
    QStringList fileNames(const QList<ExportItem> &items) const;
};
