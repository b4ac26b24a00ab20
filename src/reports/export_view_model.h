/*
 * Holds the state of the export sheet and offers it to QML. Properties bound straight to a member
 * are written by QML and announce themselves through changed, while the format goes through
 * setFormat, since its text has to be turned into an enum value. What is derived, such as ready or
 * converting, is computed when read, so whatever alters a member in C++ must emit changed
 * afterwards. The exporter is a member and lives as long as the sheet does.
 */
#pragma once

#include "reports/media_exporter.h"
#include "shell/shell.h"
#include "ui/choice_chip.h"
#include "ui/view_model.h"

// The sheet in which the user exports items. It is busy while that lasts, and then tells where they are.
class ExportViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool convertible MEMBER m_convertible NOTIFY changed) // there is nothing but pictures

    // What the user chooses
    Q_PROPERTY(QList<ChipChoice> formats READ formats CONSTANT)
    Q_PROPERTY(QString format READ format WRITE setFormat NOTIFY changed)
    Q_PROPERTY(bool converting READ isConverting NOTIFY changed)
    Q_PROPERTY(bool jpeg READ isJpeg NOTIFY changed)
    Q_PROPERTY(bool resize MEMBER m_resize NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> edges READ edges CONSTANT)
    Q_PROPERTY(QString edge MEMBER m_edge NOTIFY changed)
    Q_PROPERTY(bool asPack MEMBER m_asPack NOTIFY changed)
    Q_PROPERTY(QString packName MEMBER m_packName NOTIFY changed)
    Q_PROPERTY(bool includeProvenance MEMBER m_includeProvenance NOTIFY changed)
    Q_PROPERTY(QString privacy READ privacy NOTIFY changed) // what that means
    Q_PROPERTY(QString destination MEMBER m_destination NOTIFY changed)
    Q_PROPERTY(QString destinationName READ destinationName NOTIFY changed)

    Q_PROPERTY(bool ready READ isReady NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged) // from 0 to 1
    Q_PROPERTY(QString progressText READ progressText NOTIFY progressChanged)
    Q_PROPERTY(QString result MEMBER m_result NOTIFY changed) // the folder that was made; empty until then

public:
    explicit ExportViewModel(const Shell &shell);

    void presentExport(const QList<QUuid> &assetIDs);
    Q_INVOKABLE void chooseFolder();
    // Does nothing unless isReady() holds.
    Q_INVOKABLE void startExport();
    Q_INVOKABLE void cancel(); // ends the export if one runs, and closes the sheet otherwise
    Q_INVOKABLE void reveal() const;

    bool isOpen() const { return m_open; }
    QString title() const;
    QList<ChipChoice> formats() const;
    QString format() const { return rawText(m_format); }
    void setFormat(const QString &format);
    bool isConverting() const { return m_format != ExportFormat::original; }
    bool isJpeg() const { return m_format == ExportFormat::jpeg; }
    QList<ChipChoice> edges() const;
    QString privacy() const;
    QString destinationName() const;
    bool isReady() const;
    // Without items it divides by 1 instead of 0. With 3 of 12 items written it gives 0.25.
    double progress() const { return double(m_exporter.completed()) / double(std::max<qsizetype>(m_assetIDs.size(), 1)); }
    QString progressText() const;

Q_SIGNALS:
    void changed();
    // Kept apart from changed, so that an item written doesn't make QML read all the choices
    // again.
    void progressChanged();

private:
    // A reference, so the shell must outlive the sheet.
    const Shell &m_shell;
    MediaExporter m_exporter;
    // Stays true during an export and after it, until cancel() is called while nothing runs.
    bool m_open = false;
    QList<QUuid> m_assetIDs;
    bool m_convertible = true;
    ExportFormat m_format = ExportFormat::original;
    bool m_resize = false;
    // Digits as text, matching one of edges(). It counts only when a converted format and resizing
    // are both chosen.
    QString m_edge;
    bool m_asPack = false;
    QString m_packName;
    bool m_includeProvenance = false;
    QString m_destination;
    // Set only when an export succeeds, and cleared when the sheet is presented again.
    QString m_result;
};
