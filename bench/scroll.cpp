// Scrolls through the gallery of the real window, and jumps about in it, with a large library. The yardstick for a jump is a plain
// grid of `Image`s of the same size.

#include "app/session.h"
#include "support/faults.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QRandomGenerator>
#include <QTest>

#include <algorithm>

namespace {

double milliseconds(const QElapsedTimer &time)
{
    return double(time.nsecsElapsed()) / 1e6;
}

double threadTime(clockid_t clock = CLOCK_THREAD_CPUTIME_ID)
{
    timespec time;
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

void print(const char *what, std::vector<double> times)
{
    std::sort(times.begin(), times.end());
    const auto slow = times.end() - std::upper_bound(times.begin(), times.end(), 16);
    printf("%-36s median %5.1f ms, 95%% %5.1f ms, 99%% %5.1f ms, longest %5.1f ms, %zd of %zu over 16 ms\n", what,
        times[times.size() / 2], times[times.size() * 95 / 100], times[times.size() * 99 / 100], times.back(), slow,
        times.size());
}

qint64 megabytes()
{
    QFile status(QStringLiteral("/proc/self/status"));
    if (!status.open(QFile::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
    return text.mid(text.indexOf("VmRSS:") + 6).simplified().split(' ').value(0).toLongLong() / 1024;
}

QQuickItem *find(QQuickItem *item, const char *type)
{
    if (item->inherits(type))
        return item;
    for (QQuickItem *child : item->childItems()) {
        if (QQuickItem *found = find(child, type))
            return found;
    }
    return nullptr;
}

// Moves the view for each frame, and gives what the frames took.
void scroll(QQuickWindow &window, QQuickItem &view, const char *what, double step, int frames)
{
    std::vector<double> whole;
    std::vector<double> ours;
    std::vector<double> all;
    for (int i = 0; i < frames; ++i) {
        QElapsedTimer time;
        time.start();
        const double before = threadTime();
        const double beforeAll = threadTime(CLOCK_PROCESS_CPUTIME_ID);
        window.update(); view.setProperty("contentY", view.property("contentY").toDouble() + step);
        QEventLoop frame;
        QObject::connect(&window, &QQuickWindow::frameSwapped, &frame, &QEventLoop::quit);
        frame.exec();
        whole.push_back(milliseconds(time));
        ours.push_back(threadTime() - before);
        all.push_back(threadTime(CLOCK_PROCESS_CPUTIME_ID) - beforeAll);
    }
    print(what, whole);
    print("  of it, the main thread worked", ours);
    print("  all threads", all);
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const int assets = argc > 1 ? 200 : 100'000;
    const QString workspace = qEnvironmentVariable("BENCH_LIBRARY", folders.path() + QStringLiteral("/Pelora"));
    if (!QFile::exists(workspace)) {
        ChildProcess maker([&] {
            qputenv("QT_QPA_PLATFORM", "offscreen");
            const QGuiApplication application(argc, argv);
            makeSampleLibrary(workspace, {assets, 24});
            QThreadPool::globalInstance()->waitForDone();
        });
        if (!maker.succeeded())
            return 1;
    }

    const QGuiApplication application(argc, argv);
    if (qEnvironmentVariableIsSet("NATIVE")) QQuickWindow::setTextRenderType(QQuickWindow::NativeTextRendering);
    Session session(folders.path() + QStringLiteral("/settings"));
    session.showWindow();
    QQuickWindow &window = *session.window();
    if (!QTest::qWaitForWindowExposed(&window))
        return 1;
    QElapsedTimer time;
    time.start();
    waited(session.services().workspaces.openWorkspace(workspace));
    session.services().state.setFilter({});
    printf("open %.0f ms, %lld MB\n", milliseconds(time), megabytes());
    QTest::qWait(1000);

    QQuickItem &view = *find(window.contentItem(), "QQuickFlickable");
    if (qEnvironmentVariableIsSet("EMPTY")) {view.setVisible(false); scroll(window, view, "empty", 0, 300); view.setVisible(true);}
    scroll(window, view, "still", 0, 300);
    if (qEnvironmentVariableIsSet("ABL")) {
        const std::function<void(QQuickItem*,const char*,bool)> hide=[&](QQuickItem*i,const char*t,bool v){ if(i->inherits(t)) {i->setOpacity(v?1:0);} for(auto c:i->childItems()) hide(c,t,v);};
        for (int k=0;k<4;++k) { scroll(window,view,"everything",0,80);
            for (const char*t:{"QQuickText","CachedPicture","TileMarks_QMLTYPE_12"}) { hide(&view,t,false); scroll(window,view,t,0,80); hide(&view,t,true);} 
            hide(&view,"QQuickText",false); hide(&view,"CachedPicture",false); scroll(window,view,"both",0,80); hide(&view,"QQuickText",true); hide(&view,"CachedPicture",true);}
        return 0;
    }
    if (qEnvironmentVariableIsSet("ONLY")) return 0;
    scroll(window, view, "scroll, 3 rows a second", 12, 600);
    scroll(window, view, "scroll, 10 rows a second", 40, 600);
    scroll(window, view, "scroll, a row each frame", 250, 300);
    printf("%lld MB\n", megabytes());
}
