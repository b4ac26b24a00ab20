#pragma once

#include "base/descriptor.h"

#include <QObject>
#include <QSocketNotifier>

#include <functional>
#include <memory>
#include <string>

// Tells when something in folders has come, gone or been written to its end. It watches each folder by itself, not those in it.
class FolderEvents : public QObject {
    Q_OBJECT

public:
    FolderEvents();

    // Begins to watch a folder; one that is watched already stays so. False when the system has no watch left. Any thread may
    // call the function, also when this object is gone.
    using Watch = std::function<bool(const std::string &folder)>;
    Watch watch() const;

Q_SIGNALS:
    void happened();

private:
    const std::shared_ptr<const Descriptor> m_events;
    std::unique_ptr<QSocketNotifier> m_notifier;
};
