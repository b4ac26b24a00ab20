#include "picker_test.h"

#include <QSemaphore>

#include <gtest/gtest.h>

using Step = QueueProvider::Step;

namespace {

class ModelBrowser : public PickerTest {
protected:
    // Copies the rows out of the Qt model, so a list taken earlier doesn't change with the
    // browser.
    QList<ModelBrowserItem> rows() const
    {
        QList<ModelBrowserItem> rows;
        for (int i = 0; i < browser.rows()->rowCount(); ++i)
            rows.append(browser.rows()->index(i, 0).data(Qt::UserRole).value<ModelBrowserItem>());
        return rows;
    }
    // An id that isn't listed gives a default item. A check that a flag is false therefore also
    // passes when the row is gone; to show that a row is there, test its id.
    ModelBrowserItem row(const QString &id) const
    {
        const QList<ModelBrowserItem> all = rows();
        const auto found = std::ranges::find(all, id, &ModelBrowserItem::id);
        return found == all.end() ? ModelBrowserItem() : *found;
    }

    ModelBrowserViewModel &browser = *controls.browser();
};

} // namespace

TEST_F(ModelBrowser, SearchesOnceTheUserPauses)
{
    // Atomic because the hook runs on another thread than the test.
    std::atomic<int> searches = 0;
    provider.onAnswer([&](Step step, HttpAnswer &) { searches += step == Step::Models; });
    browser.setOpen(true);
    // No events are handled between these calls, so to the browser they are one burst of typing.
    // The single search counted below also covers the opening of the browser.
    for (const char *typed : {"s", "st", "stu", "studio/l"})
        browser.setQuery(typed);
    runUntil([&] { return !rows().isEmpty(); });
    EXPECT_EQ(rows().size(), 1);
    EXPECT_EQ(row("studio/linocut").name, u"Linocut"_s);
    EXPECT_EQ(searches, 1);

    browser.setQuery("nothing of the kind");
    runUntil([&] { return !browser.message().isEmpty(); });
    EXPECT_EQ(browser.message(), u"No models match."_s);

    // The old query would otherwise still narrow the category and leave it empty.
    browser.setQuery({});
    browser.setCategory("image-to-video");
    runUntil([&] { return !rows().isEmpty(); });
    EXPECT_EQ(browser.message(), QString());
    EXPECT_FALSE(row("studio/living-photo").id.isEmpty());

    // Offline, what was found stays.
    provider.onAnswer([](Step, HttpAnswer &answer) { answer.cut = HttpAnswer::Cut::BeforeStatus; });
    browser.setCategory("text-to-image");
    runUntil([&] { return !browser.message().isEmpty(); });
    EXPECT_TRUE(browser.message().startsWith("Could not load the model list: ")) << qPrintable(browser.message());
    EXPECT_FALSE(row("studio/living-photo").id.isEmpty());
    EXPECT_FALSE(browser.isLoading());
}

TEST_F(ModelBrowser, AddsAndRemovesModels)
{
    browser.setOpen(true);
    runUntil([&] { return !rows().isEmpty(); });
    EXPECT_TRUE(row("fal-ai/flux/schnell").builtIn);

    QSemaphore answers; // else an answer may be there before the next line
    // Holds the answer until the semaphore is released, so that the row can be seen while it is
    // being added.
    provider.onAnswer([&](Step, HttpAnswer &) { answers.acquire(); });
    browser.add("studio/from-sketch");
    EXPECT_TRUE(row("studio/from-sketch").adding);
    browser.add("studio/linocut"); // one at a time
    // Lets one answer through. Clearing the hook then keeps later answers from waiting for a
    // release that never comes.
    answers.release();
    provider.onAnswer({});
    // canAdd turns true again once the attempt is over, even though it failed.
    runUntil([&] { return browser.canAdd(); });
    EXPECT_EQ(row("studio/from-sketch").problem, u"Sketch to Picture needs inputs Pelora cannot supply yet: sketch_url."_s);
    EXPECT_FALSE(row("studio/linocut").added);

    controls.picker()->setOpen(true);
    browser.add("studio/linocut");
    runUntil([&] { return row("studio/linocut").added; });
    const QAbstractItemModel &offered = *controls.picker()->rows();
    // A model that was just added comes last in the picker, which was already open.
    EXPECT_EQ(offered.index(offered.rowCount() - 1, 0).data(Qt::UserRole).value<ModelPickerItem>().name, u"Linocut"_s);
    browser.remove("studio/linocut");
    // Removing needs no answer from the provider, so the row changes at once.
    EXPECT_FALSE(row("studio/linocut").added);

    browser.add("studio/watercolor");
    // Closing the browser doesn't call off an addition under way. The catalog is asked directly,
    // as that is where the model has to arrive.
    browser.setOpen(false);
    runUntil([&] { return services.catalog.model("studio/watercolor").has_value(); });
}

TEST_F(ModelBrowser, SaysNothingOfCreditsWithoutAGateway)
{
    EXPECT_TRUE(browser.introduction().contains("Pay With"));
    // A second payment on the same shell but with an empty gateway address, so only the gateway
    // makes the difference.
    Payment ownKey(services.shell, standIns(provider.hosts(), {}));
    ModelControls other(services.catalog, models, ownKey);
    EXPECT_EQ(other.browser()->introduction(), u"Add the models you want in the composer."_s);
    other.picker()->setOpen(true);
    EXPECT_TRUE(other.picker()->payers().isEmpty());
    EXPECT_TRUE(controls.picker()->payers().isEmpty()) << "it isn't known yet whether the account may use a key";
    // Once the account is refreshed, the picker offers both ways to pay.
    waited(payment.account().refresh());
    EXPECT_EQ(controls.picker()->payers().size(), 2);
}
