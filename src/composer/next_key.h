#pragma once

#include <QPointer>
#include <QQuickItem>

// Follows what the user does while an empty text keeps the keyboard only in case they write on. The first key that means nothing
// there, or a click, is for the page; not a click on the text's own bar, for who sets something there goes on with the next text.
// Once somebody writes, the text has it as any other.
class NextKey : public QObject {
    Q_OBJECT

public:
    void await(QQuickItem &text, const QQuickItem &bar);
    void stop() { m_text = nullptr; }

Q_SIGNALS:
    void isForPage(); // it goes to whoever has the keyboard after this

protected:
    bool eventFilter(QObject *window, QEvent *event) override;

private:
    QPointer<QQuickItem> m_text;
    QPointer<const QQuickItem> m_bar;
};
