// What a keystroke in the prompt bar and in the sound composer costs the main thread, with many models to choose from, and what
// it takes to open the prompt's history, in a small library and in a large one.

#include "app/session.h"
#include "measure.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QGuiApplication>
#include <QTest>

#include <algorithm>

// Every round sends one A and takes two times: the event pass that handles the key, and the pause
// in which the text is read. The figures come from the sorted lists, so with 31 rounds the typical
// one is at index 15 and the largest at 30. At least one round is needed, as an empty list has
// neither.
static void type(const char *where, const WindowDriver &hand, int rounds)
{
    QList<double> keys, pauses;
    for (int round = 0; round < rounds; ++round) {
        double start = threadTime();
        hand.key(Qt::Key_A);
        QCoreApplication::processEvents();
        keys.append(threadTime() - start);
        start = threadTime();
        // qWait keeps the event loop running, so a timer that fires in the pause is counted here
        // and not with the next keystroke.
        QTest::qWait(250); // the text is read when the user pauses
        pauses.append(threadTime() - start);
    }
    std::ranges::sort(keys);
    std::ranges::sort(pauses);
    printf("%s: a keystroke %.2f ms, at most %.2f ms; the pause after it %.2f ms\n", where, keys[rounds / 2], keys.last(),
        pauses[rounds / 2]);
}

static void keystrokes(const QString &folder, const QString &workspace, int rounds)
{
    Session session(folder + u"/settings"_s, standIns({}, {}));
    Services &services = session.services();
    // Copies of the first model, each under an id of its own, fill the catalog up to 200. A
    // catalog that starts with 60 gets maker/model-60 to maker/model-199; one without models has
    // nothing to copy.
    for (int i = int(services.catalog.models().size()); i < 200; ++i) {
        FalModel model = services.catalog.models().first();
        model.id = u"maker/model-%1"_s.arg(i);
        services.catalog.add(model);
    }
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    session.showWindow();
    session.root().composer()->state().focus();
    const WindowDriver hand(*session.window());
    hand.settles();
    // Work still running in the pool would compete with the first keystrokes.
    QThreadPool::globalInstance()->waitForDone();

    printf("%lld items, %lld models\n", services.store.tables().assets.rows().size(), services.catalog.models().size());
    type("Prompt bar", hand, rounds);
    hand.key(Qt::Key_A, Qt::ControlModifier | Qt::ShiftModifier);
    hand.settles();
    type("Sound composer", hand, rounds);
    PromptHistoryViewModel &history = *session.root().composer()->promptTools()->history();
    const double opening = measure([&] { history.open(); });
    printf("%lld jobs: Prompt History opens with %lld prompts after %.2f ms\n", services.store.tables().jobs.rows().size(),
        history.recent().size(), opening);
    // Each of the two fields must hold exactly one character per round. Otherwise keys were lost
    // or went to the wrong field, and the times above would describe something else.
    const QString &sound = session.root().audioComposer()->draft().liveText();
    if (session.root().composer()->state().text().size() != rounds || sound.size() != rounds)
        qFatal("Characters were lost.");
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    // Qt reads this variable when the application object is made, so it has to be set before.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    for (const int items : brief ? QList{200} : QList{1000, 100'000}) {
        const QString workspace = folders.path() + u"/%1"_s.arg(items);
        makeSampleLibrary(workspace, {items, 4});
        keystrokes(folders.path(), workspace, brief ? 3 : 31);
        QThreadPool::globalInstance()->waitForDone();
    }
}
