#pragma once

class BillingState;
struct Shell;

// Adds what can be done with clips to the menu of an item, and to the inspector.
void addClipMenu(const Shell &shell, const BillingState &billing);
