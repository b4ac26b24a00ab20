#pragma once

struct Shell;

// Offers to make a sequence of clips, and to add them to one.
void addSequenceMenu(const Shell &shell);
