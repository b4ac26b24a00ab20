#pragma once

#include <QPointF>
#include <QPointer>
#include <QQuickItem>

// Keeps the second half of a double click from what lies beneath a panel, menu or page that the first half has closed, for the
// whole application. Else whoever double clicks there selects or opens something that couldn't even be seen.
class DoubleClicks : public QObject {
public:
    DoubleClicks();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    QPointF m_place; // of the last press
    quint64 m_pressedAt = 0;
    bool m_inPanel = false; // where the last click went
    QPointer<QQuickItem> m_panel;
    bool m_astray = false; // the click that is going on was meant for a panel that has closed
};
