#include "reports/today.h"

#include <QGuiApplication>

// A timer for midnight would be late by as long as the computer has slept.
Today::Today()
{
    connect(&m_minute, &QTimer::timeout, this, &Today::look);
    m_minute.setTimerType(Qt::VeryCoarseTimer);
    m_minute.start(60'000);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Today::look);
}

void Today::look()
{
    if (std::exchange(m_seen, date()) != m_seen)
        Q_EMIT changed();
}
