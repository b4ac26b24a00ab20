#pragma once

class BillingState;
struct Shell;

// Adds what can be done with sounds to the menu of an item, and to the inspector.
void addSoundMenu(const Shell &shell, const BillingState &billing);
