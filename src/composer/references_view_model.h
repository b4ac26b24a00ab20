#pragma once

#include "composer/reference_attachments.h"
#include "composer/reference_chips.h"
#include "composer/reference_name_view_model.h"
#include "gallery/media_chooser_model.h"
#include "references/saved_reference_browser_view_model.h"
#include "shell/part.h"
#include "ui/choice_chip.h"

// What the prompt bar shows of attached images, and the ways to attach them.
class ReferencesViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool importing READ isImporting NOTIFY importingChanged)
    Q_PROPERTY(QString attachedCount READ attachedCount NOTIFY requestChanged)
    Q_PROPERTY(QString warning READ warning NOTIFY requestChanged) // that a chosen model takes no images; else empty
    Q_PROPERTY(QString importTip READ importTip NOTIFY placeChanged)
    Q_PROPERTY(QList<ChipChoice> sources READ sources NOTIFY placeChanged)
    Q_PROPERTY(QString source READ source WRITE setSource NOTIFY placeChanged) // "gallery", or which saved references
    Q_PROPERTY(bool anyAttached READ isAnyAttached NOTIFY requestChanged)

public:
    ReferencesViewModel(const Shell &shell, ComposerState &state, ReferenceAttachments &attachments, const GalleryModel &items);

    bool isImporting() const { return m_state.importingReferences(); }
    QString attachedCount() const;
    QString warning() const;
    QString importTip() const;

    QList<ChipChoice> sources() const; // from where images can be attached
    QString source() const { return m_source; }
    void setSource(const QString &source);

    bool isAnyAttached() const { return !m_state.request().referenceIDs.isEmpty(); }
    Q_INVOKABLE void saveAttached(); // begins a saved reference of the attached images
    Q_INVOKABLE void chooseFiles();
    // Files dropped onto the prompt bar. False when it doesn't take them now.
    Q_INVOKABLE bool drop(const QList<QUrl> &files);

Q_SIGNALS:
    void importingChanged();
    void requestChanged();
    void placeChanged();
    void left(); // the panel has done what it was opened for

private:
    const Project *project() const; // where new images go; none: to the Inbox
    void followSource();

    const Shell &m_shell;
    ComposerState &m_state;
    ReferenceAttachments &m_attachments;
    const GalleryModel &m_items;
    QString m_source = u"gallery"_s;
    PART(MediaChooserModel, gallery, m_shell.store, m_items, {.title = u"Reference images"_s, .imagesOnly = true})
    PART(ReferenceChips, chips, m_shell, m_state)
    PART(ReferenceNameViewModel, naming, m_shell.store, m_state)
    PART(SavedReferenceBrowserViewModel, saved, m_shell, [this](const QUuid &referenceID) {
        m_attachments.attachMentioned(referenceID);
        Q_EMIT left();
    })
};
