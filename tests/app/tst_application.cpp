#include "app/single_instance.h"
#include "base/settings.h"
#include "billing/sign_in.h"
#include "support/stand_in_gateway.h"
#include "support/waited.h"
#include "workspace/workspace_lease.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>

namespace {

// A screen of its own, where keys go to the application whatever else runs.
class Display : public QProcess {
public:
    Display()
    {
        // Left to itself it starts over whenever its last client leaves, and drops one that is just connecting.
        start(u"Xvfb"_s, {u"-noreset"_s, u"-displayfd"_s, u"1"_s, u"-screen"_s, u"0"_s, u"1600x1000x24"_s});
        while (!canReadLine() && waitForReadyRead(-1)) { }
        name = u':' + QString::fromLatin1(readLine().trimmed());
    }
    ~Display() override
    {
        terminate();
        waitForFinished(-1);
    }

    // What one of the display's tools says.
    QString ask(const QString &tool, const QStringList &arguments) const
    {
        QProcess process;
        QProcessEnvironment own = environment();
        own.insert(u"LC_ALL"_s, u"C.UTF-8"_s); // for titles of windows
        process.setProcessEnvironment(own);
        process.start(tool, arguments);
        process.waitForFinished(-1);
        return QString::fromUtf8(process.readAllStandardOutput());
    }
    void press(const QString &key) const { ask(u"xdotool"_s, {u"key"_s, key}); }
    bool showsWindow(const QString &title = u"Pelora Studio"_s) const
    {
        const QRegularExpression window(u"(0x[0-9a-f]+) \"%1\": \\(\"pelora-studio\""_s.arg(title));
        const QString all = ask(u"xwininfo"_s, {u"-root"_s, u"-tree"_s});
        const QString id = window.match(all).captured(1);
        return !id.isEmpty() && ask(u"xwininfo"_s, {u"-id"_s, id}).contains(u"IsViewable"_s);
    }
    // How much of the screen isn't black. A window can draw, and yet nobody sees it.
    double lit() const
    {
        QProcess process;
        process.start(u"ffmpeg"_s,
            {u"-v"_s, u"error"_s, u"-f"_s, u"x11grab"_s, u"-i"_s, name, u"-frames:v"_s, u"1"_s, u"-f"_s, u"rawvideo"_s,
                u"-pix_fmt"_s, u"gray"_s, u"-"_s});
        process.waitForFinished(-1);
        const QByteArray points = process.readAllStandardOutput();
        return points.isEmpty() ? 0 : 1 - double(points.count('\0')) / double(points.size());
    }

    QProcessEnvironment environment() const
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"DISPLAY"_s, name);
        environment.remove(u"WAYLAND_DISPLAY"_s);
        environment.remove(u"QT_QPA_PLATFORM"_s);
        environment.remove(u"QT_QPA_PLATFORMTHEME"_s); // which the application chooses itself
        environment.insert(u"LANG"_s, u"C"_s);
        environment.insert(u"LC_ALL"_s, u"C"_s);
        // The desktop's libraries leak a little, which is no failure of ours.
        environment.insert(u"LSAN_OPTIONS"_s, u"exitcode=0"_s);
        return environment;
    }

    QString name;
};

// The built application as a process, in the folders of the test.
class Studio : public QProcess {
public:
    explicit Studio(const QProcessEnvironment &environment, const QStringList &arguments = {},
        const QString &program = u"pelora-studio"_s, sighandler_t onSignals = SIG_DFL)
    {
        setChildProcessModifier([onSignals] { // else it would ignore what the tests ignore, in the background say
            for (const int number : {SIGHUP, SIGINT})
                signal(number, onSignals);
        });
        setProcessEnvironment(environment);
        start(QCoreApplication::applicationDirPath() + u'/' + program, arguments);
    }
    ~Studio() override
    {
        kill();
        waitForFinished(-1);
    }

