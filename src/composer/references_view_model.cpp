/*
 * Runs the panel that offers images to attach: the gallery, saved references, and files that are
 * chosen or dropped. Gallery ticks are written to the request and the request sets the ticks,
 * while files are handed to ReferenceAttachments. The chosen source passes through followSource(),
 * which also runs when the project or the table of projects changes, so that a source without its
 * project is given up.
 */
#include "composer/references_view_model.h"

#include "model/file_types.h"
#include "shell/file_chooser.h"

ReferencesViewModel::ReferencesViewModel(
    const Shell &shell, ComposerState &state, ReferenceAttachments &attachments, const GalleryModel &items)
    : m_shell(shell)
    , m_state(state)
    , m_attachments(attachments)
    , m_items(items)
{
    connect(&state, &ComposerState::importingReferencesChanged, this, &ReferencesViewModel::importingChanged);
    // The warning depends on the chosen models, although the request itself is the same.
    connect(&state.models(), &ChosenModels::changed, this, &ReferencesViewModel::requestChanged);
    connect(&state, &ComposerState::projectChanged, this, &ReferencesViewModel::followSource);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::projects)
            followSource();
    });
    connect(&shell.savedReferences, &SavedReferences::draftChanged, this, &ReferencesViewModel::left);
    connect(&m_saved, &SavedReferenceBrowserViewModel::listingChanged, this, [this] { m_saved.setSearch({}); });
    connect(&state, &ComposerState::requestChanged, this, [this] {
        // Images attached or removed elsewhere, such as by a chip's menu, get their ticks right
        // here.
        m_gallery.setTicked(m_state.request().referenceIDs);
        Q_EMIT requestChanged();
    });
    // The other direction: the ticked images replace the whole list in the request.
    connect(&m_gallery, &MediaChooserModel::tickedByUser, this, [this](const QList<QUuid> &assetIDs) {
        m_state.edit([&](GenerationRequest &request) { request.referenceIDs = assetIDs; });
    });
}

QString ReferencesViewModel::attachedCount() const
{
    return u"%1 of 8 attached"_s.arg(m_state.request().referenceIDs.size());
}

QString ReferencesViewModel::warning() const
{
    if (m_state.models().takeReferences())
        return {};
    // One model is meant if either count is below 2: with three selected but one chosen, the text
    // is in the singular.
    return m_state.models().selectedModels().size() < 2 || m_state.models().chosenModels().size() < 2
        ? u"The chosen model takes text only."_s
        : u"One or more of the chosen models take text only."_s;
}

const Project *ReferencesViewModel::project() const
{
    // Without a project a null ID is looked up. Callers take a null result as the Inbox, or as no
    // project source.
    return m_shell.store.tables().projects.record(m_state.projectID().value_or(QUuid()));
}

QString ReferencesViewModel::importTip() const
{
    return u"Attach image files from your computer. They are saved in %1."_s.arg(project() ? project()->name : u"Inbox"_s);
}

// Named because the list of sources and the test in followSource() have to agree on them.
static constexpr QLatin1String ofGallery("gallery");
static constexpr QLatin1String ofProject("project");

QList<ChipChoice> ReferencesViewModel::sources() const
{
    QList<ChipChoice> sources{{ofGallery, u"Workspace Gallery"_s}};
    if (project())
        sources.append({ofProject, u"Project References"_s});
    return sources << ChipChoice{u"global"_s, u"Global References"_s};
}

void ReferencesViewModel::setSource(const QString &source)
{
    // Stored as asked and corrected in the next step: "project" without an open project ends up as
    // "gallery".
    m_source = source;
    followSource();
}

void ReferencesViewModel::followSource()
{
    if (m_source == ofProject && !project())
        m_source = ofGallery;
    // Comes after the correction, so that the scope fits the source that remains. The signal below
    // is sent even if the source is the same, since the project may be another one.
    m_saved.setScope({.ofProject = m_source == ofProject, .projectID = m_state.projectID()});
    Q_EMIT placeChanged();
}

void ReferencesViewModel::saveAttached()
{
    m_shell.savedReferences.setDraft(
        SavedReferenceDraft{.projectID = m_state.projectID(), .assetIDs = m_state.request().referenceIDs});
}

void ReferencesViewModel::chooseFiles()
{
    const QString attach = u"Attach References"_s;
    const QStringList kinds{u"Images (%1)"_s.arg(filePatterns(mediaExtensions(MediaType::image))), u"All files (*)"_s};
    m_shell.files.chooseFiles(
        {attach, attach, kinds}, [this](const QStringList &paths) { m_attachments.importReferences(paths); });
}

bool ReferencesViewModel::drop(const QList<QUrl> &files)
{
    QStringList paths;
    for (const QUrl &file : files) {
        // Links to other places are passed over: two files and a web address attach two files.
        if (file.isLocalFile())
            paths.append(file.toLocalFile());
    }
    // False tells the caller that the drop wasn't taken. A running import is tested here too, so
    // such a drop is declined without the error that importReferences() would report.
    if (paths.isEmpty() || isImporting() || m_state.mode() == ComposerMode::command)
        return false;
    m_attachments.importReferences(paths);
    return true;
}
