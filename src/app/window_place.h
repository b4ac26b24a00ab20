#pragma once

#include "base/settings.h"

#include <QWindow>

struct KeptPlace {
    int x = 0, y = 0, width = 0, height = 0;
    bool maximized = false;
};
template<>
inline constexpr auto describe<KeptPlace> = table("Place", field("x", &KeptPlace::x), field("y", &KeptPlace::y),
    field("width", &KeptPlace::width), field("height", &KeptPlace::height), field("maximized", &KeptPlace::maximized));

// Brings a window back where it last stood, as far as today's screens allow.
class WindowPlace : public QObject {
    Q_OBJECT

public:
    // The window must not be shown yet, and must have its usual and its smallest size set.
    WindowPlace(QWindow &window, Settings &settings);

    void show();

private:
    void restore();
    void remember();

    QWindow &m_window;
    Settings &m_settings;
    QTimer m_settled;
    QSize m_largest; // since it was maximised
};
