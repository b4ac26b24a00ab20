/*
 * Checks that the cost report and its button tell the same sum, and that rows, scopes, periods and
 * the exported CSV follow the library. A test puts generations or extra charges into an open
 * workspace, opens the report, then reads the view, the button or the charges model. Figures
 * arrive later than the edits that cause them, so sums are awaited with soon() and not read at
 * once.
 */
#include "../store/store_test.h"
#include "billing/payment.h"
#include "reports/cost_reports.h"
#include "shell/services.h"
#include "store/trash.h"
#include "support/stand_ins.h"

#include <QGuiApplication>

namespace {

// Members are built from top to bottom, and only then does the constructor body open the
// workspace. The order matters: store refers into services, payment takes services.shell, reports
// takes payment.billing(), and the last three references come from reports and view.
class CostReportPage : public testing::Test {
protected:
    CostReportPage() { waited(store.openWorkspace(folder.filePath(u"Pelora"_s))); }
    ~CostReportPage() override { services.state.setMode({}); }

    template<class Record>
    const Record *insert(const Record &record)
    {
        return store.library()->edit([&](Edit &edit) { return edit.insert(record); });
    }
    // A picture in the Trash, and what it cost.
    const Generation *generate(
        const QString &name, std::optional<double> usd, const std::function<void(Generation &)> &change = {})
    {
        const QString file = u"Inbox/generated/"_s + name;
        Asset asset(std::nullopt, MediaType::image, file, name, {});
        asset.deletedAt = Date::now();
        store.library()->workspace().write(file, "x");
        GenerationJob job(std::nullopt, {.prompt = u"A fox"_s});
        Generation generation(asset.id, job, {.prompt = u"A fox"_s}, nullptr, 1, {});
        if (usd)
            generation.recordCost({.perImageUSD = *usd, .basis = u"falUnitPrice"_s, .note = u"List price."_s});
        // Runs after the defaults and before the insert, so a test can override what the
        // generation holds. A new assetID, for instance, leaves it without an asset, as the
        // picture keeps its own id.
        if (change)
            change(generation);
        store.library()->edit([&](Edit &edit) {
            edit.insert(asset);
            edit.insert(generation);
        });
        return store.tables().generations.record(generation.id);
    }

    void open(const Place &scope = Place::all)
    {
        view.open(scope);
        // A failure here leaves this function but not the calling test, which runs on. An empty
        // library ends in Empty, not Nothing, and so counts as open too.
        ASSERT_TRUE(soon([&] { return view.content() != CostReportViewModel::Nothing; }));
    }
    // The figures follow what changes, but not at once.
    bool total(const QString &text)
    {
        return soon([&] { return !view.summary().tiles.isEmpty() && view.summary().tiles.first().value == text; });
    }
    ChargeRow row(int at) const { return charges.index(at, 0).data(Qt::UserRole).value<ChargeRow>(); }

    WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    Payment payment{services.shell, standIns({}, {})};
    CostReports reports{services.shell, payment.billing()};
    CostReportViewModel &view = *reports.view();
    CostButtonViewModel &button = *reports.button();
    QAbstractItemModel &charges = *view.charges();
};

} // namespace

