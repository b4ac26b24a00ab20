#include "base/hashed_places.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

TEST(HashedPlaces, FindTheSameAsAMap)
{
    std::mt19937 random(1);
    std::vector<int> keys(500); // what stands in each place
    std::map<int, int> known;
    HashedPlaces places;
    const auto hashOf = [](int key) { return std::size_t(key) % 97 * 7; }; // several keys have the same
    const auto hashAt = [&](int place) { return hashOf(keys[place]); };
    const auto find = [&](int key) { return places.find(hashOf(key), [&](int place) { return keys[place] == key; }); };
    for (int step = 0; step < 20'000; ++step) {
        const int place = int(random() % keys.size());
        const bool isFree = std::ranges::none_of(known, [place](const auto &entry) { return entry.second == place; });
        if (isFree && step / 2'000 % 2 == 0) { // it fills, and empties again
            keys[place] = step;
            places.insert(hashOf(step), place, hashAt);
            known.emplace(step, place);
        } else if (!isFree) {
            places.remove(hashOf(keys[place]), place, hashAt);
            known.erase(keys[place]);
        }
        if (step % 100 == 0) {
            for (const auto &[key, there] : known)
                ASSERT_EQ(find(key), there) << step;
            ASSERT_EQ(find(-1), -1);
        }
    }
}
