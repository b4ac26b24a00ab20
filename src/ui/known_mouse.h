#pragma once

// Call it once the application stands. Where a Wayland desktop knows a touchpad's gestures, Qt 6.4 takes the mouse for a finger
// on it: each click counts as a right click, too, and the wheel scrolls no row sideways.
void makeMouseKnown();
