#pragma once

struct Shell;

void addClipMenu(const Shell &shell); // adds what can be done with clips to the menu of an item
