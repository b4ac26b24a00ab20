#pragma once

// Gives the work five more minutes before this process ends as hung. An operation of MediaProcess::run() begins with that much
// time, and one of start() without a limit.
void stillWorking();
