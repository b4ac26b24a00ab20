/*
 * Shows a bubble with an item's tip once the mouse has rested over it. The first Tip installs one
 * event filter on the application, which notes the window and pointer at each mouse move and
 * restarts a timer. When that runs out, the item tree is searched from the top and a bubble is
 * made for what was found. Windows, items and bubbles may go between two events, so they are held
 * by guarded pointers.
 */
#include "ui/tip.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTimer>

namespace {

QString tipOf(QQuickItem *item)
{
    // With `false`, nothing is attached to an item that has no tip, so a search leaves the items
    // as they are.
    const auto *tip = static_cast<Tip *>(qmlAttachedPropertiesObject<Tip>(item, false));
    return tip ? tip->text() : QString();
}

// The innermost item with a tip under a point of the window. Popups hide what lies below them.
struct Search {
    QPointF point;
    QQuickItem *found = nullptr;

    // Whether to look no further.
    bool in(QQuickItem *item)
    {
        // Children may reach beyond an item that doesn't clip, so they are searched even when the
        // point is outside their parent.
        const bool inside = item->contains(item->mapFromScene(point));
        if (!item->isVisible() || (item->clip() && !inside))
            return false;
        const bool overlay = item->inherits("QQuickOverlay");
        const QList<QQuickItem *> children = item->childItems();
        // Later siblings are drawn over earlier ones of the same z, so they are asked first.
        for (auto child = children.rbegin(); child != children.rend(); ++child) {
            if (in(*child) || (overlay && (*child)->isVisible() && (*child)->contains((*child)->mapFromScene(point))))
                return true;
        }
        // Going on lets an item around this one answer, as a button does for the label in it.
        if (!inside || tipOf(item).isEmpty())
            return false;
        found = item;
        return true;
    }
};

// Shows the tip of what the pointer rests on, in any window. One exists, made by the first tip.
class TipWatch : public QObject {
public:
    explicit TipWatch(QObject *parent);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void show();
    void hide();

    QTimer m_rest;
    QPointer<QQuickWindow> m_window;
    QPointF m_pointer;
    QPointer<QQuickItem> m_item; // whose tip shows
    QPointer<QObject> m_bubble;
};

} // namespace

Tip::Tip(QObject *item)
    : QObject(item)
{
    // The application owns the watch. Once it has deleted it, the pointer is null rather than
    // dangling.
    static QPointer<TipWatch> watch;
    if (!watch)
        watch = new TipWatch(qApp);
}

TipWatch::TipWatch(QObject *parent)
    : QObject(parent)
{
    m_rest.setSingleShot(true);
    m_rest.setInterval(700);
    connect(&m_rest, &QTimer::timeout, this, &TipWatch::show);
    qApp->installEventFilter(this);
}

bool TipWatch::eventFilter(QObject *object, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseMove:
        if (auto *window = qobject_cast<QQuickWindow *>(object)) {
            m_window = window;
            // The receiver is the window itself, so this position is in the scene coordinates that
            // mapFromScene() expects.
            m_pointer = static_cast<QMouseEvent *>(event)->position();
            if (m_item && !m_item->contains(m_item->mapFromScene(m_pointer)))
                hide();
            m_rest.start();
        }
        break;
    case QEvent::MouseButtonPress:
    case QEvent::KeyPress:
    case QEvent::Wheel:
    case QEvent::Leave:
    case QEvent::WindowDeactivate:
        if (object->isWindowType()) {
            m_rest.stop();
            hide();
        }
        break;
    default:
        break;
    }
    return false;
}

void TipWatch::show()
{
    // The item stays set until hide(), so resting on it again makes no second bubble.
    if (!m_window || m_item)
        return;
    Search search{m_pointer};
    search.in(m_window->contentItem());
    QQmlEngine *engine = search.found ? qmlEngine(search.found) : nullptr;
    if (!engine)
        return;
    m_item = search.found;
    QQmlComponent component(engine, QUrl(u"qrc:/Pelora/Ui/TipBubble.qml"_s));
    m_bubble =
        component.createWithInitialProperties({{u"parent"_s, QVariant::fromValue(m_item.data())}, {u"text"_s, tipOf(m_item)}});
    // The item now owns the bubble, which therefore goes when the item does. The guarded pointer
    // is then null, and hide() deletes nothing.
    if (m_bubble)
        m_bubble->setParent(m_item);
}

void TipWatch::hide()
{
    m_item = nullptr;
    delete m_bubble;
}
