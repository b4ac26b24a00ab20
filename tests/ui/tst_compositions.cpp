#include "ui/compositions.h"
#include "ui/view_test.h"

#include <QInputMethodEvent>

namespace {

class Composition : public ViewTest {
protected:
    Composition()
    {
        show("PeloraField { id: field; objectName: 'field'; focus: true }\n"
             "T.TextArea { id: area; objectName: 'area'; y: 100; width: 200; height: 50 }\n"
             "PeloraButton { y: 200; text: 'Read'; property string read; onClicked: read = field.text + '/' + area.text }");
    }

    // As an input method does, for whatever has the keyboard.
    static void send(const QString &preedit, const QString &commit = {})
    {
        QInputMethodEvent event(preedit, {});
        event.setCommitString(commit);
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }
    std::string read() const
    {
        hand().click("Read");
        return hand().item("Read").property("read").toString().toStdString();
    }

    const Compositions compositions;
};

} // namespace

TEST_F(Composition, IsTextBeforeAButtonReadsIt)
{
    send(u"ㅎ"_s);
    send({}, u"한"_s);
    send(u"글"_s);
    EXPECT_EQ(read(), "한글/");
    send({}, u"글"_s); // ibus tells it once more
    EXPECT_EQ(read(), "한글/");
    send(u"글"_s);
    send({}, u"글"_s);
    EXPECT_EQ(read(), "한글글/") << "that was written anew";
}

TEST_F(Composition, StaysWhereItWasWrittenWhenAClickMovesTheKeyboard)
{
    auto &field = *window->findChild<QQuickItem *>("field"), &area = *window->findChild<QQuickItem *>("area");
    send({}, u"한"_s);
    send(u"글"_s);
    QTest::mouseClick(window.get(), Qt::LeftButton, {}, QPoint(2, int(field.height() / 2)));
    EXPECT_EQ(field.property("cursorPosition"), 0);
    send(u"나"_s);
    QTest::mouseClick(window.get(), Qt::LeftButton, {}, area.mapToScene({5, 5}).toPoint());
    EXPECT_TRUE(area.hasActiveFocus());
    send({}, u"나"_s);
    send(u"무"_s);
    EXPECT_EQ(read(), "나한글/무");
}

TEST_F(Composition, IsTextBeforeATouchDoesSomething)
{
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    send(u"글"_s);
    const QPoint button = hand().item("Read").mapToScene({10, 10}).toPoint();
    QTest::touchEvent(window.get(), screen.get()).press(0, button);
    QTest::touchEvent(window.get(), screen.get()).release(0, button);
    EXPECT_EQ(hand().item("Read").property("read"), u"글/"_s);
}
