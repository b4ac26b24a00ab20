#include "app/library_commands.h"

#include "app/edit_focus.h"

#include <QGuiApplication>
#include <QQuickItem>

LibraryCommands::LibraryCommands(Services &services, Alerts &alerts, AppBus &bus, WorkspaceChooser &chooser, BackupPanel &backup,
    LibraryView &library, ProjectSheet &sheet)
    : m_services(services)
    , m_alerts(alerts)
    , m_bus(bus)
    , m_chooser(chooser)
    , m_backup(backup)
    , m_library(library)
    , m_sheet(sheet)
{
    alerts.follow(*this);
}

QList<Choice> LibraryCommands::file()
{
    return {
        inLibrary(newProject()),
        inLibrary(importMedia()),
        inLibrary(importFolder()),
        {},
        showSettings(),
        {},
        {.title = QStringLiteral("Quit"), .action = [] { QCoreApplication::quit(); }, .keys = QStringLiteral("Ctrl+Q")},
    };
}

// Before the welcome panel there is nothing that it could do.
Choice LibraryCommands::inLibrary(Choice command) const
{
    command.enabled = m_chooser.hasWorkspace();
    return command;
}

Choice LibraryCommands::newProject()
{
    return {
        .title = QStringLiteral("New Project…"), .action = [this] { m_sheet.openForNew(); }, .keys = QStringLiteral("Ctrl+N")};
}

Choice LibraryCommands::importMedia()
{
    return {.title = QStringLiteral("Import Media…"),
        .action = [this] { Q_EMIT m_bus.peloraImport(false); },
        .keys = QStringLiteral("Ctrl+I")};
}

// Panels choose either files or folders.
Choice LibraryCommands::importFolder()
{
    return {.title = QStringLiteral("Import Folder…"), .action = [this] { Q_EMIT m_bus.peloraImport(true); }};
}

Choice LibraryCommands::showSettings()
{
    return {.title = QStringLiteral("Settings…"),
        .action = [this] { Q_EMIT m_bus.peloraSettings(); },
        .keys = QStringLiteral("Ctrl+,")};
}

// While someone types, these commands are about their text, which has a history of its own.
QList<Choice> LibraryCommands::edit()
{
    QQuickItem *text = focusedText();
    const auto explain = [this] {
        m_alerts.ask({QStringLiteral("Undo and Redo"),
            QStringLiteral(
                "Text fields use their own editing history. Library Undo covers local edits, imports, copies, moves, curation, "
                "references, contact sheets and project changes. Imported/copied items go to Trash on Undo. History is kept for "
                "this session and workspace, up to 100 actions and 16 MB. It pauses during generation, import, export and "
                "backup. Purchases, provider generations and Empty Trash cannot be undone."),
            {{.title = QStringLiteral("OK"), .action = [] {}}}});
    };
    return {
        {.title = QStringLiteral("About Undo and Redo…"), .action = explain},
        {},
        step(false, text),
        step(true, text),
        {},
        forText(QStringLiteral("Cut"), QStringLiteral("Ctrl+X"), "cut", text),
        forText(QStringLiteral("Copy"), QStringLiteral("Ctrl+C"), "copy", text),
        forText(QStringLiteral("Paste"), QStringLiteral("Ctrl+V"), "paste", text),
    };
}

Choice LibraryCommands::step(bool redo, QQuickItem *text)
{
    const QString title = redo ? QStringLiteral("Redo") : QStringLiteral("Undo");
    const QString keys = redo ? QStringLiteral("Ctrl+Shift+Z") : QStringLiteral("Ctrl+Z");
    if (text) {
        Choice choice = forText(title, keys, redo ? "redo" : "undo", text);
        choice.enabled = text->property(redo ? "canRedo" : "canUndo").toBool();
        return choice;
    }
    QString name;
    if (const auto &library = m_services.store.library()) {
        const auto &steps = redo ? library->history().redo() : library->history().undo();
        name = steps.empty() ? QString() : u' ' + steps.back().name;
    }
    return {.title = title + name,
        .action = [this, redo] { run(m_services.undo.applyHistory(redo)); },
        .enabled = redo ? m_services.undo.canRedoLibrary() : m_services.undo.canUndoLibrary(),
        .keys = keys};
}

Choice LibraryCommands::forText(const QString &title, const QString &keys, const char *method, QQuickItem *text)
{
    return {.title = title,
        .action = [=, text = QPointer(text)] { QMetaObject::invokeMethod(text, method); },
        .enabled = text != nullptr,
        .keys = keys};
}

QList<Choice> LibraryCommands::workspace()
{
    const Choice search{.title = QStringLiteral("Search Media"),
        .action = [this] { Q_EMIT m_bus.peloraSearch(); },
        .keys = QStringLiteral("Ctrl+F")};
    const Choice tab = m_library.gallery();
    const Choice gallery{.title = tab.title, .action = tab.action, .keys = tab.keys};
    return {inLibrary(search), {}, inLibrary(gallery), {}, m_chooser.openAnother(), m_chooser.openRecent()};
}

QList<Choice> LibraryCommands::aboutWorkspace()
{
    const auto reveal = [this] { m_chooser.revealWorkspace(); };
    QList<Choice> choices{importMedia(), importFolder(), newProject(), m_backup.command(), {},
        {.title = QStringLiteral("Reveal Workspace in Files"), .action = reveal}, m_chooser.openAnother(), m_chooser.openRecent(),
        {}, showSettings()};
    for (Choice &choice : choices)
        choice.keys.clear(); // the menu bar tells them
    return choices;
}

QStringList LibraryCommands::shortcuts()
{
    QStringList shortcuts;
    for (const Choice &command : all()) {
        if (!command.keys.isEmpty())
            shortcuts.append(command.keys);
    }
    return shortcuts;
}

void LibraryCommands::press(const QString &shortcut)
{
    for (const Choice &command : all()) {
        if (command.keys == shortcut && command.enabled)
            return command.choose();
    }
}
