#pragma once

#include "billing/billing_state.h"

class Payment;

// How a way of paying is offered.
QString payerTitle(Billing billing);
QString payerExplanation(Billing billing);

// What is about to be paid for: requests, or, where there is none yet, so many results of a model.
struct Purchase {
    std::optional<QString> model = {};
    std::optional<double> usd = {}; // with the own key; estimated for requests
    qint64 count = 1;
    QList<GenerationRequest> requests = {};

    QList<GenerationRequest> priced() const; // the requests, or one that costs as much as they will
};
// Who pays for it, and how much: "Paid with Pelora Credits · 4 credits"
QString payingWithText(const Purchase &purchase, Payment &payment);
