// The check of a workspace with 100,000 items and 90,000 jobs, and 10,000 prompts that it recovers, in the real window: how long
// each takes, and for how long the window stands still meanwhile.

#include "app/session.h"
#include "follow.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"
#include "upkeep/workspace_health.h"

#include <QGuiApplication>
#include <QImage>
#include <QQuickWindow>

// Pictures from another generator, under many names.
static void addImported(Library &library, int count)
{
    QImage picture(1024, 1024, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    // Set before saving, so that it is written into the PNG. This text is the prompt that the
    // check can later recover from the file, as the asset is inserted without any generation.
    picture.setText(
        u"parameters"_s, u"A fox asleep in a greenhouse\nSteps: 20, Sampler: Euler a, CFG scale: 7, Seed: 5, Size: 1024x1024"_s);
    const QString file = u"Inbox/imported/fox.png"_s;
    picture.save(library.workspace().absolute(file), "PNG");
    // One edit takes all the rows, so the library has a single change to deal with instead of
    // 10,000.
    library.edit([&](Edit &edit) {
        for (int number = 1; number <= count; ++number) {
            const QString name = u"Inbox/imported/fox-%1.png"_s.arg(number);
            // The picture is encoded once and then linked under every name. The first file,
            // fox.png, gets no asset of its own.
            library.workspace().link(file, name);
            Asset asset(std::nullopt, MediaType::image, name, {}, {});
            asset.importedAt = asset.createdAt;
            edit.insert(asset);
        }
    });
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {brief ? 300 : 90'000, 4});
    // The 90,000 made above and these 10,000 are the 100,000 items of the heading. The library
    // opened here is a temporary that ends with the statement, before the session opens the same
    // workspace.
    addImported(*Library::open(workspace), brief ? 100 : 10'000);
    qputenv("PELORA_WORKSPACE", workspace.toUtf8());
    Session session(folders.path() + u"/settings"_s);
    session.start();
    while (session.root().chooser()->restoring() || !session.window()->isExposed())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    waited(session.services().thumbnails.stop());

    WorkspaceHealth health(session.services().store);
    // The task is kept outside the lambdas because check starts it, isChecked asks after it and
    // report takes its result.
    QCoro::Task<std::optional<WorkspaceHealthReport>> checking;
    const auto check = [&] { checking = health.workspaceHealthReport(); };
    const auto isChecked = [&] { return checking.isReady(); };
    // Moves the task away, so it can be called once after each check. value() throws if the check
    // ended without a report, which is why it is also called where the figures aren't used.
    const auto report = [&] { return QCoro::waitFor(std::move(checking)).value(); };
    follow("the first check", check, isChecked);
    const WorkspaceHealthReport found = report();
    printf("%lld items, %lld without a prompt, %lld prompts to recover\n", found.itemCount, found.withoutPrompts.size(),
        found.recoverablePrompts.size());
    // Nothing has changed since the first check, so the difference between the two is what a
    // repetition saves.
    follow("another check", check, isChecked);
    report();

    QCoro::Task<int> recovering;
    follow(
        "recover the prompts", [&] { recovering = health.recoverPrompts(found.recoverablePrompts); },
        [&] { return recovering.isReady(); });
    printf("%d recovered\n", QCoro::waitFor(std::move(recovering)));
    follow("the check after that", check, isChecked);
    report();

    const Folder folder(workspace);
    // Moved behind the library's back: its rows still name paths under Inbox, where the check no
    // longer finds the files.
    folder.move(u"Inbox"_s, u"Elsewhere"_s);
    follow("a check that misses many files", check, isChecked);
    printf("%lld missing\n", report().missingFiles.size());
    QThreadPool::globalInstance()->waitForDone();
}
