#pragma once

#include "base/unfinished_folder.h"
#include "reports/export_options.h"

#include <QJsonArray>
#include <QJsonObject>

// The folder that an export makes. Its functions last as long as the disk takes, so workers call them. Unless it gets finished,
// all of it goes with this object.
class ExportFolder {
public:
    ExportFolder(const QString &destination, const ExportOptions &options, bool ofMany);

    void open(); // comes first
    // Writes the file of one item, and beside it what is told of the item. Several may be written at once. In a pack, returns the
    // entry for its manifest instead.
    QJsonObject write(const QString &source, const QString &name, QJsonObject document, const std::stop_token &stop) const;
    // Puts everything on the disk, and returns the folder's path.
    QString finish(const QJsonArray &entries, const std::stop_token &stop);

private:
    QString writeMedia(const QString &source, const QString &name, const std::stop_token &stop) const;
    void writeText(const QString &name, const QByteArray &text) const;
    void writeSidecars(const QJsonArray &entries, const std::stop_token &stop) const;
    void place(NewFile &file, const QString &name) const;

    const QString m_destination;
    const ExportOptions m_options;
    const bool m_ofMany; // items, so that an error has to name its own
    const QString m_pack;
    std::optional<UnfinishedFolder> m_folder;
};
