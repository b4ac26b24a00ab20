#include "support/own_folders.h"

#include <QGuiApplication>

#include <gtest/gtest.h>

static QtMessageHandler usual;

// A mistake in a view's file only shows as such a message.
static void failOnQmlWarnings(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    if (message.startsWith(u"qrc:"_s))
        ADD_FAILURE() << message.toStdString();
    usual(type, context, message);
}

int main(int argc, char **argv)
{
    OwnFolders folders;
    // Offscreen each process has a clipboard of its own. The test of the real one starts processes on a display.
    qputenv("QT_QPA_PLATFORM", qEnvironmentVariableIsSet("PELORA_TEST_DISPLAY") ? "xcb" : "offscreen");
    qputenv("PULSE_SERVER", "unix:/dev/null"); // tests make no noise
    testing::InitGoogleTest(&argc, argv);
    QGuiApplication application(argc, argv);
    usual = qInstallMessageHandler(failOnQmlWarnings);
    return RUN_ALL_TESTS();
}
