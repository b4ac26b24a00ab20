#include "model/spend.h"

#include <QLocale>

#include <cmath>

static QString dollars(double usd, int decimals)
{
    return u'$' + QString::number(usd, 'f', decimals);
}

static QString withUnit(const QString &number, bool one)
{
    return number + (one ? QStringLiteral(" credit") : QStringLiteral(" credits"));
}

QString Spend::text(double usd, bool ownKeyAllowed)
{
    if (ownKeyAllowed)
        return dollars(usd, usd > 0 && usd < 0.1 ? 3 : 2);
    const double credits = usd * 100;
    const double whole = std::round(credits);
    const QString number =
        std::abs(credits - whole) <= 0.005 ? QLocale().toString(whole, 'f', 0) : QString::number(credits, 'f', 1);
    return withUnit(number, number == QLatin1String("1"));
}

QString Spend::aside(double usd, bool ownKeyAllowed)
{
    return ownKeyAllowed ? QStringLiteral(" (") + dollars(usd, 2) + u')' : QString();
}

QString Spend::estimate(double usd, bool ownKeyAllowed)
{
    return ownKeyAllowed ? QStringLiteral("≈ ") + dollars(usd, usd < 0.1 ? 3 : 2) : text(usd, false);
}

QString Spend::credits(double credits)
{
    return withUnit(QString::number(credits, 'f', credits == std::round(credits) ? 0 : 2), credits == 1);
}

QString Spend::cost(std::optional<double> usd, std::optional<double> credits, bool ownKeyAllowed)
{
    if (!usd)
        return QStringLiteral("Not recorded");
    return credits ? Spend::credits(*credits) + aside(*usd, ownKeyAllowed) : estimate(*usd, ownKeyAllowed);
}
