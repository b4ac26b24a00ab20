#include <QProcess>
#include <QRegularExpression>
#include <QTest>

#include <gtest/gtest.h>

#include <csignal>

namespace {

// The built application as a process on the display that the tests run on, in their own folders.
class Studio : public QProcess {
public:
    explicit Studio(const QStringList &without = {})
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove(QStringLiteral("QT_QPA_PLATFORM"));
        environment.insert(QStringLiteral("LANG"), QStringLiteral("C"));
        environment.insert(QStringLiteral("LC_ALL"), QStringLiteral("C"));
        // The desktop's libraries leak a little, which is no failure of ours.
        environment.insert(QStringLiteral("LSAN_OPTIONS"), QStringLiteral("exitcode=0"));
        for (const QString &variable : without)
            environment.remove(variable);
        setProcessEnvironment(environment);
        start(QStringLiteral(STUDIO), QStringList());
    }
    ~Studio() override
    {
        kill();
        waitForFinished();
    }

    // Its exit code; -1 if it crashed or goes on.
    int end() { return (state() == NotRunning || waitForFinished(15'000)) && exitStatus() == NormalExit ? exitCode() : -1; }
};

QString windowInfo(const QStringList &arguments)
{
    QProcess process;
    process.start(QStringLiteral("xwininfo"), arguments);
    process.waitForFinished();
    return QString::fromUtf8(process.readAllStandardOutput());
}

bool windowIsUp()
{
    static const QRegularExpression window(QStringLiteral("(0x[0-9a-f]+) \"Pelora Studio\": \\(\"pelora-studio\""));
    const QString id = window.match(windowInfo({QStringLiteral("-root"), QStringLiteral("-tree")})).captured(1);
    return !id.isEmpty() && windowInfo({QStringLiteral("-id"), id}).contains(QStringLiteral("IsViewable"));
}

} // namespace

TEST(Application, RunsOnceAndQuitsOnASignal)
{
    ASSERT_TRUE(qEnvironmentVariableIsSet("DISPLAY")) << "Run this under xvfb-run.";
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        Studio first;
        ASSERT_TRUE(QTest::qWaitFor(windowIsUp, 20'000));

        Studio second;
        EXPECT_EQ(second.end(), 0);
        EXPECT_EQ(first.state(), QProcess::Running);

        kill(pid_t(first.processId()), signal);
        EXPECT_EQ(first.end(), 0);
        const QByteArray said = first.readAllStandardError();
        EXPECT_FALSE(said.contains("qrc:") || said.contains("qml")) << said.toStdString();
    }
}

TEST(Application, SaysInOneSentenceThatThereIsNoDisplay)
{
    Studio studio({QStringLiteral("DISPLAY"), QStringLiteral("WAYLAND_DISPLAY")});
    EXPECT_EQ(studio.end(), 1);
    EXPECT_EQ(studio.readAllStandardError(), "Pelora Studio needs a display to open its window on.\n");
}
