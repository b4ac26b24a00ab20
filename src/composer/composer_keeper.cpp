/*
 * Saves the composer in the open workspace and takes it up again when another workspace opens.
 * Changes of the state start a timer that ends in keep(), which compares the present form with the
 * last one handed over. Leaving, a change in the store's opening and destruction call keep()
 * without waiting. begin() loads the form and makes it the new basis of that comparison.
 */
#include "composer/composer_keeper.h"

#include "base/json.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "store/unfinished_prompt.h"
#include "store/workspace_state.h"

ComposerKeeper::ComposerKeeper(const Shell &shell, ComposerState &state)
    : m_shell(shell)
    , m_state(state)
{
    // What is being written is on disk two seconds later, however long the user goes on writing.
    m_pause.setSingleShot(true);
    m_pause.setInterval(2000);
    connect(&m_pause, &QTimer::timeout, this, &ComposerKeeper::keep);
    const auto follow = [this] {
        if (!m_pause.isActive())
            m_pause.start();
    };
    for (const auto changed : {&ComposerState::textChanged, &ComposerState::improvementsChanged, &ComposerState::requestChanged,
             &ComposerState::projectChanged, &ComposerState::seedChanged})
        connect(&state, changed, this, follow);
    connect(&state.models(), &ChosenModels::changed, this, follow);

    connect(&shell.store, &LibraryStore::openingChanged, this, &ComposerKeeper::keep);
    shell.unfinishedPrompt.beforeLeaving = [this] { keep(); };
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &ComposerKeeper::begin);
    begin();
}

ComposerKeeper::~ComposerKeeper()
{
    keep();
    // The hook captures this object, so it must not stay behind when the object goes.
    m_shell.unfinishedPrompt.beforeLeaving = [] {};
}

void ComposerKeeper::begin()
{
    const std::shared_ptr<Library> library = m_shell.store.library();
    if (library == m_library.lock()) // none is open, or its folder got another name
        return;
    // Held weakly, so the keeper doesn't prolong the library's life and keep() can tell that it
    // has gone.
    m_library = library;
    m_state.setMode(ComposerMode::generation);
    m_state.reset();
    m_state.setProjectID(m_shell.state.filter().location.projectID());
    if (const auto &kept = m_shell.unfinishedPrompt.keptComposer()) {
        const auto isUsable = [&](const QUuid &id) { return isLive(library->tables().assets.record(id)); };
        const auto isProject = [&](const QUuid &id) { return library->tables().projects.record(id) != nullptr; };
        m_state.restore(*kept, isUsable, isProject);
    }
    // Resetting and restoring may have started the timer. With the result taken as already kept
    // and the timer stopped, what was just loaded isn't written back.
    m_kept = form();
    m_pause.stop();
}

void ComposerKeeper::keep()
{
    m_pause.stop();
    if (m_library.expired())
        return;
    const SavedComposer now = form();
    // An unchanged form is skipped, unless an issue stands: then it is handed over again.
    if (now == m_kept && m_shell.unfinishedPrompt.issue().isEmpty())
        return;
    m_kept = now;
    m_shell.unfinishedPrompt.keepComposer(now);
}

// A request that can't be written must not cost the text.
SavedComposer ComposerKeeper::form() const
{
    try {
        return m_state.saved();
    } catch (const JsonError &) {
        // Everything but the text comes from the form handed over last.
        SavedComposer form = m_kept;
        form.text = m_state.text();
        return form;
    }
}
