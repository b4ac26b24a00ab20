#pragma once

// The whole life of the process; returns its exit code.
int runApplication(int argc, char **argv);
