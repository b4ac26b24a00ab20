#pragma once

#include <QObject>

// Tells Qt's layouts of items that have left them, for the whole application. They would notice it only with the next frame, and
// crash if the window, or anything else, gives them another size before that.
class FreshLayouts : public QObject {
public:
    explicit FreshLayouts(QObject *parent = nullptr);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    bool m_stale = false; // items were deleted since the layouts were last looked after
};
