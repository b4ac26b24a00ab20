#include "support/window_driver.h"

#include "support/press_interval.h"
#include "support/waited.h"

#include <QAccessible>
#include <QDropEvent>
#include <QMimeData>
#include <QSignalSpy>
#include <QTest>

#include <algorithm>
#include <stdexcept>

static QQuickItem *search(QQuickItem *item, bool (*matches)(QQuickItem *, const QString &), const QString &name)
{
    if (!item->isVisible() || item->opacity() == 0)
        return nullptr;
    // What lies on top comes last.
    const QList<QQuickItem *> children = item->childItems();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (QQuickItem *found = search(*child, matches, name))
            return found;
    }
    return matches(item, name) ? item : nullptr;
}

static bool isNamed(QQuickItem *item, const QString &name)
{
    QAccessibleInterface *accessible = QAccessible::queryAccessibleInterface(item);
    return accessible && accessible->text(QAccessible::Name) == name;
}

static bool isControl(QQuickItem *item, const QString &name)
{
    if (!isNamed(item, name))
        return false;
    const QAccessible::Role role = QAccessible::queryAccessibleInterface(item)->role();
    return role != QAccessible::StaticText && role != QAccessible::Heading && role != QAccessible::Dialog
        && role != QAccessible::Graphic;
}

static bool isText(QQuickItem *item, const QString &text)
{
    return item->inherits("QQuickText") && item->property("text") == text;
}

WindowDriver::WindowDriver(QQuickWindow &window)
    : m_window(window)
{
    QAccessible::setActive(true); // or controls name themselves only when asked by a screen reader
    if (!QTest::qWaitForWindowExposed(&window, patience))
        throw std::runtime_error("The window isn't on screen.");
}

QQuickItem *WindowDriver::find(const QString &name) const
{
    // A title often says the same as the control that leads to it.
    for (const auto matches : {isControl, isNamed, isText}) {
        if (QQuickItem *found = search(m_window.contentItem(), matches, name))
            return found;
    }
    return nullptr;
}

// Delegates and pages have no parent object, so the items are walked, and from each of them what isn't an item.
static void collectRunning(QObject *object, QList<QObject *> &running)
{
    for (const char *type : {"QQuickAbstractAnimation", "QQuickTransition", "QQuickFrameAnimation", "QQmlTimer"}) {
        if (object->inherits(type) && object->property("running").toBool())
            return running.append(object);
    }
    for (QObject *child : object->children()) {
        if (!child->isQuickItemType())
            collectRunning(child, running);
    }
    if (const auto *item = qobject_cast<QQuickItem *>(object)) {
        for (QQuickItem *child : item->childItems())
            collectRunning(child, running);
    }
}

QList<QObject *> runningAnimations(QQuickWindow &window)
{
    QList<QObject *> running;
    collectRunning(&window, running);
    collectRunning(window.contentItem(), running);
    return running;
}

// Items get their places as a frame is drawn.
bool WindowDriver::drawFrame() const
{
    QSignalSpy drawn(&m_window, &QQuickWindow::frameSwapped);
    m_window.update();
    return !drawn.isEmpty() || drawn.wait(1000);
}

QQuickItem &WindowDriver::item(const QString &name) const
{
    QQuickItem *found = nullptr;
    QRectF place;
    const auto restsInSight = [&] {
        if (!drawFrame())
            return false;
        found = find(name);
        const QRectF before = std::exchange(place, found ? found->mapRectToScene(found->boundingRect()) : QRectF());
        const auto opensOrCloses = [](const QObject *animation) { return animation->inherits("QQuickTransition"); };
        return found && place == before && std::ranges::none_of(runningAnimations(m_window), opensOrCloses);
    };
    if (!soon(restsInSight))
        throw std::runtime_error("The window shows no \"" + name.toStdString() + "\".");
    return *found;
}

bool WindowDriver::vanishes(const QString &name) const
{
    return soon([&] { return !shows(name); });
}

// A `CachedPicture` whose file is still being decoded.
static bool awaitsPicture(QQuickItem *item, const QString &)
{
    const QRectF window(QPointF(), item->window()->size());
    return item->inherits("CachedPicture") && !item->property("drawn").toBool() && !item->property("missing").toBool()
        && item->mapRectToScene(item->boundingRect()).intersects(window);
}

static qsizetype countItems(const QQuickItem *item)
{
    qsizetype count = 1;
    for (const QQuickItem *child : item->childItems())
        count += countItems(child);
    return count;
}

bool WindowDriver::settles() const
{
    const auto ends = [](const QObject *animation) {
        return animation->inherits("QQuickTransition") || animation->property("loops").toInt() > 0;
    };
    int quietFrames = 0;
    qsizetype items = 0;
    const auto rests = [&] {
        const bool quiet = drawFrame() && std::ranges::none_of(runningAnimations(m_window), ends)
            && !search(m_window.contentItem(), awaitsPicture, {});
        const qsizetype before = std::exchange(items, countItems(m_window.contentItem())); // a grid fills frame by frame
        quietFrames = quiet && items == before ? quietFrames + 1 : 0;
        return quietFrames >= 2; // one frame may leave work for the next
    };
    return soon(rests);
}

QPoint WindowDriver::middle(const QString &name) const
{
    const QQuickItem &found = item(name);
    return found.mapRectToScene(found.boundingRect()).center().toPoint();
}

void WindowDriver::hover(const QString &name) const
{
    QTest::mouseMove(&m_window, middle(name));
}

