#include "support/own_folders.h"
#include "support/shots/screens.h"
#include "support/waited.h"

#include <QCommandLineParser>
#include <QDir>
#include <QGuiApplication>

#include <unistd.h>

#include <cstdio>

namespace {

QtMessageHandler usual;
int warnings = 0;

// What the application says while it shows its screens is a fault of theirs.
void countWarnings(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    if (type != QtDebugMsg && type != QtInfoMsg && !message.startsWith(u"PulseAudioService"))
        ++warnings;
    usual(type, context, message);
}

void take(const ScreenShot &shot, QSize size, const QString &suffix)
{
    // Ends the program if this screen hangs. One that only fails takes less: it waits to open, and twice to come to rest.
    alarm(4 * patience / 1000);
    const QDir folder(QGuiApplication::applicationDirPath() + u"/shots"_s);
    folder.mkpath(u"."_s);
    const QTemporaryDir settings;
    Session session(settings.path(), shot.outside());
    session.window()->resize(size);
    session.showWindow();
    QQuickWindow *window = shot.open(session);
    for (const QString &appearance : {u"dark"_s, u"light"_s}) {
        session.theme().setAppearance(appearance);
        if (!WindowDriver(*window).settles())
            qWarning("The screen \"%s\" doesn't come to rest.", shot.name);
        const QString file = folder.filePath(u"%1-%2%3.png"_s.arg(QLatin1String(shot.name), appearance, suffix));
        if (!window->grabWindow().save(file))
            qWarning("%s can't be written.", qPrintable(file));
        std::printf("%s\n", qPrintable(file));
    }
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // so that the last line says how far it came
    qputenv("PULSE_SERVER", "unix:/dev/null"); // pictures make no noise
    const QGuiApplication application(argc, argv);
    usual = qInstallMessageHandler(countWarnings);

    QCommandLineParser options;
    const QCommandLineOption sizeOption(u"size"_s, u"Of the window; the smallest is 1000x660."_s, u"size"_s, u"1360x880"_s);
    const QCommandLineOption libraryOption(u"make-library"_s, u"Only makes the library that the screens show."_s);
    options.addOptions({sizeOption, libraryOption});
    options.addHelpOption();
    options.process(application);
    if (options.isSet(libraryOption)) {
        makeLibrary();
        return 0;
    }
    const QStringList size = options.value(sizeOption).split(u'x');
    const QString suffix = options.isSet(sizeOption) ? u'-' + options.value(sizeOption) : QString();
    // A name is that of a screen, or, with a slash at its end, that of a folder.
    const QStringList wanted = options.positionalArguments();
    QSet<QString> unknown(wanted.begin(), wanted.end());
    for (const auto &[folder, shots] : Screens::byFolder().asKeyValueRange()) {
        for (const ScreenShot &shot : shots) {
            const QString name = QLatin1String(shot.name);
            if (!wanted.isEmpty() && !wanted.contains(name) && !wanted.contains(folder + u'/'))
                continue;
            unknown -= {name, folder + u'/'};
            try {
                take(shot, QSize(size.value(0).toInt(), size.value(1).toInt()), suffix);
            } catch (const std::exception &error) { // what leads there may be out of sight in a small window
                qWarning("The screen \"%s\" can't be reached: %s", shot.name, error.what());
            }
        }
    }
    for (const QString &name : unknown)
        qWarning("There is no screen \"%s\" in any tests/*/screens.cpp.", qPrintable(name));
    return warnings ? 1 : 0;
}
