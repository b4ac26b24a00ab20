#pragma once

#include <QElapsedTimer>
#include <QObject>

class QWindow;

// Waits for the next key in a window. Whatever else the user does there first ends it.
class NextKey : public QObject {
    Q_OBJECT

public:
    void await(QWindow &window);

Q_SIGNALS:
    void typed(); // it types a character, which goes to whoever has the keyboard after this

protected:
    bool eventFilter(QObject *window, QEvent *event) override;

private:
    QElapsedTimer m_since;
};
