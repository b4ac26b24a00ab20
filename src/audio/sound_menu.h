#pragma once

class BillingState;
struct Shell;

// Offers what can be done with sounds.
void addSoundMenu(const Shell &shell, const BillingState &billing);
