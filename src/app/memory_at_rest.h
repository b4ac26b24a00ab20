#pragma once

#include <QObject>
#include <QTimer>

#include <chrono>

// Keeps the memory of the process small: once the user pauses, it gives back what was needed for a moment only. Without it the
// system's allocator would keep that for ever.
class MemoryAtRest : public QObject {
public:
    MemoryAtRest();
    static constexpr std::chrono::seconds pause{2};

private:
    bool eventFilter(QObject *watched, QEvent *event) override;

    QTimer m_rest;
};
