#pragma once

#include <QString>

#include <optional>

class Payment;

// Whose credits pay now, to tell whether another account does so later; none while that isn't known. It names the user, so only a
// hash of it may be stored in a workspace.
std::optional<QString> signedInAccount(Payment &payment);
