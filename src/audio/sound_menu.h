#pragma once

struct Shell;

void addSoundMenu(const Shell &shell); // adds what can be done with sounds to the menu of an item
