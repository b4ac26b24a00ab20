#include "app/window_place.h"

#include <QGuiApplication>
#include <QScreen>

static const auto key = u"window"_s;
constexpr int titleBar = 40; // of the desktop's frame, whose size is known only when the window stands

WindowPlace::WindowPlace(QWindow &window, Settings &settings)
    : m_window(window)
    , m_settings(settings)
{
    restore();
    // A window that is being maximised reports its new size before its new state.
    m_settled.setSingleShot(true);
    m_settled.setInterval(200);
    connect(&m_settled, &QTimer::timeout, this, &WindowPlace::remember);
    const auto changed = [this] { m_settled.start(); };
    connect(&window, &QWindow::xChanged, this, changed);
    connect(&window, &QWindow::yChanged, this, changed);
    connect(&window, &QWindow::widthChanged, this, changed);
    connect(&window, &QWindow::heightChanged, this, changed);
    connect(&window, &QWindow::windowStateChanged, this, changed);
}

void WindowPlace::restore()
{
    const auto place = m_settings.get<KeptPlace>(key);
    const QScreen *screen = place ? QGuiApplication::screenAt({place->x + place->width / 2, place->y + titleBar}) : nullptr;
    const QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry().adjusted(0, 0, 0, -titleBar);
    m_window.setMinimumSize(m_window.minimumSize().boundedTo(room.size()));
    const QSize size = place ? QSize(place->width, place->height) : m_window.size();
    m_window.resize(size.expandedTo(m_window.minimumSize()).boundedTo(room.size()));
    if (screen) {
        m_window.setFramePosition({std::clamp(place->x, room.left(), room.right() + 1 - m_window.width()),
            std::clamp(place->y, room.top(), room.bottom() + 1 - m_window.height())});
    }
    if (place && place->maximized)
        m_window.setWindowStates(Qt::WindowMaximized);
}

void WindowPlace::remember()
{
    const Qt::WindowStates states = m_window.windowStates();
    if (!m_window.isVisible() || states & (Qt::WindowMinimized | Qt::WindowFullScreen))
        return;
    KeptPlace place = m_settings.get<KeptPlace>(key).value_or(KeptPlace());
    place.maximized = states & Qt::WindowMaximized;
    if (!place.maximized) {
        const QPoint corner = m_window.framePosition();
        place = {corner.x(), corner.y(), m_window.width(), m_window.height()};
    }
    m_settings.set(key, place);
}

void WindowPlace::show()
{
    // From now on it may be tiled. That gives it half of the screen, less what a dock takes: a desktop either doesn't tile a
    // window that insists on more, or cuts it off.
    m_window.setMinimumSize(m_window.minimumSize().boundedTo(m_window.screen()->availableSize() / 3));
    m_window.setWindowStates(m_window.windowStates() & ~Qt::WindowMinimized);
    m_window.setVisible(true);
}
