#include "support/press_interval.h"
#include "ui/double_clicks.h"
#include "ui/key_repeats.h"
#include "ui/view_test.h"

#include <QKeyEvent>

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

class HeldKey : public ViewTest {
protected:
    HeldKey()
        : ViewTest(&notes)
    {
    }
    ~HeldKey() override { window.reset(); }

    void press(Qt::Key key, quint64 time)
    {
        for (const QEvent::Type type : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease})
            send(type, key, time);
    }
    void send(QEvent::Type type, Qt::Key key, quint64 time)
    {
        QKeyEvent event(type, key, {}, quint32(key), 0, 0);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(window.get(), &event);
    }
    // As X11 has it: each repeat is a release and a press at the same time, and nothing tells them from real ones.
    void hold(Qt::Key key)
    {
        send(QEvent::KeyPress, key, 100);
        for (const quint64 time : {600, 640, 680}) {
            send(QEvent::KeyRelease, key, time);
            send(QEvent::ShortcutOverride, key, time);
            for (Shortcut *shortcut : {&paste, &undo}) {
                QShortcutEvent event(key, 1);
                QCoreApplication::sendEvent(shortcut, &event);
            }
            send(QEvent::KeyPress, key, time);
        }
        send(QEvent::KeyRelease, key, 700);
    }

    Notes notes;
    Shortcut paste, undo;
    // As the application has them
    DoubleClicks doubleClicks;
    KeyRepeats repeats;
};

} // namespace

TEST_F(HeldKey, SendsRepeatsAfterItsPress)
{
    show("Item { focus: true; Keys.onPressed: event => notes.add(event.key === Qt.Key_A ? event.isAutoRepeat : 'other') }");
    undo.autoRepeat = true;
    hold(Qt::Key_A);
    EXPECT_EQ(notes.take(), (QStringList{"false", "true", "true", "true"}));
    EXPECT_EQ(std::pair(paste.activated, undo.activated), std::pair(0, 3));

    send(QEvent::KeyPress, Qt::Key_B, 700);
    send(QEvent::KeyPress, Qt::Key_A, 701);
    send(QEvent::KeyRelease, Qt::Key_A, 0);
    send(QEvent::KeyPress, Qt::Key_A, 0);
    EXPECT_EQ(notes.take(), (QStringList{"other", "false", "false"}));
}

TEST_F(HeldKey, ClicksAButtonOnce)
{
    for (const char *button : {"PeloraButton", "SymbolButton", "MenuRow", "PeloraCheckbox", "T.AbstractButton"}) {
        show(button + QByteArray(" { focus: true; onClicked: notes.add('clicked') }"));
        hold(Qt::Key_Space);
        EXPECT_EQ(notes.take(), QStringList("clicked")) << button;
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
        {"and held at the second time",
            [&](Qt::Key key) {
                send(QEvent::KeyPress, key, 1200);
                for (const quint64 time : {1700, 1740, 1780}) {
                    send(QEvent::KeyRelease, key, time);
                    send(QEvent::KeyPress, key, time);
                }
                send(QEvent::KeyRelease, key, 1800);
            },
            {"first"}},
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
