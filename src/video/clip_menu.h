#pragma once

class BillingState;
struct Shell;

// Offers what can be done with clips.
void addClipMenu(const Shell &shell, const BillingState &billing);
