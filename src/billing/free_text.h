#pragma once

#include <QString>

class BillingState;

// A text of something that this computer does by itself, which may say that "no credits are used". That is left out for people
// who never hear of credits.
QString freeText(const BillingState &billing, QString text);
