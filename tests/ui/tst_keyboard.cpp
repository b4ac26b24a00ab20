#include "support/press_interval.h"
#include "ui/double_clicks.h"
#include "ui/key_repeats.h"
#include "ui/view_test.h"

#include <QKeyEvent>
#include <qtestspontaneevent.h>

namespace {

class Notes : public QObject {
    Q_OBJECT

public:
    QStringList taken;

    Q_INVOKABLE void add(const QString &note) { taken << note; }
    QStringList take() { return std::exchange(taken, {}); }
};

class Shortcut : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool autoRepeat MEMBER autoRepeat)

public:
    bool autoRepeat = false;
    int activated = 0;

    bool event(QEvent *event) override { return event->type() == QEvent::Shortcut ? ++activated > 0 : QObject::event(event); }
};

// While a screen reader runs, Qt keeps each key until that has had a look at it, and then posts it anew, without its time.
class ScreenReader : public QObject {
public:
    ScreenReader() { qApp->installEventFilter(this); }

protected:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (!event->spontaneous() || (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease))
            return false;
        const auto &key = *static_cast<QKeyEvent *>(event);
        QCoreApplication::postEvent(object,
            new QKeyEvent(key.type(), key.key(), key.modifiers(), key.nativeScanCode(), 0, 0, key.text(), key.isAutoRepeat()));
        return true;
    }
};

class HeldKey : public ViewTest {
protected:
    HeldKey()
        : ViewTest(&notes)
    {
    }
    ~HeldKey() override { window.reset(); }

    void press(Qt::Key key, quint64 time)
    {
        down(key, time);
        up(key, time + 1);
    }
    void down(Qt::Key key, quint64 time)
    {
        tell(2, key, time);
        send(QEvent::ShortcutOverride, key, time);
        for (Shortcut *shortcut : {&paste, &undo}) {
            QShortcutEvent event(key, 1);
            QCoreApplication::sendEvent(shortcut, &event);
        }
        send(QEvent::KeyPress, key, time);
    }
    void up(Qt::Key key, quint64 time)
    {
        tell(3, key, time);
        send(QEvent::KeyRelease, key, time);
    }
    // As X11 has it: each repeat is a release and a press at the same time, and Qt doesn't tell them from real ones.
    void hold(Qt::Key key, quint64 time = 100)
    {
        down(key, time);
        for (const int later : {500, 540, 580}) {
            up(key, time + later);
            down(key, time + later);
        }
        up(key, time + 600);
    }

    Notes notes;
    Shortcut paste, undo;
    // As the application has them
    DoubleClicks doubleClicks;
    KeyRepeats repeats;
    bool timeless = false; // as fcitx5 hands keys on
    bool readerIsSlow = false;

    // By the server, before Qt or an input method see it
    void tell(quint8 type, Qt::Key key, quint64 time)
    {
        const struct {
            quint8 type, key;
            quint16 number;
            quint32 time;
        } told{type, quint8(key), 0, quint32(time)};
        repeats.nativeEventFilter("xcb_generic_event_t", const_cast<void *>(static_cast<const void *>(&told)), nullptr);
    }
    void send(QEvent::Type type, Qt::Key key, quint64 time)
    {
        QKeyEvent event(type, key, {}, quint32(key), 0, 0);
        event.setTimestamp(timeless ? 0 : time);
        QSpontaneKeyEvent::setSpontaneous(&event);
        qApp->notify(window.get(), &event);
        if (!readerIsSlow)
            QCoreApplication::sendPostedEvents(window.get());
    }
};

} // namespace

TEST_F(HeldKey, SendsRepeatsAfterItsPress)
{
    show("Item { focus: true; Keys.onPressed: event => notes.add(event.key === Qt.Key_A ? event.isAutoRepeat : 'other') }");
    undo.autoRepeat = true;
    hold(Qt::Key_A);
    EXPECT_EQ(notes.take(), (QStringList{"false", "true", "true", "true"}));
    EXPECT_EQ(std::pair(paste.activated, undo.activated), std::pair(1, 4));

    press(Qt::Key_B, 700);
    press(Qt::Key_A, 701);
    press(Qt::Key_A, 703);
    EXPECT_EQ(notes.take(), (QStringList{"other", "false", "false"}));
}

