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
    const Question question{QStringLiteral("Quit?"), QStringLiteral("question"),
        {{.title = QStringLiteral("Quit"), .action = [&] { quit = true; }}, {.title = QStringLiteral("Stay"), .action = [] {}}}};
    alerts.ask(question);
    alerts.ask(question); // the window is closed once more

    EXPECT_EQ(answer(-1), "question") << "Escape";
    EXPECT_FALSE(quit);
    EXPECT_EQ(answer(0), "first");
    EXPECT_EQ(answer(0), "second");
    EXPECT_FALSE(alerts.asking());
    EXPECT_EQ(alerts.question().message, QStringLiteral("second")) << "while it fades";
}

TEST(Alerts, SayEqualLinesOnce)
{
    Alerts alerts;
    alerts.tell(QStringLiteral("The disk is full.\n\nb.png: unreadable\n\nThe disk is full.\nThe disk is full."));
    EXPECT_EQ(alerts.question().message, "The disk is full. (3 times)\n\nb.png: unreadable\n");
}
