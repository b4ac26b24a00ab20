#pragma once

#include "model/enums.h"

#include <QString>

#include <optional>

// Amounts of money as texts. An account that may not pay with a key of its own sees credits, 100 a dollar.
namespace Spend {

QString dollars(double usd, int decimals); // "$0.05"; "< $0.01" for what would seem to be nothing
QString about(double usd, int decimals);   // the same with a "≈", where that says more
QString payer(const QString &provider); // who paid, by the provider's stored name: "My fal.ai key"
QString text(double usd, bool ownKeyAllowed);
QString aside(double usd, bool ownKeyAllowed);    // " ($0.05)" after an amount of credits, or nothing
QString estimate(double usd, bool ownKeyAllowed); // "≈ $0.050"
QString credits(double credits);                  // "2.50 credits", which something took
QString price(qint64 credits);                    // "1,200 credits"
// What a result cost: the credits that it took, or else an estimate of the dollars.
QString cost(std::optional<double> usd, std::optional<double> credits, bool ownKeyAllowed);

QString note(QString stored); // a cost record's explanation; older ones don't know the singular
// What a generation's parameters say, for people: without what means nothing for this kind of item, or for who pays by credits.
QString details(const QString &parametersJSON, MediaType type, bool ownKeyAllowed);

} // namespace Spend
