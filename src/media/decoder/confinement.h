#pragma once

// From here on this process, and whoever takes it over through a bad file, can read files, compute, and answer the application.
// It changes and locks no file, reaches no other program and starts none. What it is to write must come to it already open. Call
// it before any other thread runs. Where the system lacks one of its two guards the other one stands alone.
void confine();
