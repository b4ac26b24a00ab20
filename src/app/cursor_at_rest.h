#pragma once

#include <QObject>
#include <QTimer>

// Lets the cursor of a text stand still once the user pauses: without a graphics card each blink costs a whole frame.
class CursorAtRest : public QObject {
public:
    CursorAtRest();

private:
    void blink();
    bool eventFilter(QObject *watched, QEvent *event) override;

    QTimer m_rest;
};
