/*
 * Drives the export sheet from opening to result. presentExport puts all choices back to their
 * defaults and opens it, and startExport turns them into ExportOptions for the exporter, whose
 * folder becomes the result. Nearly all state is announced through changed, while the running
 * count goes through progressChanged. Cancelling a running export leaves the sheet open, so that
 * the message about it can be seen there.
 */
#include "reports/export_view_model.h"

#include "base/text.h"
#include "shell/file_chooser.h"
#include "shell/sheets.h"
#include "ui/file_manager.h"

#include <QDir>

#include <algorithm>

ExportViewModel::ExportViewModel(const Shell &shell)
    : m_shell(shell)
    , m_exporter(shell.store)
{
    connect(&m_exporter, &MediaExporter::completedChanged, this, &ExportViewModel::progressChanged);
    connect(this, &ViewModel::busyChanged, this, &ExportViewModel::changed);
    // The exporter sets its count back to 0 without a signal, so the progress has to be read again
    // when an export begins.
    connect(this, &ViewModel::busyChanged, this, &ExportViewModel::progressChanged);
    shell.sheets.add({"Reports/ExportView", this});
}

// Each time the sheet begins anew, so that nobody gives private notes away by what was chosen for somebody else.
void ExportViewModel::presentExport(const QList<QUuid> &assetIDs)
{
    // A request during an export is dropped before anything is touched, so the sheet keeps the
    // items and choices of the one that runs.
    if (assetIDs.isEmpty() || m_shell.store.exporting())
        return;
    m_open = true;
    m_assetIDs = assetIDs;
    // An item without a record counts as one that can't be converted.
    m_convertible = std::ranges::all_of(assetIDs, [this](const QUuid &id) {
        const Asset *asset = m_shell.store.tables().assets.record(id);
        return asset && asset->type() == MediaType::image;
    });
    m_format = ExportFormat::original;
    m_resize = false;
    m_edge = u"2048"_s;
    m_asPack = false;
    m_packName.clear();
    m_includeProvenance = false;
    m_destination.clear();
    m_result.clear();
    dismissError();
    Q_EMIT changed();
}

void ExportViewModel::chooseFolder()
{
    m_shell.files.chooseFolder({u"Choose a destination"_s, u"Choose"_s}, [this](const QString &folder) {
        m_destination = folder;
        Q_EMIT changed();
    });
}

// Its own sentence, since a view model tells nothing of what was called off.
static QCoro::Task<QString> toldWhenCancelled(QCoro::Task<QString> exporting)
{
    // Other errors pass through unchanged. exportItems throws only after its tidying, so the
    // message comes when the folder has been dealt with.
    try {
        co_return co_await exporting;
    } catch (const Cancelled &) {
        throw PeloraError(u"Export cancelled. No export folder was created."_s);
    }
}

void ExportViewModel::startExport()
{
    if (!isReady())
        return;
    ExportOptions options{.format = m_format, .includeProvenance = m_includeProvenance};
    // Resizing may still be on from an earlier choice: after PNG with 4096 and then Original
    // again, longestEdge stays unset.
    if (isConverting() && m_resize)
        options.longestEdge = m_edge.toInt();
    // Without a pack the name stays unset, even if one was typed before, since an empty name isn't
    // the same as none.
    if (m_asPack)
        options.packName = m_packName;
    run(toldWhenCancelled(m_exporter.exportItems(m_assetIDs, m_destination, options)), [this](const QString &folder) {
        m_result = folder;
        Q_EMIT changed();
    });
}

void ExportViewModel::cancel()
{
    // This only asks for the end. The sheet stays busy until the exporter has tidied up, and a
    // later call closes it.
    if (busy())
        return m_exporter.cancel();
    m_open = false;
    Q_EMIT changed();
}

void ExportViewModel::reveal() const
{
    showInFiles(m_result);
}

void ExportViewModel::setFormat(const QString &format)
{
    // Text that names no format keeps the current one.
    m_format = fromRawText<ExportFormat>(format).value_or(m_format);
    Q_EMIT changed();
}

QString ExportViewModel::title() const
{
    return u"Export "_s + counted(m_assetIDs.size(), u"item"_s);
}

QList<ChipChoice> ExportViewModel::formats() const
{
    QList<ChipChoice> formats;
    for (const ExportFormat format : {ExportFormat::original, ExportFormat::png, ExportFormat::jpeg})
        formats.append({rawText(format), rawText(format)});
    return formats;
}

QList<ChipChoice> ExportViewModel::edges() const
{
    // The first text of a choice is what m_edge holds, so it must be a plain number for toInt.
    return {{u"1024"_s, u"1024 px"_s}, {u"2048"_s, u"2048 px"_s}, {u"4096"_s, u"4096 px"_s}};
}

QString ExportViewModel::privacy() const
{
    if (m_includeProvenance) {
        return u"Includes prompts, model settings, notes and reference IDs. Reference files are not copied unless selected too. "
               "Use Copy to Workspace for referenced media and history."_s;
    }
    return u"Original files retain their embedded metadata. Converted copies omit source EXIF/GPS metadata."_s;
}

QString ExportViewModel::destinationName() const
{
    if (m_destination.isEmpty())
        return u"Choose a destination"_s;
    // The root folder has no name of its own, so its whole path is shown.
    const QString name = QDir(m_destination).dirName();
    return name.isEmpty() ? m_destination : name;
}

bool ExportViewModel::isReady() const
{
    return m_open && !busy() && !m_destination.isEmpty() && !(m_asPack && m_packName.trimmed().isEmpty());
}

QString ExportViewModel::progressText() const
{
    return u"Exporting %1 of %2"_s.arg(m_exporter.completed()).arg(m_assetIDs.size());
}
