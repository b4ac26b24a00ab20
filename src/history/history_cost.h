#pragma once

#include "model/request.h"

// What the outputs of one job have cost, as one line. An amount that isn't known is absent; both lists have an entry for each
// output.
QString historyCost(const QList<std::optional<double>> &dollars, const QList<std::optional<double>> &credits,
    const QString &status, std::optional<ProviderID> provider, bool ownKeyAllowed);
