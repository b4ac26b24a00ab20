#pragma once

#include <QObject>
#include <QPointF>

#include <optional>

class QMouseEvent;

// Lets a click into a text place the cursor at once, and nothing else, for the whole application.
//
// Qt's fields keep the press until the button comes up or the pointer has gone sideways, and lose it if that takes half a second.
// Those of many lines also forget its time: near the last double click, or where the text begins, it would be the third of a row,
// however late, and the next key would replace what that selects.
class TextClicks : public QObject {
public:
    TextClicks();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    bool press(QObject &text, QMouseEvent &event);

    std::optional<QPointF> m_clicked; // where a text was pressed, until the pointer has gone far enough for a drag
};