void WindowDriver::press(const QString &name) const
{
    hover(name);
    QTest::mousePress(&m_window, Qt::LeftButton, {}, middle(name));
}

void WindowDriver::click(const QString &name, Qt::MouseButton button) const
{
    hover(name);
    QTest::mouseClick(&m_window, button, {}, middle(name));
}

void WindowDriver::doubleClick(const QString &name, const std::function<void()> &follow) const
{
    hover(name);
    const QPoint place = middle(name);
    QTest::mouseClick(&m_window, Qt::LeftButton, {}, place);
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval; // which it adds to keep clicks apart
    follow();
    QTest::mouseClick(&m_window, Qt::LeftButton, {}, place);
}

static constexpr auto anyCopy = Qt::CopyAction | Qt::MoveAction;

void WindowDriver::drag(const QList<QUrl> &files, const QString &name) const
{
    drag(files, middle(name));
}

void WindowDriver::drag(const QList<QUrl> &files, QPoint to) const
{
    QMimeData data;
    data.setUrls(files);
    QDragEnterEvent enter(to, anyCopy, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&m_window, &enter);
    QDragMoveEvent move(to, anyCopy, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&m_window, &move);
}

Qt::DropAction WindowDriver::drop(const QList<QUrl> &files, const QString &name) const
{
    drag(files, name);
    QMimeData data;
    data.setUrls(files);
    QDropEvent drop(middle(name), anyCopy, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&m_window, &drop);
    return drop.isAccepted() ? drop.dropAction() : Qt::IgnoreAction;
}

void WindowDriver::key(Qt::Key key, Qt::KeyboardModifiers modifiers) const
{
    QTest::keyClick(&m_window, key, modifiers);
}

void WindowDriver::doublePress(Qt::Key key, const std::function<void()> &follow) const
{
    this->key(Qt::Key_Shift); // or it would go on with the press before
    const PressInterval interval(PressInterval::always);
    this->key(key);
    follow();
    this->key(key);
}

void WindowDriver::type(const QString &text) const
{
    for (const QChar character : text)
        QTest::keyClick(&m_window, character.toLatin1());
}

static QString nameOf(QQuickItem *item)
{
    const QAccessibleInterface *accessible = item ? QAccessible::queryAccessibleInterface(item) : nullptr;
    return accessible ? accessible->text(QAccessible::Name) : QString();
}

static QString nameOrKind(QQuickItem *item)
{
    const QString name = nameOf(item);
    return name.isEmpty() && item ? QLatin1String(item->metaObject()->className()) : name;
}

static constexpr int mostStops = 500;

void WindowDriver::tabTo(const QString &name) const
{
    item(name);
    QStringList stops;
    while (stops.size() < mostStops && !stops.contains(name)) {
        if (!stops.isEmpty())
            key(Qt::Key_Tab);
        stops.append(nameOrKind(m_window.activeFocusItem()));
    }
    if (!stops.contains(name))
        throw std::runtime_error(
            u"Tab doesn't lead to \"%1\", but to: %2"_s.arg(name, stops.first(30).join(u", ")).toStdString());
}

// Whether nothing cuts the item off. What is larger than the view that holds it only has to begin in sight.
static bool isInSight(QQuickItem *item)
{
    const QRectF place = item->mapRectToScene(item->boundingRect());
    QRectF view(QPointF(), item->window()->size());
    for (QQuickItem *parent = item->parentItem(); parent; parent = parent->parentItem()) {
        if (parent->clip())
            view &= parent->mapRectToScene(parent->boundingRect());
    }
    const bool fits = place.width() <= view.width() && place.height() <= view.height();
    return fits ? view.contains(place) : view.contains(place.topLeft());
}

// The names of the stops, until the keyboard is back at the first.
QStringList WindowDriver::tabRound(Qt::Key key, QStringList &faults) const
{
    QStringList names;
    const QQuickItem *first = nullptr;
    for (;;) {
        this->key(key);
        drawFrame();
        QQuickItem *item = m_window.activeFocusItem();
        if (item == first)
            return names;
        if (!first)
            first = item;
        names.append(nameOrKind(item));
        if (!isInSight(item))
            faults.append(names.last());
        if (names.size() == mostStops) {
            faults.append(u"It never comes round."_s);
            return names;
        }
    }
}

QString WindowDriver::keyboardFault() const
{
    QQuickItem *item = m_window.activeFocusItem();
    if (!item)
        return u"nothing"_s;
    const QString kind = nameOrKind(item);
    if (!item->isVisible())
        return kind + u", which is hidden"_s;
    while (item && nameOf(item).isEmpty())
        item = item->parentItem();
    return item && item->hasActiveFocus() ? QString() : kind + u" without a name"_s; // a reader reads all that has it
}

QStringList WindowDriver::tabFaults() const
{
    QStringList faults;
    QStringList there = tabRound(Qt::Key_Tab, faults);
    QStringList back = tabRound(Qt::Key_Backtab, faults);
    std::reverse(back.begin(), back.end()); // which has the first stop at its end, too
    qsizetype same = 0;
    while (same < there.size() && there[same] == back.value(same))
        ++same;
    if (there != back) {
        const auto around = [same](const QStringList &way) { return way.mid(std::max<qsizetype>(same - 1, 0), 3).join(u", "); };
        faults.append(u"There: … %1 …; back: … %2 …"_s.arg(around(there), around(back)));
    }
    return faults;
}
