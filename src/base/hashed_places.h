#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

// Finds the places of things in a list by their keys. The keys stand in the list anyway, so it keeps nothing but the places.
//
// Callers tell the hash of a key. `hashAt` is a function that tells that of the key in a place.
class HashedPlaces {
public:
    // The first place with this hash that `fits`, or -1.
    template<class Fits>
    int find(std::size_t hash, Fits fits) const
    {
        if (m_slots.empty())
            return -1;
        std::size_t slot = hash & mask();
        while (m_slots[slot] >= 0 && !fits(m_slots[slot]))
            slot = next(slot);
        return m_slots[slot];
    }

    template<class HashAt>
    void insert(std::size_t hash, int place, HashAt hashAt)
    {
        if (std::size_t(m_count) >= mostIn(m_slots.size()))
            resize(std::max(m_slots.size() * 2, smallest), hashAt);
        put(hash, place);
        ++m_count;
    }

    template<class HashAt>
    void remove(std::size_t hash, int place, HashAt hashAt)
    {
        if (find(hash, [place](int other) { return other == place; }) < 0)
            return;
        std::size_t free = hash & mask();
        while (m_slots[free] != place)
            free = next(free);
        // Those behind it move up, unless they would then stand before the slot where a search for them begins.
        for (std::size_t slot = next(free); m_slots[slot] >= 0; slot = next(slot)) {
            const std::size_t start = hashAt(m_slots[slot]) & mask();
            if (((slot - start) & mask()) >= ((slot - free) & mask())) {
                m_slots[free] = m_slots[slot];
                free = slot;
            }
        }
        m_slots[free] = -1;
        --m_count;
    }

    // Makes room in an empty one.
    void reserve(std::size_t count)
    {
        std::size_t size = smallest;
        while (mostIn(size) <= count)
            size *= 2;
        m_slots.assign(size, -1);
    }

private:
    static constexpr std::size_t smallest = 16;
    static std::size_t mostIn(std::size_t slots) { return slots * 5 / 8; }
    std::size_t mask() const { return m_slots.size() - 1; } // the size is a power of two
    std::size_t next(std::size_t slot) const { return (slot + 1) & mask(); }

    void put(std::size_t hash, int place)
    {
        std::size_t slot = hash & mask();
        while (m_slots[slot] >= 0)
            slot = next(slot);
        m_slots[slot] = place;
    }
    template<class HashAt>
    void resize(std::size_t size, HashAt hashAt)
    {
        std::vector<int> old(size, -1);
        old.swap(m_slots);
        for (const int place : old) {
            if (place >= 0)
                put(hashAt(place), place);
        }
    }

    std::vector<int> m_slots; // -1 where there is none
    int m_count = 0;
};
