#include "app/application.h"

#include "app/cursor_at_rest.h"
#include "app/memory_at_rest.h"
#include "app/session.h"
#include "app/signal_quit.h"
#include "app/single_instance.h"
#include "base/core_dumps.h"
#include "base/error.h"
#include "media/crash_marks.h"
#include "ui/compositions.h"
#include "ui/double_clicks.h"
#include "ui/key_repeats.h"
#include "ui/known_mouse.h"
#include "ui/text_clicks.h"

#include <QGuiApplication>
#include <QIcon>
#include <QScopeGuard>
#include <QSessionManager>
#include <QStandardPaths>
#include <QThreadPool>

#include <cstdio>
#include <cstdlib>

namespace {

// When Qt can't open the display it warns of the reason, and then aborts with a long text that guesses another.
void explainFailedStart(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    static QStringList reasons;
    if (type == QtFatalMsg) {
        const QString reason = reasons.isEmpty() ? message : reasons.join(u'\n');
        std::fprintf(stderr, "Pelora Studio can’t open its window: %s\n", qPrintable(reason));
        std::_Exit(1);
    }
    if (QByteArrayView(context.category).startsWith("qt.qpa."))
        reasons.append(message.trimmed());
    else
        std::fprintf(stderr, "%s\n", qPrintable(message));
}

void run(const Outside &outside, const QByteArray &activationToken)
{
    const QString settingsFolder = QStandardPaths::writableLocation(QStandardPaths::AppConfigLocation);
    const QString link = QCoreApplication::arguments().value(1); // that the user has opened
    SingleInstance instance(settingsFolder, link, activationToken);
    if (!instance.first())
        return;
    // A large library is still being closed when its window is gone, and a further start would find it in use. That start waits
    // for our place, but only for ten seconds, so we leave it in time.
    const auto closed = qScopeGuard([] { QThreadPool::globalInstance()->waitForDone(5000); });
    keepCrashMarks(settingsFolder + u"/unreadable-media"_s);
    const SignalQuit signalQuit;
    Session session(settingsFolder, outside);
    QObject::connect(&instance, &SingleInstance::called, &instance, [&session](const QString &next) {
        session.showWindow();
        session.openLink(next);
    });
    // The desktop wants to end the session. It waits for an answer, but not for a user to give one.
    QObject::connect(qGuiApp, &QGuiApplication::commitDataRequest, &instance, [&session](QSessionManager &desktop) {
        if (desktop.allowsInteraction() && !session.mayQuit())
            desktop.cancel();
    });
    session.start();
    session.openLink(link);
    QGuiApplication::exec();
}

} // namespace

static void showFailedStart(const QString &reason)
{
    const RenderLoop renderLoop;
    const PeloraTheme theme(QDBusConnection::sessionBus());
    QQmlApplicationEngine engine;
    engine.addImportPath(u":/"_s);
    engine.setInitialProperties({{u"reason"_s, reason}});
    engine.load(QUrl(u"qrc:/Pelora/App/FailedStart.qml"_s));
    if (!engine.rootObjects().isEmpty())
        QGuiApplication::exec();
}

// For whoever asks in a terminal, perhaps where there is no display.
static bool answer(int argc, char **argv)
{
    const QByteArrayView asked = argc == 2 ? argv[1] : "";
    if (asked == "--version")
        std::puts(qPrintable(RootViewModel::nameWithVersion()));
    else if (asked == "--help" || asked == "-h")
        std::puts("Usage: pelora-studio [--help | --version | pelora://link]\n"
                  "Opens the window of Pelora Studio with the workspace that was open last, or with the folder in "
                  "PELORA_WORKSPACE.");
    else
        return false;
    return true;
}

// GNOME gives it under its older name, which GTK takes out of the environment as it starts.
static QByteArray activationToken()
{
    const QByteArray token = qgetenv("XDG_ACTIVATION_TOKEN");
    return token.isEmpty() ? qgetenv("DESKTOP_STARTUP_ID") : token;
}

// GTK's would be larger than many a screen on Plasma with Wayland, with their buttons outside of it.
static bool hasPlasmasDialogs()
{
    const auto portal = u"xdg-desktop-portal/portals/kde.portal"_s;
    return qgetenv("XDG_CURRENT_DESKTOP") == "KDE" && !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY")
        && !QStandardPaths::locate(QStandardPaths::GenericDataLocation, portal).isEmpty();
}

int runApplication(int argc, char **argv, const std::function<Outside()> &outside)
{
    if (answer(argc, argv))
        return 0;
    preventCoreDumps();
    const QByteArray token = activationToken();
    // The desktop's own file dialogs, for us but not for the programs that we start.
    const bool chooseTheme = qEnvironmentVariableIsEmpty("QT_QPA_PLATFORMTHEME");
    if (chooseTheme)
        qputenv("QT_QPA_PLATFORMTHEME", hasPlasmasDialogs() ? "xdgdesktopportal" : "gtk3");
    const QtMessageHandler usual = qInstallMessageHandler(explainFailedStart);
    const QGuiApplication application(argc, argv);
    qInstallMessageHandler(usual);
    makeMouseKnown();
    const Compositions compositions;
    const TextClicks textClicks;
    const DoubleClicks doubleClicks;
    const KeyRepeats keyRepeats; // the last that is made sees keys first, and the other must know which of them only repeat
    const CursorAtRest cursorAtRest;
    const MemoryAtRest memoryAtRest;
    if (chooseTheme)
        qunsetenv("QT_QPA_PLATFORMTHEME");

    QGuiApplication::setApplicationName(u"pelora-studio"_s);
    QGuiApplication::setApplicationDisplayName(u"Pelora Studio"_s);
    QGuiApplication::setDesktopFileName(u"app.pelora.Studio"_s);
    QGuiApplication::setWindowIcon(QIcon(u":/icons/app.pelora.Studio.svg"_s));
    try {
        run(outside(), token);
        return 0;
    } catch (const PeloraError &error) {
        std::fprintf(stderr, "%s\n", error.what());
        showFailedStart(error.message());
        return 1;
    }
}
