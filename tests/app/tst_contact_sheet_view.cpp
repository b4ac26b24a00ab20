/*
 * Tests the page of a contact sheet: its cards, its keys, the clips that play on it and a sheet
 * that opens late. ContactSheetView saves a sheet, opens it and finds playing clips by walking
 * through the window's items. ComparisonView adds a provider for orders that are still running,
 * and LateSheet a gateway whose price answers can be held back. Results are mostly read from the
 * shared workspace state, which holds the mode and the inspected item.
 */
#include "app/own_key_test.h"
#include "preview/player_picture.h"
#include "providers/comparison_models.h"
#include "support/media_files.h"
#include "support/stand_in_gateway.h"

#include <QSemaphore>

namespace {

class ContactSheetView : public WindowTest {
protected:
    explicit ContactSheetView(const Outside &outside = {})
        : WindowTest(outside)
    {
        session.window()->resize(1360, 880);
        session.root().inspector()->setVisible(false); // it plays the inspected clip, too
    }

    void open(const QList<QUuid> &assetIDs)
    {
        const QUuid id = services.savedSheets.createContactSheet(assetIDs, {}).id;
        services.state.openContactSheet({ContactSheetSource::saved, {id}});
    }
    // Numbers start at 1, but lists of ids at 0: card(2) belongs to ids[1].
    static QString card(int number) { return u"Imported media, %1.png"_s.arg(number); }

    QList<Player *> playing() const
    {
        QList<Player *> found;
        // A std::function, because the lambda has to call itself. Visibility isn't asked about, so
        // a clip that goes on playing out of sight is counted as well.
        const std::function<void(QQuickItem *)> search = [&](QQuickItem *item) {
            if (const auto *picture = qobject_cast<PlayerPicture *>(item); picture && picture->player()->isPlaying())
                found.append(picture->player());
            std::ranges::for_each(item->childItems(), search);
        };
        search(session.window()->contentItem());
        return found;
    }
    bool plays(int count) const
    {
        return soon([&] { return playing().size() == count; });
    }
};

using ComparisonView = OwnKeyTest<ContactSheetView>;

// As the first base of LateSheet it is built before the window, whose constructor needs both
// addresses, and destroyed after it.
struct StandInSeller {
    StandInGateway gateway;
    QueueProvider provider;
};

// The sheet of an order that is paid with credits, for which the gateway is first asked what it takes now.
class LateSheet : protected StandInSeller, public ContactSheetView {
protected:
    LateSheet()
        : ContactSheetView(standIns(provider.hosts(), gateway.address()))
    {
        Payment &payment = *session.root().payment();
        waited(payment.account().refresh());
        payment.billing().setPicked(Billing::credits);
        // Long enough that the order goes on waiting for as long as compare() holds the prices
        // back.
        payment.billing().orderPatience = std::chrono::minutes(1);
        ChosenModels &models = session.root().composer()->state().models();
        // Two chosen models turn an order into a comparison, and it is a comparison that opens a
        // contact sheet.
        for (const ComparisonModel &model : allComparisonModels(services.catalog).first(2))
            models.selectModel(model, true);
    }

    // Sends this prompt, does something before the sheet opens, and waits for that.
    void compare(const QString &prompt, const std::function<void()> &meanwhile)
    {
        // Shared with the gateway's callback, which keeps its own copy and can still be called
        // when compare() has returned.
        const auto answers = std::make_shared<QSemaphore>();
        gateway.onAnswer([=](StandInGateway::Step step, HttpAnswer &) {
            // Holds back the price answers alone. acquire() blocks the thread that gives the
            // answer, so this can't be the thread that runs the test.
            if (step == StandInGateway::Step::Prices)
                answers->acquire();
        });
        // With the prices still known there would be no request to hold back, and the sheet could
        // open before meanwhile() has run.
        Q_EMIT session.root().payment()->gateway().changed(); // it forgets the prices
        hand().key(Qt::Key_L, Qt::ControlModifier);
        hand().type(prompt);
        hand().key(Qt::Key_Return);
        const SubmitViewModel &submit = *session.root().composer()->submit();
        EXPECT_TRUE(submit.busy());
        meanwhile();
        // Each price request takes one permit and later requests meet the same semaphore, so far
        // more are released than one order needs.
        answers->release(1000);
        EXPECT_TRUE(soon([&] { return !submit.busy(); }));
        EXPECT_EQ(services.state.mode().kind, WorkspaceMode::contactSheet);
    }
};

} // namespace

TEST_F(ComparisonView, ResultsTakeThePlacesOfTheirCards)
{
    provider.hold(true);
    const QList<ComparisonModel> models = allComparisonModels(services.catalog).first(2);
    const QUuid id = session.root().jobs()->orders().enqueueComparison({.prompt = "A fox", .count = 2}, models, {});
    services.state.openContactSheet({ContactSheetSource::batch, {id}});
    hand().item("0 items · 0/2 models complete");
    const QString waiting = models[0].model.name + ", output 2, generating";
    hand().item(waiting);
    provider.hold(false);
    // Two models with two outputs each make the four items.
    hand().item("4 items · 2/2 models complete");
    EXPECT_TRUE(vanishes(waiting));
    hand().item(models[0].model.name + ", A fox");
}

