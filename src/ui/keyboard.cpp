#include "ui/keyboard.h"

#include "ui/edit_focus.h"

#include <QJSEngine>
#include <QKeyEvent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QScopedValueRollback>

#include <algorithm>

Keyboard::Keyboard(QObject *parent)
    : QObject(parent)
{
    qApp->installEventFilter(this);
    connect(qApp, &QGuiApplication::focusObjectChanged, this, &Keyboard::watch);
}

QWindow *Keyboard::window() const
{
    QWindow *window = QGuiApplication::focusWindow();
    QJSEngine::setObjectOwnership(window, QJSEngine::CppOwnership); // or QML would delete what a function returns
    return window;
}

bool Keyboard::typesInto(const QQuickItem *part) const
{
    const QQuickItem *field = focusedField(part->window());
    return field && part->isAncestorOf(field);
}

void Keyboard::endTyping(QQuickItem *part) const
{
    const auto *contents = part->window()->property("contentItem").value<QQuickItem *>();
    if (!focusedField(part->window()))
        return;
    for (QQuickItem *item = part; item && item != contents; item = item->parentItem()) {
        if (item == part || item->isFocusScope())
            item->setFocus(true);
    }
}

// What is hidden and shown again in one go keeps the keyboard.
void Keyboard::watch(QObject *focused)
{
    disconnect(m_hiding);
    if (const auto *item = qobject_cast<QQuickItem *>(focused))
        m_hiding = connect(item, &QQuickItem::visibleChanged, this, &Keyboard::leaveHidden, Qt::QueuedConnection);
    QMetaObject::invokeMethod(this, &Keyboard::leaveHidden, Qt::QueuedConnection);
}

// A click beside a button hands the keyboard on to it if it had that the last time. The next key would press it.
static bool clickedBeside(const QQuickItem &item)
{
    return item.inherits("QQuickAbstractButton") && item.property("focusReason").toInt() == Qt::MouseFocusReason
        && !(item.property("focusPolicy").toInt() & Qt::ClickFocus);
}

void Keyboard::leaveHidden()
{
    const auto *window = qobject_cast<QQuickWindow *>(QGuiApplication::focusWindow());
    if (!window)
        return;
    QPointer<QQuickItem> item = window->activeFocusItem(), around;
    for (; item && (!item->isVisible() || clickedBeside(*item)); item = around) {
        around = item->parentItem();
        item->setFocus(false); // which may delete it
    }
    // What is only disabled gets it back.
    const auto *contents = window->property("contentItem").value<QQuickItem *>();
    if (window->activeFocusItem() == contents && !contents->scopedFocusItem())
        Q_EMIT lost();
}

static QQuickItem *stopAt(QQuickItem *item)
{
    while (item && !item->activeFocusOnTab())
        item = item->parentItem();
    return item;
}

// A ListView keeps the rows that it makes while it is scrolled up behind the others, and Tab would find them there.
static void sortRows(const QQuickItem *inside)
{
    for (const QQuickItem *item = inside; item; item = item->parentItem()) {
        if (!item->inherits("QQuickListView"))
            continue;
        QList<QQuickItem *> rows = item->property("contentItem").value<QQuickItem *>()->childItems();
        std::ranges::stable_sort(rows, {}, &QQuickItem::y);
        for (qsizetype row = 1; row < rows.size(); ++row)
            rows[row]->stackAfter(rows[row - 1]);
    }
}

void Keyboard::follow(QQuickWindow &window, QKeyEvent &tab)
{
    QQuickItem *from = stopAt(window.activeFocusItem());
    QQuickItem *list = from ? stopAt(from->parentItem()) : nullptr;
    QPointer<QQuickItem> next;
    if (from) {
        const auto find = [&] { return from->nextItemInFocusChain(tab.key() == Qt::Key_Tab); };
        sortRows(from);
        sortRows(find());
        next = find();
    }
    if (tab.key() == Qt::Key_Backtab && list && next != list && !list->isAncestorOf(next))
        return from->setFocus(false);

    const QScopedValueRollback following(m_following, true);
    QCoreApplication::sendEvent(&window, &tab);
    QQuickItem *reached = window.activeFocusItem();
    if (next && reached && next->isAncestorOf(reached) && reached->activeFocusOnTab())
        reached->setFocus(false);
}

bool Keyboard::eventFilter(QObject *object, QEvent *event)
{
    // A press that a shortcut answers comes only as the question whether somebody else wants it.
    const bool pressed = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (pressed || event->type() == QEvent::MouseButtonPress)
        m_pressedLast = pressed;
    const bool points =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Wheel || event->type() == QEvent::TouchBegin;
    if ((pressed || points) && std::exchange(m_steers, pressed) != pressed)
        Q_EMIT steersChanged();
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
    const bool tab = key == Qt::Key_Tab || key == Qt::Key_Backtab;
    if ((tab || event->type() == QEvent::MouseButtonPress) && std::exchange(m_tabbed, tab) != tab)
        Q_EMIT tabbedChanged();
    auto *window = tab && !m_following ? qobject_cast<QQuickWindow *>(object) : nullptr;
    if (window)
        follow(*window, *static_cast<QKeyEvent *>(event));
    return window;
}
