#include "support/press_interval.h"
#include "ui/text_clicks.h"
#include "ui/view_test.h"

#include <QStyleHints>

namespace {

class TextClick : public ViewTest {
protected:
    void open(const char *field)
    {
        show(QByteArray(field) + " { width: 200; placeholderText: 'Story'; text: 'A walk' }");
        text = &hand().item("Story");
        beginning = text->mapToScene({8, 8}).toPoint();
        end = beginning + QPoint(150, 0);
        // The clock of a test begins at 0, where the first click would follow upon a double click.
        QTest::mouseClick(window.get(), Qt::LeftButton, {}, end);
        text->setFocus(false);
    }
    void click(QPoint place) const { QTest::mouseClick(window.get(), Qt::LeftButton, {}, place); }
    void press(QPoint place) const { QTest::mousePress(window.get(), Qt::LeftButton, {}, place); }
    void move(QPoint place) const { QTest::mouseMove(window.get(), place); }
    void release(QPoint place) const { QTest::mouseRelease(window.get(), Qt::LeftButton, {}, place); }
    std::string selected() const { return text->property("selectedText").toString().toStdString(); }

    const TextClicks textClicks;
    QQuickItem *text = nullptr;
    QPoint beginning, end;
};

} // namespace

TEST_F(TextClick, PlacesTheCursorAndSelectsOnceItIsADrag)
{
    const QPoint slip(QGuiApplication::styleHints()->startDragDistance() - 1, 0);
    for (const char *field : {"PeloraField", "PeloraTextArea"}) {
        SCOPED_TRACE(field);
        open(field);
        press(beginning);
        EXPECT_TRUE(text->hasActiveFocus()) << "however long the button stays down";
        EXPECT_EQ(text->property("cursorPosition"), 0);
        move(beginning + slip);
        release(beginning + slip);
        EXPECT_EQ(selected(), "") << "the next key would replace it";

        press(beginning);
        move(end);
        EXPECT_EQ(selected(), "A walk");
        move(beginning);
        EXPECT_EQ(selected(), "") << "it may go back";
        release(beginning);
    }
}

TEST_F(TextClick, SelectsNothingUnlessItFollowsADoubleClickAtOnce)
{
    open("PeloraTextArea");
    click(beginning);
    EXPECT_EQ(selected(), "");
    for (const int interval : {PressInterval::always, PressInterval::never}) {
        QTest::mouseDClick(window.get(), Qt::LeftButton, {}, beginning);
        EXPECT_EQ(selected(), "A");
        const PressInterval pressInterval(interval);
        click(beginning);
        EXPECT_EQ(selected(), interval == PressInterval::never ? "" : "A walk");
    }
}

TEST_F(TextClick, SelectsLinesWhenItGoesStraightDown)
{
    open("PeloraTextArea");
    text->setProperty("text", "one\ntwo\nthree");
    press(beginning);
    for (int y = 0; y <= 20; y += 4)
        move(beginning + QPoint(0, y));
    EXPECT_EQ(selected(), "one\n");
    release(beginning + QPoint(0, 20));
}
