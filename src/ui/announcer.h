#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// Tells those who hear the window what happens away from the keyboard. `Announcements` hands it to their screen reader.
class Announcer : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    void say(const QString &message) { Q_EMIT said(message); }

Q_SIGNALS:
    void said(const QString &message);
};
