#pragma once

// Gives the work five more minutes before this process ends as hung. An operation of MediaProcess::run() begins with that much
// time, and one of start() without a limit.
void stillWorking();

// Gives the work a few seconds of processor time, which neither a slow disk nor a busy computer uses up.
// MediaProcess::TookTooLong tells the application when this process has ended by it.
void limitProcessorTime();

// Takes both limits off.
void liftLimits();
