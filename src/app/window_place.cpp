#include "app/window_place.h"

#include <QGuiApplication>
#include <QScreen>

static const auto key = u"window"_s;
constexpr int titleBar = 40; // of the desktop's frame, whose size is known only when the window stands
constexpr int panels = 48;   // of the desktop, which Qt takes for free room on Wayland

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

static bool onWayland()
{
    return QGuiApplication::platformName().startsWith(u"wayland");
}

// GNOME maximises a new window that fills four fifths of the screen, but only when it has shown it smaller. If the computer is
// slow, it then believes that the window has kept the smaller size, and soon gives it that back.
static bool isMaximizedByDesktop(QSize window, QSize screen)
{
    const int room = screen.width() * (screen.height() - titleBar); // below GNOME's bar, which is about as high
    return onWayland() && qgetenv("XDG_CURRENT_DESKTOP").contains("GNOME")
        && window.width() * (window.height() + titleBar) >= room * 0.8;
}

void WindowPlace::restore()
{
    const auto place = m_settings.get<KeptPlace>(key);
    const QScreen *found = place ? QGuiApplication::screenAt({place->x + place->width / 2, place->y + titleBar}) : nullptr;
    const QScreen &screen = found ? *found : *QGuiApplication::primaryScreen();
    const QRect room = screen.availableGeometry().adjusted(0, 0, 0, -titleBar - (onWayland() ? panels : 0));
    m_window.setMinimumSize(m_window.minimumSize().boundedTo(room.size()));
    const QSize size = place && place->width ? QSize(place->width, place->height) : m_window.size(); // unless it was never seen
    m_window.resize(size.expandedTo(m_window.minimumSize()).boundedTo(room.size()));
    if (found) {
        m_window.setFramePosition({std::clamp(place->x, room.left(), room.right() + 1 - m_window.width()),
            std::clamp(place->y, room.top(), room.bottom() + 1 - m_window.height())});
    }
    // At 200 % Qt 6.4 takes GNOME's screen for twice as large. Where it doesn't, a first window that is maximised does no harm.
    const QSize whole = place ? screen.size() : screen.size() / screen.devicePixelRatio();
    if ((place && place->maximized) || isMaximizedByDesktop(m_window.size(), whole))
        m_window.setWindowStates(Qt::WindowMaximized);
}

void WindowPlace::remember()
{
    const Qt::WindowStates states = m_window.windowStates();
    if (!m_window.isVisible() || states & (Qt::WindowMinimized | Qt::WindowFullScreen))
        return;
    KeptPlace place = m_settings.get<KeptPlace>(key).value_or(KeptPlace());
    place.maximized = states & Qt::WindowMaximized;
    if (place.maximized) {
        m_largest = m_window.size();
    } else {
        // Only a maximised window tells for sure what fits on the screen. The one that comes back may be larger.
        if (onWayland() && m_largest.isValid())
            m_window.resize(m_window.size().boundedTo(std::exchange(m_largest, QSize())));
        const QPoint corner = m_window.framePosition();
        place = {corner.x(), corner.y(), m_window.width(), m_window.height()};
    }
    m_settings.set(key, place);
}

void WindowPlace::show()
{
    // From now on it may be tiled. That gives it half of the screen, less what a dock takes: a desktop either doesn't tile a
    // window that insists on more, or cuts it off. At 200 % its half may be a quarter of what Qt says.
    m_window.setMinimumSize(m_window.minimumSize().boundedTo(m_window.screen()->availableSize() / 3).boundedTo({560, 320}));
    m_window.setWindowStates(m_window.windowStates() & ~Qt::WindowMinimized);
    m_window.setVisible(true);
}