// Each with and without an input method and a screen reader, which both hand keys on later and without their time.
TEST_F(HeldKey, IsTheSameWhoeverHasHadALookAtIt)
{
    std::optional<ScreenReader> reader;
    const std::function<void(Qt::Key)> held = [&](Qt::Key key) { hold(key); }, twice = [&](Qt::Key key) {
        press(key, 1000);
        press(key, 1200);
    };
    const auto sent = [&](Qt::Key key) {
        for (int i = 0; i < 2; ++i) {
            down(key, 0);
            up(key, 0);
        }
    };
    const struct {
        const char *what;
        int interval;
        std::function<void(Qt::Key)> keys;
        QStringList atButton, atOpener;
    } cases[] = {
        {"held", PressInterval::always, held, {"clicked"}, {"opened"}},
        {"held for long", PressInterval::never, held, {"clicked"}, {"opened"}},
        {"twice", PressInterval::always, twice, {"clicked", "clicked"}, {"opened"}},
        {"and later again", PressInterval::never, twice, {"clicked", "clicked"}, {"opened", "paid"}},
        {"twice by a program that gives no time", PressInterval::never, sent, {"clicked", "clicked"}, {"opened", "paid"}},
    };
    for (const char *with : {"nobody", "an input method", "a screen reader", "both"}) {
        timeless = with == "an input method"_L1 || with == "both"_L1;
        if (with == "a screen reader"_L1)
            reader.emplace();
        for (const auto &[what, milliseconds, keys, atButton, atOpener] : cases) {
            const PressInterval interval(milliseconds);
            for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space}) {
                const std::string which = QString("%1 %2, with %3").arg(key).arg(what, with).toStdString();
                show("PeloraButton { focus: true; onClicked: notes.add('clicked') }");
                keys(key);
                EXPECT_EQ(notes.take(), atButton) << which;
                press(Qt::Key_A, 3000);
                show("PeloraButton { focus: true; onClicked: { notes.add('opened'); pay.forceActiveFocus(); } }\n"
                     "PeloraButton { id: pay; onClicked: notes.add('paid') }");
                keys(key);
                EXPECT_EQ(notes.take(), atOpener) << which;
                press(Qt::Key_A, 3000);
            }
        }
        show("Item { focus: true; Keys.onPressed: event => notes.add(event.isAutoRepeat) }");
        hold(Qt::Key_Return);
        // Or the next Return, which may go by the computer's clock, would be one with this soon after the computer has started.
        press(Qt::Key_A, 3000);
        EXPECT_EQ(notes.take(), (QStringList{"false", "true", "true", "true", "false"})) << with;
    }
}

// As a Wayland compositor within X11 hands it on: the application hears nothing from the server itself.
TEST_F(HeldKey, IsKnownByItsTimesWhereNoServerTells)
{
    show("Item { focus: true; Keys.onPressed: event => notes.add(event.isAutoRepeat) }");
    for (const quint64 time : {100, 600, 640}) {
        send(QEvent::ShortcutOverride, Qt::Key_Return, time);
        send(QEvent::KeyPress, Qt::Key_Return, time);
        send(QEvent::KeyRelease, Qt::Key_Return, time < 600 ? 600 : 640);
    }
    EXPECT_EQ(notes.take(), (QStringList{"false", "true", "true"}));
}

// The server has told of the repeats, too, before Qt hands on the press.
TEST_F(HeldKey, CountsWhenTheApplicationStoodStill)
{
    show("PeloraButton { focus: true; onClicked: notes.add('clicked') }");
    tell(2, Qt::Key_Return, 100);
    tell(3, Qt::Key_Return, 600);
    tell(2, Qt::Key_Return, 600);
    for (const quint64 time : {100, 600}) {
        send(QEvent::ShortcutOverride, Qt::Key_Return, time);
        send(QEvent::KeyPress, Qt::Key_Return, time);
        send(QEvent::KeyRelease, Qt::Key_Return, 600);
    }
    EXPECT_EQ(notes.take(), QStringList("clicked"));
}

TEST_F(HeldKey, PressesNothingAstrayWhenAScreenReaderIsSlow)
{
    const PressInterval interval(400);
    const ScreenReader reader;
    readerIsSlow = true;
    show("PeloraButton { focus: true; onClicked: { notes.add('opened'); pay.forceActiveFocus(); } }\n"
         "PeloraButton { id: pay; onClicked: notes.add('paid') }");
    press(Qt::Key_Return, 1000);
    press(Qt::Key_Return, 1200);
    QCoreApplication::sendPostedEvents(window.get());
    EXPECT_EQ(notes.take(), QStringList("opened"));
    press(Qt::Key_Return, 2000);
    QCoreApplication::sendPostedEvents(window.get());
    EXPECT_EQ(notes.take(), QStringList("paid"));
}

TEST_F(HeldKey, ClicksAButtonOnce)
{
    for (const char *button : {"PeloraButton", "SymbolButton", "MenuRow", "PeloraCheckbox", "T.AbstractButton"}) {
        show(button + QByteArray(" { focus: true; onClicked: notes.add('clicked') }"));
        hold(Qt::Key_Space);
        EXPECT_EQ(notes.take(), QStringList("clicked")) << button;
        press(Qt::Key_A, 1000);
    }
    show("PeloraButton { focus: true; onClicked: notes.add('clicked') }");
    hold(Qt::Key_Return);
    EXPECT_EQ(notes.take(), QStringList("clicked"));
}

