#pragma once

#include <QPointF>
#include <QPointer>
#include <QQuickItem>

// Keeps the second half of a double click from what lies beneath a panel or menu that the first half has closed, for the whole
// application. Else whoever double clicks its button selects or opens something that can't even be seen.
class DoubleClicks : public QObject {
public:
    DoubleClicks();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    QPointF m_place; // of the last press
    quint64 m_pressedAt = 0;
    bool m_inPopup = false; // where the last click went
    QPointer<QQuickItem> m_popup;
    bool m_astray = false; // the click that is going on was meant for a popup that has closed
};