    // Asked of the system: to try the workspace's lock could take it away from the application.
    bool hasOpen(const QString &file) const
    {
        const QFileInfoList open = QDir(u"/proc/%1/fd"_s.arg(processId())).entryInfoList(QDir::Files);
        const QString wanted = QFileInfo(file).canonicalFilePath();
        return std::any_of(open.begin(), open.end(), [&](const QFileInfo &each) { return each.symLinkTarget() == wanted; });
    }

    // Its exit code; -1 if it crashed or goes on.
    int end() { return (state() == NotRunning || waitForFinished(patience)) && exitStatus() == NormalExit ? exitCode() : -1; }
};

// Notes what a screen reader speaks by itself: notifications that appear.
class ScreenReader : public QObject {
    Q_OBJECT

public:
    explicit ScreenReader(const QProcessEnvironment &environment)
    {
        m_bus.setProcessEnvironment(environment);
        m_bus.start(u"dbus-daemon"_s, {u"--session"_s, u"--nofork"_s, u"--print-address"_s});
        m_bus.waitForReadyRead(-1);
        sessionBus = QString::fromUtf8(m_bus.readLine().trimmed());
        const QDBusConnection session = QDBusConnection::connectToBus(sessionBus, u"session"_s);
        const QString bus = ask(session, {u"org.a11y.Bus"_s, u"/org/a11y/bus"_s, u"org.a11y.Bus"_s, u"GetAddress"_s}).toString();
        m_windows = QDBusConnection::connectToBus(bus, u"windows"_s);
        m_windows.connect({}, {}, u"org.a11y.atspi.Event.Object"_s, u"StateChanged"_s, this, SLOT(hear(QDBusMessage)));
        const QString registry = u"org.a11y.atspi.Registry"_s;
        ask(m_windows, {registry, u"/org/a11y/atspi/registry"_s, registry, u"RegisterEvent"_s},
            {u"object:state-changed:showing"_s, QStringList(), QString()});
    }
    ~ScreenReader() override
    {
        for (const QString &name : {u"session"_s, u"windows"_s})
            QDBusConnection::disconnectFromBus(name);
        m_bus.terminate();
        m_bus.waitForFinished(-1);
    }

    QString sessionBus;
    QStringList spoken;

private Q_SLOTS:
    void hear(const QDBusMessage &event)
    {
        const QString item = u"org.a11y.atspi.Accessible"_s;
        constexpr uint notification = 101;
        const QString sender = event.service(), path = event.path();
        if (event.arguments().value(0) == u"showing"_s && event.arguments().value(1) == 1
            && ask(m_windows, {sender, path, item, u"GetRole"_s}) == notification) {
            const QStringList get{sender, path, u"org.freedesktop.DBus.Properties"_s, u"Get"_s};
            spoken += ask(m_windows, get, {item, u"Name"_s}).value<QDBusVariant>().variant().toString();
        }
    }

private:
    static QVariant ask(const QDBusConnection &bus, const QStringList &method, const QVariantList &arguments = {})
    {
        auto call = QDBusMessage::createMethodCall(method[0], method[1], method[2], method[3]);
        call.setArguments(arguments);
        return bus.call(call).arguments().value(0);
    }

    QProcess m_bus;
    QDBusConnection m_windows{QString()};
};

QByteArray contentsOf(const QString &path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

struct ApplicationTest : testing::Test {
    bool waitForWindow() const
    {
        return soon([this] { return display.showsWindow(); });
    }

    const Display display;
};

} // namespace

TEST_F(ApplicationTest, RunsOnceAndQuitsOnASignal)
{
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        Studio first(display.environment());
        ASSERT_TRUE(waitForWindow()) << "state " << first.state() << ", code " << first.exitCode() << ": "
                                     << first.readAllStandardError().toStdString();

        Studio second(display.environment());
        EXPECT_EQ(second.end(), 0);
        EXPECT_EQ(first.state(), QProcess::Running);

        kill(pid_t(first.processId()), signal);
        EXPECT_EQ(first.end(), 0);
        const QByteArray said = first.readAllStandardError();
        EXPECT_FALSE(said.contains("qrc:") || said.contains("qml")) << said.toStdString();
    }
}

