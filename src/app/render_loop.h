#pragma once

// Makes Qt draw all windows on one thread where Mesa draws them without a graphics card. Usually each has a thread of its own,
// but there the driver lets one read what another changes, and so crashes. It is needed before the first window is made.
class RenderLoop {
public:
    RenderLoop();
};
