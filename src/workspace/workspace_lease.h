#pragma once

#include "base/descriptor.h"
#include "base/files.h"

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
    ~WorkspaceLease();
    WorkspaceLease(const WorkspaceLease &) = delete;
    WorkspaceLease &operator=(const WorkspaceLease &) = delete;

    // Whether no other process has had the workspace since this one last had it, on this computer or another. Throws when the
    // disk went before it could tell.
    bool isOfLastOwner() const;

private:
    std::shared_ptr<const Descriptor> m_lock;
    std::optional<bool> m_ofLastOwner = true;
};
