/*
 * Keeps the register of screens by folder and brings the application to the states that are
 * photographed. The sample library is made once next to the executable. Screens then work on a
 * copy in the home directory, so what they change never reaches the original. The other helpers
 * open a window, find one or click in one, and return it.
 */
#include "support/shots/screens.h"

#include "support/sample_library.h"
#include "support/waited.h"

#include <QDir>
#include <QGuiApplication>
#include <QProcess>
#include <QThreadPool>

#include <stdexcept>

static QMap<QString, QList<ScreenShot>> &known()
{
    // Made at the first call, so constants of type Screens in other source files can register
    // before main, in whatever order they are initialised.
    static QMap<QString, QList<ScreenShot>> screens;
    return screens;
}

Screens::Screens(const char *folder, std::initializer_list<ScreenShot> shots)
{
    // A second registration under the same folder name replaces the first.
    known().insert(QLatin1String(folder), shots);
}

const QMap<QString, QList<ScreenShot>> &Screens::byFolder()
{
    return known();
}

void openWorkspace(Session &session, const QString &folder)
{
    qputenv("PELORA_WORKSPACE", folder.toUtf8()); // or it would warn of the temporary folder
    waited(session.services().workspaces.restoreLastWorkspace());
    // The variable is there for this one call, so later code and child processes don't inherit it.
    qunsetenv("PELORA_WORKSPACE");
}

static QString sampleLibrary()
{
    return QCoreApplication::applicationDirPath() + u"/sample-library"_s;
}

void makeLibrary()
{
    // What an earlier run left must go first, or its files could mix with the new ones.
    QDir(sampleLibrary()).removeRecursively();
    makeSampleLibrary(sampleLibrary());
}

QQuickWindow *library(Session &session)
{
    // A session that already has a library open keeps it, with what was done to it.
    if (!session.services().store.library()) {
        const QString workspace = QDir::home().filePath(u"Pelora"_s);
        QThreadPool::globalInstance()->waitForDone(); // the screen before this one may still be saving there
        // If the folder still existed, cp would put the copy inside it, not in its place.
        QDir(workspace).removeRecursively();
        if (QProcess::execute(u"cp"_s, {u"-a"_s, sampleLibrary(), workspace}) != 0)
            throw std::runtime_error("The sample library is missing: scripts/shots makes it.");
        openWorkspace(session, workspace);
    }
    session.root().pages()->changeLocation(Place::all);
    return session.window();
}

QQuickWindow *newLibrary(Session &session)
{
    WindowDriver(*session.window()).click(u"Start in Pictures › Pelora"_s);
    WindowDriver(*session.window()).item(u"Inbox"_s);
    return session.window();
}

QQuickWindow *windowTitled(const char *title)
{
    for (QWindow *window : QGuiApplication::topLevelWindows()) {
        // Hidden windows are passed over, even with the right title. A visible one that isn't a
        // QQuickWindow comes back as null.
        if (window->isVisible() && window->title() == QLatin1String(title))
            return qobject_cast<QQuickWindow *>(window);
    }
    throw std::runtime_error("There is no window \"" + std::string(title) + "\".");
}

QQuickWindow *page(Session &session, const char *file)
{
    QQuickWindow *window = session.open(QUrl(u"qrc:/Pelora/Shots/%1"_s.arg(QLatin1String(file))));
    window->show();
    window->requestActivate();
    return window;
}

std::function<QQuickWindow *(Session &)> afterClick(QQuickWindow *(*open)(Session &), const char *name, Qt::MouseButton button)
{
    // The captures are copies because the function runs after this one has returned. Of the name
    // only the pointer is copied, so the text must live on, as a literal does.
    return [=](Session &session) {
        QQuickWindow *window = open(session);
        const WindowDriver hand(*window);
        // Menus open where the real pointer is.
        const QQuickItem &item = hand.item(QString::fromUtf8(name));
        // The pointer goes to the middle of the item before the click: (50, 20) in an item of 100
        // x 40, mapped to the scene and then to the screen.
        QCursor::setPos(window->mapToGlobal(item.mapToScene({item.width() / 2, item.height() / 2}).toPoint()));
        hand.click(QString::fromUtf8(name), button);
        return window;
    };
}
