#pragma once

#include <QList>
#include <QString>

#include <optional>

// What the outputs of one job have cost, as one line. An amount that isn't known is absent; both lists have an entry for each
// output.
QString historyCost(const QList<std::optional<double>> &dollars, const QList<std::optional<double>> &credits, bool ownKeyAllowed);