TEST_F(ApplicationTest, LeavesSignalsAloneThatItsStarterHadIgnored)
{
    // as nohup does, or a script for what it starts in the background
    Studio studio(display.environment(), {}, u"pelora-studio"_s, SIG_IGN);
    ASSERT_TRUE(waitForWindow());
    for (const int signal : {SIGHUP, SIGINT})
        kill(pid_t(studio.processId()), signal);
    EXPECT_EQ(Studio(display.environment()).end(), 0) << "nobody answered the second start";
    EXPECT_EQ(studio.state(), QProcess::Running);
    kill(pid_t(studio.processId()), SIGTERM);
    EXPECT_EQ(studio.end(), 0);
}

// Whoever has clicked on its icon sees no terminal.
TEST_F(ApplicationTest, ShowsWhyItCannotStart)
{
    const SingleInstance first(qEnvironmentVariable("XDG_CONFIG_HOME") + u"/pelora-studio"_s);
    ASSERT_TRUE(first.first());
    const Studio second(display.environment());
    const auto isShown = [&] { return display.showsWindow(u"Can’t start — Pelora Studio"_s); };
    // The first would answer if this waited as usual, which handles events.
    for (const QDeadlineTimer deadline(patience); !isShown() && !deadline.hasExpired(); QThread::msleep(50)) { }
    EXPECT_TRUE(isShown());
}

TEST_F(ApplicationTest, DrawsOnOneThreadWithoutAGraphicsCardAndIsSeen)
{
    QProcessEnvironment environment = display.environment();
    environment.insert(u"LIBGL_ALWAYS_SOFTWARE"_s, u"1"_s);
    const Studio studio(environment);
    ASSERT_TRUE(waitForWindow());
    QList<QByteArray> threads;
    for (const QString &id : QDir(u"/proc/%1/task"_s.arg(studio.processId())).entryList({u"[0-9]*"_s}))
        threads += contentsOf(u"/proc/%1/task/%2/comm"_s.arg(studio.processId()).arg(id)).trimmed();
    EXPECT_TRUE(threads.contains("pelora-studio"));
    EXPECT_FALSE(threads.contains("QSGRenderThread"));

    const auto isSeen = [this] { return display.lit() > 0.7; }; // which takes the library and, on top of it, the settings
    EXPECT_TRUE(soon(isSeen)) << display.lit() << " of the screen";
    const auto showsSettings = [&] {
        display.press(u"ctrl+comma"_s); // nothing hears it before the library has the keyboard
        return display.showsWindow(u"Settings — Pelora Studio"_s) && isSeen();
    };
    EXPECT_TRUE(soon(showsSettings)) << display.lit() << " with the settings";
}

TEST_F(ApplicationTest, LeavesNoMemoryInAFile)
{
    const Studio studio(display.environment());
    ASSERT_TRUE(waitForWindow());
    EXPECT_TRUE(contentsOf(u"/proc/%1/limits"_s.arg(studio.processId())).contains("\nMax core file size        1 "));
}

TEST_F(ApplicationTest, TakesASignInLinkAtTheStartAndFromAFurtherStart)
{
    const StandInGateway gateway;
    const QString exchange = u"/v1/auth/exchange"_s;
    for (const bool running : {false, true}) {
        {
            Settings settings(qEnvironmentVariable("XDG_CONFIG_HOME") + u"/pelora-studio"_s);
            settings.set(u"creditsURL"_s, gateway.address());
            settings.set(u"awaitingLink"_s, SignIn::Awaited{u"you@example.com"_s, gateway.address(), Date::now()});
        }
        const QStringList link(u"pelora://auth?code=100%25&b=c"_s);
        const Studio first(display.environment(), running ? QStringList() : link);
        if (running) {
            ASSERT_TRUE(waitForWindow());
            EXPECT_EQ(Studio(display.environment(), link).end(), 0);
        }
        EXPECT_TRUE(soon([&] { return gateway.server().count("POST", exchange) == 1 + running; }));
        const QList<HttpSeen> seen = gateway.server().seen();
        const auto last = std::ranges::find(seen.rbegin(), seen.rend(), exchange, &HttpSeen::path);
        ASSERT_NE(last, seen.rend());
        EXPECT_EQ(parseJson(last->body)[u"code"], u"100%"_s);
    }
}

