#pragma once

#include "billing/billing_state.h"

// How a way of paying is offered.
QString payerTitle(Billing billing);
QString payerExplanation(Billing billing);

// What is about to be paid for.
struct Purchase {
    std::optional<QString> model = {};
    std::optional<double> usd = {}; // with the own key
    qint64 count = 1;
    std::optional<GenerationRequest> request = {};
};
// Who pays for it, and how much: "Paid with Pelora Credits · 4 credits". `model` is null when unknown.
QString payingWithText(const Purchase &purchase, const FalModel *model, const BillingState &billing);
