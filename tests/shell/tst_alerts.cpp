#include "shell/alerts.h"

#include <gtest/gtest.h>

TEST(Alerts, AskAtOnceAndTellOneAfterTheOther)
{
    Alerts alerts;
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

TEST(Alerts, SayEqualLinesOnce)
{
    Alerts alerts;
    alerts.tell(u"The disk is full.\n\nb.png: unreadable\n\nThe disk is full.\nThe disk is full."_s);
    EXPECT_EQ(alerts.question().message, "The disk is full. (3 times)\n\nb.png: unreadable\n");
}