// Whatever becomes of an item, the header and the report tell the same sum.
TEST_F(CostReportPage, EveryCentCountsOnce)
{
    open();
    EXPECT_EQ(view.content(), CostReportViewModel::Empty);
    EXPECT_EQ(button.spoken(), u"Cost Report"_s);
    const auto expectSpent = [&](const char *usd) {
        EXPECT_TRUE(total(QLatin1String(usd))) << usd << " but " << qPrintable(view.summary().tiles.first().value);
        EXPECT_TRUE(soon([&] { return button.spoken() == u"Cost Report, %1 this month"_s.arg(QLatin1String(usd)); }))
            << qPrintable(button.spoken());
    };
    const Generation *paid = generate(u"paid.png"_s, 0.25);
    expectSpent("$0.25");
    // Three generations of $5 that must add nothing: a copy, an import and one whose asset doesn't
    // exist. Counting even one would show $5.25 or more.
    generate(u"copy.png"_s, 5, [](Generation &copy) { copy.copiedFromAssetID = QUuid::createUuid(); });
    generate(u"imported.png"_s, 5, [](Generation &imported) { imported.status = u"imported"_s; });
    generate(u"lost.png"_s, 5, [](Generation &lost) { lost.assetID = QUuid::createUuid(); });
    // The first charge carries the job of paid.png, whose $0.25 is counted already, so it must not
    // count again. The second has no job and adds its own: 0.25 + 0.50 = $0.75, in two rows.
    store.extraCharges().add({{.id = paid->jobID, .mediaType = u"image"_s, .usd = 0.25},
        {.title = u"Improve Prompt with AI"_s, .detail = u"A fox"_s, .usd = 0.5}});
    expectSpent("$0.75");
    EXPECT_EQ(charges.rowCount(), 2);
    // Pictures from generate() lie in the Trash, so this deletes them, but the money stays spent.
    waited(Trash(store).emptyTrash());
    expectSpent("$0.75");
    EXPECT_EQ(charges.rowCount(), 2);
    // Changes have to be written before the workspace is left. Going to another one and back makes
    // the sum below come from what was saved.
    waited(store.metadataWritten());
    waited(store.openWorkspace(folder.filePath(u"Other"_s)));
    waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
    open();
    expectSpent("$0.75");
}

TEST_F(CostReportPage, ShowsFiguresWhileTheLibraryKeepsChanging)
{
    Generation paid = *generate(u"paid.png"_s, 0.01);
    paid.parametersJSON = u"{}"_s;
    paid.recipeData = std::optional<QByteArray>();
    store.library()->edit([&](Edit &edit) {
        // The first generation and 9,999 copies at $0.01 make the $100.00 expected below. They
        // share one asset and one job, but each has its own id and must count.
        for (int more = 1; more < 10'000; ++more) { // reading them takes several steps
            Generation other = paid;
            other.id = QUuid::createUuid();
            edit.insert(other);
        }
    });
    // An interval of 0 fires on every pass of the event loop, so the library doesn't come to rest
    // while the report reads it. A report that waited for quiet, or began again at each change,
    // would not get to its total.
    QTimer import;
    QObject::connect(&import, &QTimer::timeout, [&] {
        const Asset *asset = store.tables().assets.record(paid.assetID);
        store.library()->edit([&](Edit &edit) { edit.set(asset, &Asset::favorite, !asset->favorite); });
    });
    import.start(0);
    open();
    EXPECT_TRUE(total(u"$100.00"_s));
}

