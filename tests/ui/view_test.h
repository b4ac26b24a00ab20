/*
 * Builds a window from a snippet of QML inside a `T.ApplicationWindow` and hands out a driver for
 * it. A derived test passes its object to the constructor, calls `show` once its state is ready,
 * and then works the window through `hand`, which needs `show` to have succeeded.
 */
#pragma once

#include "support/waited.h"
#include "support/window_driver.h"
#include "ui/theme.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <QTest>

#include <gtest/gtest.h>

// Shows pieces of QML in a window of their own, where `window.notes` is an object of the test.
class ViewTest : public testing::Test {
protected:
    explicit ViewTest(QObject *notes = nullptr)
        : m_notes(notes)
    {
    }

    void show(const QByteArray &contents, const QByteArray &imports = {})
    {
        m_engine.addImportPath(u":/"_s);
        QQmlComponent component(&m_engine);
        component.setData("import QtQuick\nimport QtQuick.Templates as T\nimport Pelora.Ui\n" + imports
                + "\nT.ApplicationWindow { id: window; width: 600; height: 400; visible: true; property QtObject notes\n"
                + contents + "}",
            QUrl(u"qrc:/test.qml"_s));
        // `notes` is an initial property, so that bindings in the snippet find it at their first
        // evaluation.
        window.reset(
            qobject_cast<QQuickWindow *>(component.createWithInitialProperties({{u"notes"_s, QVariant::fromValue(m_notes)}})));
        ASSERT_TRUE(window) << component.errorString().toStdString();
        window->requestActivate();
        ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    }
    WindowDriver hand() const { return WindowDriver(*window); }

    PeloraTheme theme{QDBusConnection(u"none"_s)};

private:
    QObject *const m_notes;
    QQmlEngine m_engine;

protected:
    // Declared after the engine and so destroyed before it. Members of a derived test go earlier
    // still, so a test whose members the QML uses must reset the window in its own destructor.
    std::unique_ptr<QQuickWindow> window;
};
