/*
 * Cuts two fixed phrases about credits from a text unless there is a gateway.
 */
#include "billing/free_text.h"

#include "billing/billing_state.h"

QString freeText(const BillingState &billing, QString text)
{
    return billing.hasGateway()
        ? text
        : text.remove(QLatin1String("; no credits are used")).remove(QLatin1String(" and no credits are used"));
}
