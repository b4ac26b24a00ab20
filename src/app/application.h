#pragma once

#include "billing/outside.h"

// The whole life of the process; returns its exit code.
int runApplication(int argc, char **argv, const std::function<Outside()> &outside = Outside::real);