TEST_F(CostReportPage, TellsEachCharge)
{
    const QUuid rome = insert(Project(u"Rome"_s, u"Rome"_s))->id;
    const Date now = Date::now();
    const GenerationJob *job = insert(GenerationJob(std::nullopt, {.prompt = u"A fox"_s}));
    const GenerationJob *ended = insert(GenerationJob(std::nullopt, {.prompt = u"An owl"_s}));
    ExtraCharge lost{.date = now + -6, .title = lostResult, .provider = u"fal.ai"_s, .mediaType = u"image"_s, .usd = 1};
    store.extraCharges().add({lost}); // and bought again since
    // The same loss, now tied to a job that has no generation. The one added before has no job,
    // and both must get a row.
    lost.id = ended->id;
    lost.date = now + -5;
    store.extraCharges().add({lost,
        {.date = now + -4,
            .title = u"gone.png"_s,
            .model = u"fal-ai/old"_s,
            .provider = u"OpenAI"_s,
            .projectID = rome,
            .mediaType = u"image"_s,
            .credits = 2},
        {.date = now + -3,
            .title = u"Plan Storyboard"_s,
            .detail = u"Two\nfoxes"_s,
            .provider = u"Pelora Credits"_s,
            .usd = 0.01,
            .credits = 1,
            .note = u"Paid."_s},
        {.id = job->id,
            .date = now + -2,
            .title = u"Paid result awaiting local save"_s,
            .provider = u"fal.ai"_s,
            .mediaType = u"image"_s,
            .usd = 0.04}});
    generate(u"new.png"_s, 0.25);
    open();
    ASSERT_EQ(charges.rowCount(), 6);
    EXPECT_EQ(view.chargesDetail(), u"6 charges, newest first"_s);
    const QList<CostShare> models = view.summary().models;
    EXPECT_TRUE(std::ranges::any_of(models, [](const CostShare &share) { return share.name == u"old"_s; }));
    // Newest first, so the reverse of the order in which they were added. The first title is the
    // prompt and not the file name, and the line break in the storyboard's detail becomes a space.
    // gone.png has credits but no dollars, and its payer isn't Pelora Credits, so its cost is "Not
    // recorded".
    const struct {
        const char *title, *payer, *cost, *note, *symbol, *end;
    } rows[] = {
        {"A fox", "My fal.ai key", "≈ $0.25", "List price.", "", " · Inbox"},
        {"Paid result awaiting local save", "My fal.ai key", "≈ $0.040", "No cost was recorded for this charge.", "hourglass",
            " · Inbox"},
        {"Plan Storyboard: Two foxes", "Pelora Credits", "1 credit ($0.01)", "Paid.", "sparkles", " · Inbox"},
        {"gone.png", "OpenAI key (retired)", "Not recorded", "No cost was recorded for this charge.", "trash",
            " · Rome · deleted"},
        {"Paid result that was not received", "My fal.ai key", "≈ $1.00", "No cost was recorded for this charge.",
            "exclamationmark.triangle", " · Inbox"},
        {"Paid result that was not received", "My fal.ai key", "≈ $1.00", "No cost was recorded for this charge.",
            "exclamationmark.triangle", " · Inbox"},
    };
    for (int at = 0; at < 6; ++at) {
        const ChargeRow shown = row(at);
        EXPECT_EQ(shown.title, QString::fromUtf8(rows[at].title));
        EXPECT_EQ(shown.payer, QString::fromUtf8(rows[at].payer));
        EXPECT_EQ(shown.cost, QString::fromUtf8(rows[at].cost));
        EXPECT_EQ(shown.note, QString::fromUtf8(rows[at].note));
        EXPECT_EQ(shown.symbol, QString::fromUtf8(rows[at].symbol));
        EXPECT_TRUE(shown.detail.endsWith(QString::fromUtf8(rows[at].end))) << qPrintable(shown.detail);
    }
}