TEST_F(ContactSheetView, LeadsToItsItemsAndBack)
{
    const QList<QUuid> ids{addItem(), addItem(), addItem()};
    open(ids);
    const WorkspaceState &state = services.state;
    hand().click(card(1));
    EXPECT_EQ(state.inspectedID(), ids[0]);
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(state.mode().id, ids[1]);
    hand().item("2 of 3");
    // Moves on to the third item within the viewer, so Escape must return to the sheet with that
    // one inspected and not the one that was opened.
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Escape);
    EXPECT_EQ(state.mode().kind, WorkspaceMode::contactSheet);
    EXPECT_EQ(state.inspectedID(), ids[2]);
    hand().item(card(3));
    hand().key(Qt::Key_Left);
    EXPECT_EQ(state.inspectedID(), ids[1]);

    const QQuickItem &first = hand().item(card(1));
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, first.mapToScene({80, 80}).toPoint());
    EXPECT_EQ(state.mode().id, ids[0]);
}

TEST_F(ContactSheetView, ItsCardsAnswerToKeysAndClicks)
{
    const QList<QUuid> ids{addItem(), addItem(), addItem(), addItem()};
    open(ids);
    hand().click("Rate 3 stars");
    hand().click("Status, Draft");
    hand().click("Approved");
    // Asks for both changes on the same item. Had the stars and the status gone to different
    // cards, the count would be 0.
    const auto changed = [&](const QUuid &id) { return item(id).rating == 3 && item(id).statusRaw == "approved"; };
    EXPECT_EQ(std::ranges::count_if(ids, changed), 1);

    hand().click(card(2));
    // From the card, Tab leads to the control that takes it off the sheet, and Space presses it.
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Space);
    ASSERT_TRUE(vanishes(card(2)));

    // Another card has moved under the pointer by the time of the second click.
    const QQuickItem &first = hand().item(card(1));
    const QPoint cross = first.mapToScene({first.width() - 20, 20}).toPoint();
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, cross);
    ASSERT_TRUE(vanishes(card(1)));
    EXPECT_TRUE(hand().shows(card(3)) && hand().shows(card(4)));
}

TEST_F(ContactSheetView, PlaysClipsSideBySideWhileTheyAreSeen)
{
    const QString file = makeClip(folder.filePath("clip.mp4"));
    QList<QUuid> ids;
    for (int number = 1; number <= 3; ++number) {
        ids.append(addItem([&](Asset &asset) {
            asset.mediaType = rawText(MediaType::video);
            asset.localFilePath = u"Inbox/%1.mp4"_s.arg(number);
        }));
        // QFile::copy() doesn't overwrite, so a file that is already at this path has to go first.
        QFile::remove(services.store.workspacePath() + u"/Inbox/%1.mp4"_s.arg(number));
        ASSERT_TRUE(QFile::copy(file, services.store.workspacePath() + u"/Inbox/%1.mp4"_s.arg(number)));
    }
    open(ids);
    hand().click("Play video");
    ASSERT_TRUE(plays(1));
    EXPECT_FALSE(playing().first()->isMuted());
    hand().click("Play All");
    ASSERT_TRUE(plays(3));
    EXPECT_TRUE(std::ranges::all_of(playing(), &Player::isMuted));
    EXPECT_FALSE(hand().shows("Play video"));
    // Ends the joint playback but not the clip that was started on its own before: one remains,
    // and it has its sound back.
    hand().click("Pause All");
    ASSERT_TRUE(plays(1));
    EXPECT_FALSE(playing().first()->isMuted());

    hand().click("Play All");
    ASSERT_TRUE(plays(3));
    session.window()->resize(900, 500); // leaves room for one line of two
    // The third card no longer fits into the view, so its clip stops while the other two go on.
    EXPECT_TRUE(plays(2));
    services.state.openAsset(ids[0], ids);
    EXPECT_TRUE(plays(0));
}

TEST_F(LateSheet, LeavesTheKeyboardWithWhoeverTypes)
{
    const ComposerState &composer = session.root().composer()->state();
    compare(u"A fox"_s, [&] { hand().type(u" A bear"_s); });
    // Typed when the sheet is already open, and it still goes to the prompt. The "A fox" that was
    // sent is gone, but what was typed since then has stayed.
    hand().type(u"s"_s);
    EXPECT_EQ(composer.text(), u" A bears"_s);

    // Leaves the first sheet, which would otherwise satisfy the check of the mode at the end of
    // compare().
    services.state.setMode({});
    // No text is added this time, so the " A bears" still in the prompt is sent. As nobody types
    // meanwhile, the new sheet may take the keyboard.
    compare(u""_s, [] {});
    EXPECT_EQ(composer.text(), u""_s);
    hand().key(Qt::Key_Right);
    EXPECT_TRUE(hand().item(u"Contact sheet"_s).hasActiveFocus());
}
