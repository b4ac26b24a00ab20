#pragma once

#include "base/descriptor.h"
#include "base/files.h"

#include <QUuid>

#include <memory>
#include <optional>

// Another process has had the workspace while its disk was away. What this one has in memory is out of date, and must not be
// saved over that.
class ChangedElsewhere : public PeloraError {
public:
    ChangedElsewhere();
};

// Keeps a workspace to this process. All leases of one workspace in the process share one lock, which lasts as long as any of
// them, and ends with the process however that ends.
class WorkspaceLease {
public:
    explicit WorkspaceLease(const Folder &workspace); // throws PeloraError when another process has it
    ~WorkspaceLease() { release(); }
    WorkspaceLease(const WorkspaceLease &) = delete;
    WorkspaceLease &operator=(const WorkspaceLease &) = delete;

    // Takes what lies under the workspace's path once its disk was away. Returns whether it is the same workspace, and nobody
    // has had it meanwhile, on this computer or another. Throws also when the disk went before it could tell.
    bool renew(const Folder &workspace);

private:
    std::optional<bool> take(const Folder &workspace);
    void release();

    // By which the lease knows its workspace again: this process may also have used another disk of the same name.
    const QByteArray m_mark = QUuid::createUuid().toByteArray();
    std::shared_ptr<const Descriptor> m_lock;
};
