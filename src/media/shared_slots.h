#pragma once

#include <QtGlobal>

#include <cstddef>

// The memory in which pelora-media puts the pictures of a Playback, as either process sees it.
class SharedSlots {
public:
    static constexpr int count = 8; // half of them are for the pictures that the window still holds

    // Maps the whole file, which stays the caller's. Throws PeloraError.
    SharedSlots(int file, int protection);
    SharedSlots(const SharedSlots &) = delete;
    ~SharedSlots();

    uchar *at(int slot) const { return static_cast<uchar *>(m_memory) + m_bytes / count * std::size_t(slot); }

private:
    void *m_memory = nullptr;
    std::size_t m_bytes = 0;
};
