#include "shell/alerts.h"
#include "ui/announcer.h"

#include <gtest/gtest.h>

TEST(Alerts, AskAtOnceAndTellOneAfterTheOther)
{
    Announcer announcer;
    Alerts alerts(announcer);
    const auto answer = [&](int choice) {
        const QString message = alerts.question().message;
        alerts.answer(choice);
        return message.toStdString();
    };
    for (const char *message : {"first", "second", "first"})
        alerts.tell(QLatin1String(message));
    bool quit = false;
    const Question question{
        u"Quit?"_s, u"question"_s, {{.title = u"Quit"_s, .action = [&] { quit = true; }}, {.title = u"Stay"_s, .action = [] {}}}};
    alerts.ask(question);
    alerts.ask(question); // the window is closed once more

    EXPECT_EQ(answer(-1), "question") << "Escape";
    EXPECT_FALSE(quit);
    EXPECT_EQ(answer(0), "first");
    EXPECT_EQ(answer(0), "second");
    EXPECT_FALSE(alerts.asking());
    EXPECT_EQ(alerts.question().message, u"second"_s) << "while it fades";
}

// There is no window here that would give them the keyboard.
TEST(Alerts, AreHeardWithoutTheKeyboard)
{
    Announcer announcer;
    Alerts alerts(announcer);
    QStringList said;
    QObject::connect(&announcer, &Announcer::said, &alerts, [&](const QString &text) { said += text; });
    alerts.tell("first");
    alerts.tell("second");
    EXPECT_EQ(said, QStringList("Pelora Studio\nfirst"));
    alerts.answer();
    EXPECT_EQ(said.value(1), "Pelora Studio\nsecond");
    alerts.answer();
    EXPECT_EQ(said.size(), 2);
}

TEST(Alerts, SayEqualLinesOnce)
{
    Announcer announcer;
    Alerts alerts(announcer);
    alerts.tell(u"The disk is full.\n\nb.png: unreadable\n\nThe disk is full.\nThe disk is full."_s);
    EXPECT_EQ(alerts.question().message, "The disk is full. (3 times)\n\nb.png: unreadable\n");
}

TEST(Alerts, RunFromLeftToRightWhateverNameTheyBeginWith)
{
    Announcer announcer;
    Alerts alerts(announcer);
    alerts.tell(u"صورة.png: unreadable"_s);
    EXPECT_FALSE(alerts.question().message.isRightToLeft());
}
