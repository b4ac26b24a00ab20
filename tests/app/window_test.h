/*
 * Gives tests a library window over a new, empty workspace, with short ways to drive the window
 * and to add items, and a helper that opens the settings window.
 */
#pragma once

#include "app/session.h"
#include "store/store_test.h"
#include "support/window_driver.h"

#include <QGuiApplication>
#include <QTest>

// Opens the settings window.
inline QQuickWindow &settingsOf(Session &session)
{
    session.showSettings();
    const QWindowList windows = QGuiApplication::topLevelWindows();
    // Found by its title among all top-level windows, so a new title has to be changed here too.
    return static_cast<QQuickWindow &>(**std::ranges::find(windows, u"Settings"_s, &QWindow::title));
}

// The library window with an empty workspace.
class WindowTest : public testing::Test {
protected:
    explicit WindowTest(const Outside &outside = {})
        : session(folder.filePath(u"settings"_s), outside)
    {
        // Opened before the window is shown, so that the tests begin in the library and not with
        // the choice of a workspace.
        waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
        session.showWindow();
    }

    WindowDriver hand() const { return WindowDriver(*session.window()); }
    bool vanishes(const QString &name) const { return hand().vanishes(name); }

    // Adds a picture record and its file, and returns the new id. The change runs before anything
    // is written, so a path set there is also where the file goes. The file holds its own path as
    // text, not a picture, which gives every numbered file different content.
    QUuid addItem(const std::function<void(Asset &)> &change = [](Asset &) {})
    {
        Asset asset(std::nullopt, MediaType::image, u"Inbox/imported/%1.png"_s.arg(++m_number), {}, {});
        change(asset);
        services.store.library()->workspace().write(asset.localFilePath, asset.localFilePath.toUtf8());
        return services.store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    // The id must belong to a record in the store, since the result is dereferenced at once.
    const Asset &item(const QUuid &id) const { return *services.store.tables().assets.record(id); }

    const WorkspaceFolder folder;
    Session session;
    Services &services = session.services();

private:
    int m_number = 0;
};
