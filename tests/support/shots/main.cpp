#include "support/own_folders.h"
#include "support/shots/screens.h"

#include <QCommandLineParser>
#include <QDir>
#include <QGuiApplication>
#include <QTest>

#include <cstdio>

namespace {

QtMessageHandler usual;
int warnings = 0;

// What the application says while it shows its screens is a fault of theirs.
void countWarnings(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    if (type != QtDebugMsg && type != QtInfoMsg)
        ++warnings;
    usual(type, context, message);
}

void take(const ScreenShot &shot, QSize size, const QString &suffix)
{
    const QDir folder(QGuiApplication::applicationDirPath() + QStringLiteral("/shots"));
    folder.mkpath(QStringLiteral("."));
    const QTemporaryDir settings;
    Session session(settings.path());
    session.window()->resize(size);
    session.showWindow();
    QQuickWindow *window = shot.open(session);
    if (!QTest::qWaitForWindowExposed(window))
        qWarning("The window doesn't open.");
    for (const QString &appearance : {QStringLiteral("dark"), QStringLiteral("light")}) {
        session.theme().setAppearance(appearance);
        QTest::qWait(400); // for what fades in
        const QString file = folder.filePath(QStringLiteral("%1-%2%3.png").arg(QLatin1String(shot.name), appearance, suffix));
        if (!window->grabWindow().save(file))
            qWarning("%s can't be written.", qPrintable(file));
        std::printf("%s\n", qPrintable(file));
    }
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QGuiApplication application(argc, argv);
    usual = qInstallMessageHandler(countWarnings);

    QCommandLineParser options;
    const QCommandLineOption sizeOption(QStringLiteral("size"), QStringLiteral("Of the window; the smallest is 1000x660."),
        QStringLiteral("size"), QStringLiteral("1360x880"));
    options.addOption(sizeOption);
    options.addHelpOption();
    options.process(application);
    const QStringList size = options.value(sizeOption).split(u'x');
    const QString suffix = options.isSet(sizeOption) ? u'-' + options.value(sizeOption) : QString();
    QStringList wanted = options.positionalArguments();
    if (wanted.isEmpty()) {
        for (const ScreenShot &shot : screenShots())
            wanted << QLatin1String(shot.name);
    }
    for (const QString &name : wanted) {
        const auto shots = screenShots();
        const auto shot =
            std::find_if(shots.begin(), shots.end(), [&](const auto &each) { return name == QLatin1String(each.name); });
        if (shot == shots.end())
            qWarning("There is no screen \"%s\" in tests/support/shots/screens.cpp.", qPrintable(name));
        else
            take(*shot, QSize(size.value(0).toInt(), size.value(1).toInt()), suffix);
    }
    return warnings ? 1 : 0;
}
