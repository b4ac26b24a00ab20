#include "app/library_commands.h"

#include "app/edit_focus.h"
#include "store/lookups.h"

#include <QGuiApplication>
#include <QQuickItem>

// A command for the text that has the keyboard.
static Choice forText(const QString &title, const QString &keys, const char *method, QQuickItem *text = focusedField())
{
    return {.title = title,
        .action = [=, text = QPointer(text)] { QMetaObject::invokeMethod(text, method); },
        .enabled = text != nullptr,
        .keys = keys};
}

LibraryCommands::LibraryCommands(Services &services)
    : m_services(services)
{
    services.alerts.follow(*this);
    const auto add = [&](Commands::Menu menu, int rank, const std::function<Choice()> &entry) {
        services.commands.add(menu, rank, entry, Commands::Needs::nothing);
    };
    const auto settings = [this] {
        return Choice{.title = QStringLiteral("Settings…"),
            .action = [this] { m_services.settingsTabs.show(); },
            .keys = QStringLiteral("Ctrl+,")};
    };
    add(Commands::File, 800, settings);
    add(Commands::AboutWorkspace, 800, settings);
    add(Commands::File, 900, [] {
        return Choice{
            .title = QStringLiteral("Quit"), .action = [] { QCoreApplication::quit(); }, .keys = QStringLiteral("Ctrl+Q")};
    });

    add(Commands::Edit, 10, [this] { return aboutHistory(); });
    add(Commands::Edit, 110, [this] { return step(false); });
    add(Commands::Edit, 120, [this] { return step(true); });
    add(Commands::Edit, 210, [] { return forText(QStringLiteral("Cut"), QStringLiteral("Ctrl+X"), "cut"); });
    add(Commands::Edit, 220, [this] { return copy(); });
    add(Commands::Edit, 230, [this] { return paste(); });
}

Choice LibraryCommands::aboutHistory()
{
    const auto explain = [this] {
        m_services.alerts.ask({QStringLiteral("Undo and Redo"),
            QStringLiteral(
                "Text fields use their own editing history. Library Undo covers local edits, imports, copies, moves, curation, "
                "references, contact sheets and project changes. Imported/copied items go to Trash on Undo. History is kept for "
                "this session and workspace, up to 100 actions and 16 MB. It pauses during generation, import, export and "
                "backup. Purchases, provider generations and Empty Trash cannot be undone."),
            {{.title = QStringLiteral("OK"), .action = [] {}}}});
    };
    return {.title = QStringLiteral("About Undo and Redo…"), .action = explain};
}

// Of a text that has the keyboard, or else of the selected items.
Choice LibraryCommands::copy()
{
    const QString title = QStringLiteral("Copy");
    const QString keys = QStringLiteral("Ctrl+C");
    if (QQuickItem *text = focusedText())
        return forText(title, keys, "copy", text);
    const auto copyItems = [this] {
        QList<QUuid> ids;
        for (const Asset *asset : assets(m_services.store.tables(), m_services.state.selection()))
            ids.append(asset->id);
        m_services.clipboard.copyItems(ids);
    };
    return {.title = title, .action = copyItems, .keys = keys};
}

Choice LibraryCommands::paste()
{
    const QString title = QStringLiteral("Paste");
    const QString keys = QStringLiteral("Ctrl+V");
    if (focusedText())
        return forText(title, keys, "paste");
    const auto pasteMedia = [this] {
        const Place &place = m_services.state.filter().location;
        if (place != Place::trash)
            m_services.clipboard.pasteMedia(place.projectID());
    };
    return {.title = title, .action = pasteMedia, .keys = keys};
}

// While someone types, Undo and Redo are about their text, which has a history of its own.
Choice LibraryCommands::step(bool redo)
{
    const QString title = redo ? QStringLiteral("Redo") : QStringLiteral("Undo");
    const QString keys = redo ? QStringLiteral("Ctrl+Shift+Z") : QStringLiteral("Ctrl+Z");
    if (const QQuickItem *text = focusedField()) {
        Choice choice = forText(title, keys, redo ? "redo" : "undo");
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
