#include "support/shots/screens.h"

#include <array>

static constexpr auto shots = std::to_array<ScreenShot>({
    {"window", [](Session &session) { return session.window(); }},
});

std::span<const ScreenShot> screenShots()
{
    return shots;
}
