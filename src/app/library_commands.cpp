/*
 * Registers menu entries as functions that build a Choice, so that title, action and enabled state
 * follow the focus and the history at the time of the call. Cut, Copy, Paste, Undo and Redo first
 * look for a text with the keyboard and invoke its own methods by name; all but Cut otherwise act
 * on the library. The shell and the undo service are held by reference and must outlive this
 * object.
 */
#include "app/library_commands.h"

#include "intake/library_clipboard.h"
#include "shell/alerts.h"
#include "shell/commands.h"
#include "shell/pages.h"
#include "store/lookups.h"
#include "store/workspace_state.h"
#include "ui/edit_focus.h"

#include <QGuiApplication>
#include <QQuickItem>

// A command for the text that has the keyboard.
static Choice forText(const QString &title, const QString &keys, const char *method, QQuickItem *text = focusedField())
{
    // QPointer turns null if the text is destroyed before the action runs. The text defaults to
    // the focused editable one, and without it the entry is disabled.
    return {.title = title,
        .action = [=, text = QPointer(text)] { QMetaObject::invokeMethod(text, method); },
        .enabled = text != nullptr,
        .keys = keys};
}

LibraryCommands::LibraryCommands(const Shell &shell, Undo &undo)
    : m_shell(shell)
    , m_undo(undo)
{
    shell.alerts.follow(*this);
    const auto add = [&](MenuPlace place, const std::function<Choice()> &entry) {
        shell.commands.add(place, entry, Commands::Needs::nothing);
    };
    const auto settings = [this] {
        return Choice{.title = u"Settings…"_s, .action = [this] { m_shell.settingsTabs.show(); }, .keys = u"Ctrl+,"_s};
    };
    add(FileMenu::settings, settings);
    add(AboutWorkspaceMenu::settings, settings);
    add(FileMenu::quit,
        [] { return Choice{.title = u"Quit"_s, .action = [] { QCoreApplication::quit(); }, .keys = u"Ctrl+Q"_s}; });

    add(EditMenu::aboutUndo, [this] { return aboutHistory(); });
    add(EditMenu::undo, [this] { return step(HistoryAction::undo); });
    add(EditMenu::redo, [this] { return step(HistoryAction::redo); });
    // Cut has no meaning for items here, so without an editable text it is disabled.
    add(EditMenu::cut, [] { return forText(u"Cut"_s, u"Ctrl+X"_s, "cut"); });
    add(EditMenu::copy, [this] { return copy(); });
    add(EditMenu::paste, [this] { return paste(); });
}

Choice LibraryCommands::aboutHistory()
{
    const auto explain = [this] {
        m_shell.alerts.ask({u"Undo and Redo"_s,
            u"Text fields use their own editing history. Library Undo covers local edits, imports, copies, moves, curation, "
            "references, contact sheets and project changes. Imported/copied items go to Trash on Undo. History is kept for "
            "this session and workspace, up to 100 actions and 16 MB. It pauses during generation, import, export and "
            "backup. Purchases, provider generations and Empty Trash cannot be undone."_s,
            {{.title = u"OK"_s, .action = [] {}}}});
    };
    return {.title = u"About Undo and Redo…"_s, .action = explain};
}

// Of a text that has the keyboard, or else of the selected items.
Choice LibraryCommands::copy()
{
    const QString title = u"Copy"_s;
    const QString keys = u"Ctrl+C"_s;
    // Asks for focusedText(), not focusedField(), because text that can't be changed can still be
    // copied.
    if (QQuickItem *text = focusedText())
        return forText(title, keys, "copy", text);
    const auto copyItems = [this] {
        QList<QUuid> ids;
        for (const Asset *asset : assets(m_shell.store.tables(), m_shell.state.selection()))
            ids.append(asset->id);
        m_shell.clipboard.copyItems(ids);
    };
    return {.title = title, .action = copyItems, .keys = keys};
}

Choice LibraryCommands::paste()
{
    const QString title = u"Paste"_s;
    const QString keys = u"Ctrl+V"_s;
    // Read-only text also takes this branch. forText() then looks for an editable field and finds
    // none, so Paste is disabled instead of adding media while a text has the keyboard.
    if (focusedText())
        return forText(title, keys, "paste");
    const auto pasteMedia = [this] {
        const Place &place = m_shell.state.filter().location;
        // Checked when the action runs, as the location may have changed since the entry was
        // built; in the trash, pasting does nothing.
        if (place != Place::trash)
            m_shell.clipboard.pasteMedia(place.projectID());
    };
    return {.title = title, .action = pasteMedia, .keys = keys};
}

// While someone types, Undo and Redo are about their text, which has a history of its own.
Choice LibraryCommands::step(HistoryAction action)
{
    const bool redo = action == HistoryAction::redo;
    const QString title = redo ? u"Redo"_s : u"Undo"_s;
    const QString keys = redo ? u"Ctrl+Shift+Z"_s : u"Ctrl+Z"_s;
    if (const QQuickItem *text = focusedField()) {
        Choice choice = forText(title, keys, redo ? "redo" : "undo");
        // forText() enables the entry for any editable text, but here the text's own history
        // decides.
        choice.enabled = text->property(redo ? "canRedo" : "canUndo").toBool();
        return choice;
    }
    QString name;
    if (const auto &library = m_shell.store.library()) {
        const auto &steps = redo ? library->history().redo() : library->history().undo();
        // The last step in the list names the entry: a step called Rename gives Undo Rename.
        // Without a library or steps the bare title remains.
        name = steps.empty() ? QString() : u' ' + steps.back().name;
    }
    return {.title = title + name,
        .action = [this, action] { run(m_undo.applyHistory(action)); },
        .enabled = redo ? m_undo.canRedoLibrary() : m_undo.canUndoLibrary(),
        .keys = keys};
}