TEST_F(HeldKey, ClicksNoButtonThatAppearsMeanwhile)
{
    show("Item { focus: true; Keys.onPressed: next.forceActiveFocus() }\n"
         "PeloraButton { id: next; onClicked: notes.add('clicked') }");
    hold(Qt::Key_Space);
    EXPECT_EQ(notes.take(), QStringList());
    hold(Qt::Key_Space);
    EXPECT_EQ(notes.take(), QStringList("clicked"));
}

// As that of a panel which the button opens.
TEST_F(HeldKey, ReturnSendsNoTextThatGetsTheKeyboardMeanwhile)
{
    const PressInterval interval(400);
    show("PeloraButton { focus: true; onClicked: field.forceActiveFocus() }\n"
         "PeloraField { id: field; onAccepted: notes.add('sent') }");
    hold(Qt::Key_Return);
    EXPECT_EQ(notes.take(), QStringList());
    press(Qt::Key_Return, 2000);
    EXPECT_EQ(notes.take(), QStringList("sent"));
}

// The first button gives the keyboard to the second.
TEST_F(HeldKey, CountsWhereItWasPressedFirst)
{
    const PressInterval interval(400);
    const struct {
        const char *what;
        std::function<void(Qt::Key)> then;
        QStringList clicked;
    } cases[] = {
        {"twice", [&](Qt::Key key) { press(key, 1200); }, {"first"}},
        {"and then another that presses buttons", [&](Qt::Key) { press(Qt::Key_Enter, 1200); }, {"first"}},
        {"again and again",
            [&](Qt::Key key) {
                for (const quint64 time : {1300, 1600, 1900})
                    press(key, time);
            },
            {"first"}},
        {"and held at the second time", [&](Qt::Key key) { hold(key, 1200); }, {"first"}},
        {"once, and later again", [&](Qt::Key key) { press(key, 1400); }, {"first", "second"}},
        {"with another key between",
            [&](Qt::Key key) {
                press(Qt::Key_A, 1100);
                press(key, 1200);
            },
            {"first", "second"}},
    };
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Space}) {
        for (const auto &[what, then, clicked] : cases) {
            show("PeloraButton { focus: true; onClicked: { notes.add('first'); second.forceActiveFocus(); } }\n"
                 "PeloraButton { id: second; onClicked: notes.add('second') }");
            press(key, 1000);
            then(key);
            EXPECT_EQ(notes.take(), clicked) << key << ' ' << what;
            press(Qt::Key_A, 2000);
        }
    }
}

// It had the keyboard before, and its page hands that on to it.
TEST_F(HeldKey, AClickBesideAButtonDoesNotLetTheNextKeyPressIt)
{
    show("FocusScope { id: page; width: 300; height: 200; activeFocusOnTab: true; KeyboardFrame { }\n"
         "MouseArea { anchors.fill: parent; onPressed: page.forceActiveFocus(Qt.MouseFocusReason) }\n"
         "PeloraButton { text: 'Buy'; onClicked: notes.add('bought') }\n"
         "PeloraText { y: 100; text: 'Beside' } }\n"
         "PeloraField { y: 250; Accessible.name: 'Field' }");
    hand().tabTo("Buy");
    hand().click("Field");
    hand().click("Beside");
    EXPECT_TRUE(soon([&] { return !hand().item("Buy").hasActiveFocus() && !hand().item("Field").hasActiveFocus(); }));
    hand().key(Qt::Key_Space);
    EXPECT_EQ(notes.take(), QStringList());
}

// Such as a player or a preview
TEST_F(HeldKey, SpaceIsHeardAtOnceByWhatIsNoButton)
{
    const PressInterval interval(400);
    show("PeloraButton { focus: true; onClicked: player.forceActiveFocus() }\n"
         "Item { id: player; Keys.onSpacePressed: notes.add('plays') }");
    for (const quint64 time : {1000, 1100, 1200})
        press(Qt::Key_Space, time);
    EXPECT_EQ(notes.take(), (QStringList{"plays", "plays"}));
}

// Space closes a preview, and Return opens what lies beneath at its full size.
TEST_F(HeldKey, ReturnIsHeardAtOnceWhereSpaceHasLed)
{
    const PressInterval interval(400);
    show("Item { focus: true; Keys.onSpacePressed: grid.forceActiveFocus() }\n"
         "Item { id: grid; Keys.onReturnPressed: notes.add('opened') }");
    press(Qt::Key_Space, 1000);
    press(Qt::Key_Return, 1200);
    EXPECT_EQ(notes.take(), QStringList("opened"));
}

#include "tst_keyboard.moc"
