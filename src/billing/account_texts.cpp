#include "billing/account_texts.h"

#include "base/date.h"
#include "base/text.h"
#include "billing/credits_client.h"

#include <cmath>

static Date dateOf(double secondsSince1970)
{
    return Date::from(QDateTime::fromMSecsSinceEpoch(qRound64(secondsSince1970 * 1000)));
}

static QString priceText(const QString &currency, qint64 priceMinor)
{
    return currency + u' ' + QString::number(double(priceMinor) / 100, 'f', 2);
}

static QList<CreditFigure> figuresOf(const AccountInfo::Credits &credits)
{
    const qint64 inReview = std::min(credits.reserved, credits.review.value_or(0));
    const qint64 inProgress = credits.reserved - inReview;
    QList<CreditFigure> figures;
    const auto add = [&](qint64 amount, const char *label) {
        figures.append({CreditsClient::display(amount), QString::fromLatin1(label)});
    };
    if (credits.included > 0) {
        add(credits.included, "From your plan");
        add(credits.purchased, "From top-ups");
    }
    if (inProgress > 0)
        add(inProgress, "Held for jobs in progress");
    if (inReview > 0)
        add(inReview, "Held while a request is checked");
    return figures;
}

AccountSummary summaryOf(const AccountInfo &info, const QString &support)
{
    const QString email = info.email.value_or(QString());
    AccountSummary summary{.name = email.isEmpty() ? QStringLiteral("Pelora account") : email,
        .initial = email.isEmpty() ? QStringLiteral("?") : firstCharacters(email, 1).toUpper(),
        .figures = figuresOf(info.credits)};
    if (info.plan != u"free") {
        summary.plan = info.plan.toUpper() + QStringLiteral(" PLAN");
        if (info.periodEnd) {
            summary.period = (info.renews ? QStringLiteral("Renews ") : QStringLiteral("Ends "))
                + dateText(dateOf(*info.periodEnd), QStringLiteral("yMMMd"));
        }
    }
    if (!summary.figures.isEmpty() && info.credits.review.value_or(0) > 0) {
        summary.reviewNote =
            QStringLiteral("A request could not be confirmed as finished or failed, so its credits are held, not "
                           "spent. They are returned if it did not run.");
        if (!support.isEmpty())
            summary.reviewNote += QStringLiteral(" Write to %1 if this stays.").arg(support);
    }
    summary.priceNote =
        QStringLiteral("Each model's price is shown before you generate, and a generation that fails costs nothing.")
        + (info.credits.included > 0
                ? QStringLiteral(" Plan credits are used first and reset each period; top-ups do not expire.")
                : QStringLiteral(" Credits you buy do not expire."));
    if (info.spendLimit) {
        summary.limitNote =
            QStringLiteral("Fraud prevention: a new account can spend up to %1 credits in the 24 hours after its "
                           "first purchase (%2 used). Your credits are safe; the limit lifts %3.")
                .arg(CreditsClient::display(info.spendLimit->microcredits), CreditsClient::display(info.spendLimit->spent),
                    dateText(dateOf(info.spendLimit->until), QStringLiteral("jm")));
    }
    return summary;
}

QString extra(qint64 microcredits, qint64 priceMinor)
{
    if (priceMinor < 1)
        return {};
    const double percent = (double(microcredits) / 1'000'000 / double(priceMinor) - 1) * 100;
    return percent >= 0.5 ? QStringLiteral("%1% extra").arg(qint64(std::round(percent))) : QString();
}

QList<PackCard> packCards(const QList<CreditPack> &packs, const QString &chosen)
{
    QList<PackCard> cards;
    for (const CreditPack &pack : packs) {
        cards.append({.id = pack.id,
            .credits = CreditsClient::display(pack.microcredits),
            .price = priceText(pack.currency, pack.priceMinor),
            .extra = extra(pack.microcredits, pack.priceMinor),
            .chosen = chosen.isEmpty() ? cards.isEmpty() : pack.id == chosen});
    }
    return cards;
}

QList<AccountRow> planRows(const AccountInfo &info)
{
    QList<AccountRow> rows;
    for (const AccountInfo::Plan &plan : info.plans) {
        const QString price = plan.priceMinor ? QStringLiteral(" · ") + priceText(plan.currency, *plan.priceMinor) : QString();
        rows.append({.id = plan.id,
            .title = plan.title,
            .detail = CreditsClient::display(plan.microcredits) + QStringLiteral(" credits each period") + price});
    }
    return info.renews ? QList<AccountRow>() : rows;
}

QList<AccountRow> deviceRows(const AccountInfo &info)
{
    QList<AccountRow> rows;
    for (const AccountInfo::Device &device : info.devices) {
        rows.append({.id = device.id,
            .title = device.name + (device.current ? QStringLiteral(" (this computer)") : QString()),
            .symbol = QStringLiteral("laptopcomputer"),
            .active = !device.current});
    }
    return rows.size() > 1 ? rows : QList<AccountRow>();
}
