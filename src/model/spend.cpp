#include "model/spend.h"

#include "base/json.h"

#include <QJsonDocument>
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

QString Spend::note(QString stored)
{
    return stored.replace(QStringLiteral("with 1 Pelora Credits."), QStringLiteral("with 1 Pelora Credit."));
}

QString Spend::details(const QString &parametersJSON, MediaType type, bool ownKeyAllowed)
{
    std::optional<QJsonObject> known = decodeJsonIfValid<QJsonObject>(parametersJSON.toUtf8());
    if (!known)
        return parametersJSON;
    if (type != MediaType::image) {
        known->remove(QStringLiteral("quality"));
        known->remove(QStringLiteral("output_format"));
    }
    if (type == MediaType::audio)
        known->remove(QStringLiteral("size"));
    if (!ownKeyAllowed) {
        known->remove(QStringLiteral("upstreamProvider"));
        const QJsonValue stored = known->take(QStringLiteral("cost"));
        if (stored.isObject()) {
            QJsonObject cost = stored.toObject();
            for (const char *dollars : {"perImageUSD", "pricingDate", "source", "basis"})
                cost.remove(QLatin1String(dollars));
            if (const QJsonValue explained = cost.value(QStringLiteral("note")); explained.isString())
                cost.insert(QStringLiteral("note"), note(explained.toString()));
            known->insert(QStringLiteral("cost"), cost);
        }
    }
    return QString::fromUtf8(QJsonDocument(*known).toJson()).trimmed();
}