TEST_F(ApplicationTest, AFurtherStartHandsOnWhatBringsTheWindowToTheFront)
{
    const auto inherited = [] { return qgetenv("XDG_ACTIVATION_TOKEN"); };
    SingleInstance first(qEnvironmentVariable("XDG_CONFIG_HOME") + u"/pelora-studio"_s);
    ASSERT_TRUE(first.first());
    QStringList heard;
    QObject::connect(&first, &SingleInstance::called, &first, [&](const QString &link) { heard = {link, inherited()}; });

    const QString link = u"pelora://auth?code=100%25#b c"_s;
    for (const auto &[variable, token] :
        {std::pair("XDG_ACTIVATION_TOKEN", "kwin-1"), {"DESKTOP_STARTUP_ID", "a b#\nc_TIME1"}, {"OTHER", ""}}) {
        QProcessEnvironment environment = display.environment();
        for (const char *name : {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"})
            environment.remove(QLatin1String(name));
        environment.insert(QLatin1String(variable), QLatin1String(token));
        Studio second(environment, {link});
        EXPECT_TRUE(soon([&] { return second.state() == QProcess::NotRunning; }));
        EXPECT_EQ(heard, QStringList({link, QLatin1String(token)}));
        EXPECT_EQ(inherited(), QByteArray()) << "by programs that start later";
        heard.clear();
    }
}

TEST_F(ApplicationTest, OpensTheChosenWorkspaceAgain)
{
    const QString workspace = QDir::home().filePath(u"Pictures/Pelora"_s);
    const QString library = workspace + u"/.pelora/library.store"_s;
    // Only when it is remembered has the opening come to its end.
    const auto isRemembered = [] {
        QFile settings(qEnvironmentVariable("XDG_CONFIG_HOME") + u"/pelora-studio/settings.json"_s);
        return settings.open(QFile::ReadOnly) && settings.readAll().contains("workspaceBookmark");
    };
    for (const bool first : {true, false}) {
        Studio studio(display.environment());
        ASSERT_TRUE(waitForWindow());
        const auto opens = [&] {
            if (first && !QFile::exists(workspace)) {
                display.press(u"Shift_L"_s); // or all are one long press, which counts only where it began
                display.press(u"Return"_s);  // on the button of the welcome panel, which may not have the keyboard yet
            }
            return isRemembered() && studio.hasOpen(library);
        };
        EXPECT_TRUE(soon(opens)) << (first ? "chosen" : "the next time");
        display.press(u"ctrl+q"_s);
        EXPECT_EQ(studio.end(), 0);
        EXPECT_NO_THROW(WorkspaceLease{Folder(workspace)});
    }
}

// Else a further start would find its workspace in use.
TEST_F(ApplicationTest, KeepsItsPlaceUntilTheLibraryIsClosed)
{
    const QTemporaryDir folder;
    const QString library = folder.filePath(u".pelora/library.store"_s);
    QProcessEnvironment environment = display.environment();
    environment.insert(u"PELORA_WORKSPACE"_s, folder.path());
    Studio first(environment);
    ASSERT_TRUE(waitForWindow());
    ASSERT_TRUE(soon([&] { return first.hasOpen(library); }));

    // What has come in the library's place is read before that is closed, which takes a moment.
    QFile other(folder.filePath(u"other"_s));
    ASSERT_TRUE(other.open(QFile::WriteOnly) && other.resize(200'000'000));
    std::filesystem::rename(other.fileName().toStdString(), library.toStdString());
    kill(pid_t(first.processId()), SIGTERM);
    EXPECT_TRUE(soon([] { return SingleInstance(qEnvironmentVariable("XDG_CONFIG_HOME") + u"/pelora-studio"_s).first(); }));
    EXPECT_NO_THROW(WorkspaceLease{Folder(folder.path())});
    EXPECT_EQ(first.end(), 0);
}

TEST_F(ApplicationTest, AnUnfinishedPromptOutlivesTheProcess)
{
    const QTemporaryDir folder;
    QProcessEnvironment environment = display.environment();
    environment.insert(u"PELORA_WORKSPACE"_s, folder.path());
    const auto keeps = [&](const char *text) {
        QFile file(folder.filePath(u".pelora/composer.json"_s));
        const QRegularExpression kept(u"\"text\":\"%1\""_s.arg(QLatin1String(text)));
        return file.open(QFile::ReadOnly) && kept.match(QString::fromUtf8(file.readAll())).hasMatch();
    };
    for (const auto &[key, text] : {std::pair("a", "a+"), {"b", "a+b+"}}) {
        Studio studio(environment);
        ASSERT_TRUE(waitForWindow());
        const auto typed = [&, key = key, text = text] {
            display.press(u"ctrl+l"_s); // nothing hears it until the workspace is open
            display.press(QLatin1String(key));
            return keeps(text);
        };
        EXPECT_TRUE(soon(typed)) << text;
        studio.kill();
        studio.waitForFinished(-1);
    }
}

TEST_F(ApplicationTest, TheDemoTellsAScreenReaderOfAJob)
{
    QProcessEnvironment environment = display.environment();
    environment.insert("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    const ScreenReader reader(environment);
    environment.insert("DBUS_SESSION_BUS_ADDRESS", reader.sessionBus);
    Studio demo(environment, {}, "pelora-demo");
    const auto hears = [&](const char *beginning) {
        return std::ranges::any_of(reader.spoken, [&](const QString &text) { return text.startsWith(QLatin1String(beginning)); });
    };
    const auto queued = [&] {
        for (const char *key : {"ctrl+l", "a", "Return"}) // nothing hears them until the workspace is open
            display.press(key);
        return hears("Queued");
    };
    EXPECT_TRUE(soon(queued));
    EXPECT_TRUE(soon([&] { return hears("Nano Banana 2 has finished"); }));
    kill(pid_t(demo.processId()), SIGTERM); // it removes its folders
    EXPECT_EQ(demo.end(), 0);
}

TEST(Application, AnswersInATerminalWithoutADisplay)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("QT_QPA_PLATFORM", "unheard");
    for (const auto &[question, said] : {std::pair("--version", "Pelora Studio 0."), {"--help", "Usage: pelora-studio"}}) {
        Studio studio(environment, {question});
        EXPECT_EQ(studio.end(), 0);
        EXPECT_TRUE(studio.readAllStandardOutput().startsWith(said));
    }
}

TEST(Application, SaysWhyItCannotOpenItsWindow)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const char *variable : {"DISPLAY", "WAYLAND_DISPLAY", "XDG_SESSION_TYPE"})
        environment.remove(QLatin1String(variable));
    for (const auto &[platform, reason] : {std::pair("xcb", "could not connect to display"),
             std::pair("unheard", "Could not find the Qt platform plugin \"unheard\"")}) {
        environment.insert(u"QT_QPA_PLATFORM"_s, QLatin1String(platform));
        Studio studio(environment);
        EXPECT_EQ(studio.end(), 1);
        const QByteArray said = studio.readAllStandardError();
        EXPECT_TRUE(said.contains(QByteArray("Pelora Studio can’t open its window: ") + reason)) << said.toStdString();
    }
}

#include "tst_application.moc"
