/*
 * Writes the files of an export into an unfinished folder that gets its final place only in
 * finish(). open() has to come before all else, as the other methods use m_folder without checking
 * it. write() is then called for each item, and finish() takes the entries that it returned for a
 * pack. Each file is written in full as a NewFile before place() gives it its name.
 */
#include "reports/export_folder.h"

#include "base/json.h"
#include "base/task.h"
#include "intake/provenance_document.h"
#include "media/engine.h"

ExportFolder::ExportFolder(const QString &destination, const ExportOptions &options, bool ofMany)
    : m_destination(destination)
    , m_options(options)
    , m_ofMany(ofMany)
    , m_pack(options.pack())
{
}

void ExportFolder::open()
{
    const QString now = QDateTime::currentDateTime().toString(u"yyyy-MM-dd HH-mm-ss");
    // The eight characters of the id keep two exports within the same second apart.
    const QString name = u"Pelora Export %1 %2"_s.arg(now, uuidText(QUuid::createUuid()).left(8));
    m_folder.emplace(Folder(m_destination), m_pack.isEmpty() ? name : m_pack);
}

QJsonObject ExportFolder::write(
    const QString &source, const QString &name, QJsonObject document, const std::stop_token &stop) const
{
    // The media goes first, because the document has to contain its checksum.
    const QString checksum = writeMedia(source, name, stop);
    if (m_options.includeProvenance)
        document.insert(u"checksum"_s, checksum);
    // In a pack nothing is written beside the file here: the caller gathers the entries, and
    // finish() puts them into the manifest.
    if (!m_pack.isEmpty()) {
        document.insert(u"file"_s, name);
        return document;
    }
    if (m_options.includeProvenance)
        writeText(sidecarOf(name), jsonText(document, JsonStyle::Pretty));
    return {};
}

// Returns the checksum of what was written, where somebody is told of it.
QString ExportFolder::writeMedia(const QString &source, const QString &name, const std::stop_token &stop) const
{
    const Folder &folder = m_folder->contents();
    QString checksum;
    QString *wanted = m_options.includeProvenance ? &checksum : nullptr;
    if (m_options.format == ExportFormat::original) {
        NewFile copy = folder.copy(source, {}, stop, wanted);
        place(copy, name);
        return checksum;
    }
    NewFile picture = folder.newFile({});
    const PictureFormat format = m_options.format == ExportFormat::png ? PictureFormat::png : PictureFormat::jpeg;
    // Without a longest edge the limit is the largest int, which leaves pictures at their size.
    const int edge = m_options.longestEdge.value_or(std::numeric_limits<int>::max());
    try {
        // Blocks this worker until the picture is converted, and throws here what went wrong
        // there.
        Engine::convertPicture(source, format, edge, picture.path(), stop).waitForFinished();
    } catch (const PeloraError &error) {
        const QString item = source.section(u'/', -1);
        // The name is put in front only if there are several items and the message does not
        // contain it yet. Otherwise the error goes on unchanged.
        if (!m_ofMany || error.message().contains(item))
            throw;
        throw PeloraError(item + u": "_s + error.message());
    }
    // The checksum is of the converted picture, not of its source, so it matches the file in the
    // export.
    if (wanted)
        *wanted = sha256(picture.path(), stop);
    place(picture, name);
    return checksum;
}

void ExportFolder::writeText(const QString &name, const QByteArray &text) const
{
    NewFile file = m_folder->contents().newFile({});
    file.write(text);
    place(file, name);
}

void ExportFolder::place(NewFile &file, const QString &name) const
{
    // Syncing is put off for each file and done for all at once by syncAll() in finish().
    if (!m_folder->contents().place(file, name, Folder::Sync::Later)) // some disks take different letters for the same
        throw PeloraError(u"Two of these files can’t have the names %1 on this disk."_s.arg(name));
}

// An import of the pack will look into these instead of the manifest.
void ExportFolder::writeSidecars(const QJsonArray &entries, const std::stop_token &stop) const
{
    for (const QJsonValue &entry : entries) {
        throwIfStopped(stop);
        writeText(sidecarOf(entry[u"file"].toString()), jsonText(entry, JsonStyle::Pretty));
    }
}

QString ExportFolder::finish(const QJsonArray &entries, const std::stop_token &stop)
{
    if (!m_pack.isEmpty()) {
        const QJsonObject manifest{{u"pack"_s, m_pack}, {u"createdAt"_s, isoText(Date::now())}, {u"items"_s, entries}};
        const QByteArray text = jsonText(manifest, JsonStyle::Pretty);
        writeText(u"manifest.json"_s, text);
        if (m_options.includeProvenance && text.size() > largestDocument)
            writeSidecars(entries, stop);
    }
    // Everything has to be on the disk before the folder is finished. The check after it is the
    // last chance to stop.
    m_folder->contents().syncAll();
    throwIfStopped(stop);
    return Folder(m_destination).absolute(m_folder->finish());
}