TEST_F(CostReportPage, ShowsWhatIsAskedFor)
{
    const Project *rome = insert(Project(u"Rome"_s, u"Rome"_s));
    const QDate today = QDate::currentDate();
    // An hour into last month. addMonths() stops at the last valid day, so 31 March gives the end
    // of February and not a day in March.
    const Date lastMonth = calendarMonth(today.addMonths(-1)).start + 3600;
    // Each amount is twice the one before, so a sum tells which charges are in it: 7 is a, b and
    // c, and 15 takes in d. Those without a date fall in this month; b and the others without a
    // project belong to the Inbox.
    store.extraCharges().add({{.title = u"a"_s, .projectID = rome->id, .usd = 1}, {.title = u"b"_s, .usd = 2},
        {.date = lastMonth, .title = u"c"_s, .usd = 4}, {.date = lastMonth + -400. * 86'400, .title = u"d"_s, .usd = 8}});
    services.state.setFilter({.location = rome->id});
    button.open();
    EXPECT_TRUE(total(u"$1.00"_s));
    EXPECT_EQ(view.scopeName(), u"Rome"_s);
    const auto choose = [&](const QString &scope) {
        const QList<Choice> scopes = view.scopes();
        const auto found = std::ranges::find(scopes, scope, &Choice::title);
        EXPECT_FALSE(found->selected);
        found->choose();
        EXPECT_EQ(view.scopeName(), scope);
    };
    choose(u"Inbox"_s);
    EXPECT_TRUE(total(u"$2.00"_s));
    choose(u"All projects"_s);
    EXPECT_TRUE(total(u"$3.00"_s));
    view.setPeriod(u"last"_s);
    EXPECT_TRUE(total(u"$4.00"_s));
    // Last month must be in it whenever the test runs, so it can't be the calendar quarter: in
    // January, last month is December.
    view.setPeriod(u"quarter"_s);
    EXPECT_TRUE(total(u"$7.00"_s));
    view.setPeriod(u"all"_s);
    EXPECT_TRUE(total(u"$15.00"_s));

    // It begins anew whenever somebody comes, and forgets a project that is gone.
    services.state.setMode({});
    open(rome->id);
    EXPECT_EQ(view.period(), u"month"_s);
    store.library()->edit([&](Edit &edit) { edit.remove(rome); });
    EXPECT_EQ(view.scopeName(), u"All projects"_s);
}

TEST_F(CostReportPage, TheFileHoldsWhatStoodThereWhenTheButtonWasPressed)
{
    open();
    EXPECT_FALSE(view.canExport());
    generate(u"new.png"_s, 0.25);
    ASSERT_TRUE(soon([&] { return view.canExport(); }));
    view.exportCharges();
    FileChooser &files = services.files;
    ASSERT_EQ(files.asking(), FileChooser::ForName);
    EXPECT_TRUE(files.question().start.path().endsWith(u"/All-projects-costs.csv"_s));
    // Comes while the chooser is open. Waiting for $1.25 proves that the view has it, so a file
    // without it was filled from the rows of the earlier moment.
    store.extraCharges().add({{.title = u"Later"_s, .usd = 1}});
    ASSERT_TRUE(total(u"$1.25"_s));

    const Folder desktop(folder.path());
    desktop.write(u"costs.csv"_s, "old");
    files.answer({QUrl::fromLocalFile(folder.filePath(u"costs.csv"_s))});
    ASSERT_TRUE(soon([&] { return desktop.read(u"costs.csv"_s) != "old"; }));
    const QByteArray text = desktop.read(u"costs.csv"_s);
    EXPECT_TRUE(text.endsWith("Inbox,new.png,image,fal.ai,fal-ai/flux/schnell,0.2500,falUnitPrice,A fox\r\n"))
        << text.constData();
    EXPECT_EQ(text.count("\r\n"), 2);

    view.exportCharges();
    files.answer({QUrl::fromLocalFile(folder.filePath(u"missing/costs.csv"_s))});
    EXPECT_TRUE(soon([&] { return services.alerts.asking(); }));
}

TEST_F(CostReportPage, ANewMonthBeginsWhileTheWindowIsOpen)
{
    // Counted from the real date, as the charge below is dated by the real clock and has to fall
    // in the month shown.
    const QDate today = QDate::currentDate(), lastDay(today.year(), today.month(), today.daysInMonth());
    reports.today().clock = [&] { return lastDay; };
    reports.today().look();
    store.extraCharges().add({{.title = u"a"_s, .usd = 2}});
    open();
    EXPECT_TRUE(total(u"$2.00"_s));
    EXPECT_TRUE(soon([&] { return button.tip().startsWith(u"$2.00 used this month"); }));

    // The month is over, but nothing has looked at the clock yet. The export must match the page:
    // a header and one charge.
    reports.today().clock = [&] { return lastDay.addDays(1); };
    view.exportCharges();
    services.files.answer({QUrl::fromLocalFile(folder.filePath(u"costs.csv"_s))});
    ASSERT_TRUE(soon([&] { return QFile::exists(folder.filePath(u"costs.csv"_s)); }));
    EXPECT_EQ(Folder(folder.path()).read(u"costs.csv"_s).count("\r\n"), 2) << "the page still shows the month before";
    // Stands for the user coming back to the application, upon which the date is read again and
    // the old charge drops out.
    Q_EMIT qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    EXPECT_TRUE(soon([&] { return view.content() == CostReportViewModel::Empty; }));
    EXPECT_EQ(button.spoken(), u"Cost Report"_s);
}

TEST_F(CostReportPage, NobodyHearsOfCreditsWithoutAGateway)
{
    EXPECT_FALSE((view.subtitle() + button.tip()).contains(u"credit"_s, Qt::CaseInsensitive));
    Payment gateway(services.shell, standIns({}, u"http://127.0.0.1:1"_s));
    CostButtonViewModel inCredits(services.shell, gateway.billing(), reports.today());
    // A credit is worth $0.01 here, so dollars alone are enough to show "1 used".
    store.extraCharges().add({{.usd = 0.01}});
    EXPECT_TRUE(soon([&] { return inCredits.spoken() == u"Cost Report, 1 used"_s; }));
    EXPECT_EQ(inCredits.tip(),
        u"1 credit used this month. Cost Report: what your generations have cost, with charts by day, model and project."_s);
}
