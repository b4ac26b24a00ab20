// The cost report with 100,000 priced generations, in the real window: how long each step takes, and for how long the window
// stands still meanwhile. The last figures are those of a long spending history.

#include "app/session.h"
#include "follow.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"

#include <QGuiApplication>
#include <QQuickWindow>

namespace {

// Inserts an image and the generation that refers to it by id in one edit, so the report hears of
// both together. Only the rows are added; no file is written at that path.
void addResult(LibraryStore &store)
{
    Asset asset(std::nullopt, MediaType::image, u"Inbox/generated/new.png"_s, u"new.png"_s, {});
    const GenerationRequest request{.prompt = u"A fox"_s};
    Generation generation(asset.id, GenerationJob(std::nullopt, request), request, nullptr, 1, {});
    generation.recordCost({.perImageUSD = 0.25});
    store.library()->edit([&](Edit &edit) {
        edit.insert(asset);
        edit.insert(generation);
    });
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    const QString workspace = folders.path() + u"/Pelora"_s;
    // With a tenth imported, 112,000 items leave some 100,800 generations, which is where the
    // 100,000 of the heading come from.
    makeSampleLibrary(workspace, {brief ? 200 : 112'000, 4}); // a tenth of them is imported
    qputenv("PELORA_WORKSPACE", workspace.toUtf8());
    Session session(folders.path() + u"/settings"_s);
    session.start();
    // The figures should include drawing, so the window has to be exposed first. WaitForMoreEvents
    // sleeps until something happens instead of spinning.
    while (session.root().chooser()->restoring() || !session.window()->isExposed())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    LibraryStore &store = session.services().store;
    CostReportViewModel &report = *session.root().costReports()->view();

    int answers = 0;
    QObject::connect(&report, &CostReportViewModel::summaryChanged, &application, [&] { ++answers; });
    // Asking also resets the counter, so signals are used up by the step that sees them: after two
    // signals the first question gives true and the next one false.
    const auto answered = [&] { return std::exchange(answers, 0) > 0; };
    follow(
        "open the report", [&] { report.open(Place::all); }, answered);
    follow(
        "another period: 90 days", [&] { report.setPeriod(u"quarter"_s); }, answered);
    follow(
        "a result arrives", [&] { addResult(store); }, answered);
    follow(
        "another period: all time", [&] { report.setPeriod(u"all"_s); }, answered);
    follow(
        "a result arrives", [&] { addResult(store); }, answered);
    // The condition holds at once, so the figures are those of the switch itself and of the 300 ms
    // of event passes that follow has after it.
    follow(
        "the list of charges", [&] { report.setProperty("showing", u"charges"_s); }, [] { return true; });
    printf("%d charges\n", report.charges()->rowCount());
    follow(
        "a result arrives there", [&] { addResult(store); }, answered);

    const QString file = folders.path() + u"/costs.csv"_s;
    const auto save = [&] {
        FileChooser &files = session.services().files;
        // With the chooser's signals blocked, nobody who listens to it can open a dialog. The
        // blocker lasts until the lambda returns, and the answer below takes the place of the
        // user's choice.
        const QSignalBlocker noDialog(files);
        report.exportCharges();
        files.answer({QUrl::fromLocalFile(file)});
    };
    follow("save the CSV", save, [&] { return QFile::exists(file); });
    printf("%lld KB\n", QFileInfo(file).size() / 1024);
    session.services().state.setMode({});

    ChargeLedger &ledger = store.extraCharges();
    const auto written = [&] { return !ledger.pendingWrite(); };
    Date paid = Date::now();
    // Builds the charges before follow starts its clock, so only the ledger's work is timed. The
    // variable paid is shared by the batches: each charge is dated 600 earlier than the one
    // before, and the second batch goes on where the first ended.
    const auto keep = [&](int count) {
        QList<ExtraCharge> kept(count);
        for (ExtraCharge &charge : kept) {
            charge.date = paid = paid + -600;
            charge.id = QUuid::createUuid();
            charge.title = u"A fox asleep in a greenhouse-001.png"_s;
            charge.detail = u"A fox asleep in a greenhouse, soft morning haze, gouache on rough paper, loose brushwork"_s;
            charge.provider = u"fal.ai"_s;
            charge.mediaType = u"image"_s;
            charge.usd = 0.01;
        }
        follow(
            "keep the costs of deleted items", [&] { ledger.add(std::move(kept)); }, written);
    };
    for (int batch = 0; batch < 4; ++batch)
        keep(brief ? 50 : 25'000); // about as many as the Trash deletes at once
    // Single charges after the four large batches show what an addition costs once the ledger is
    // long.
    follow(
        "one more charge", [&] { ledger.add({{.usd = 1}}); }, written);
    follow(
        "and another", [&] { ledger.add({{.usd = 1}}); }, written);
    // Signals that came while the ledger was filled would otherwise end the next step before it
    // began.
    answers = 0;
    follow(
        "open the report with them", [&] { report.open(Place::all); }, answered);
}
