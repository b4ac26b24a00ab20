/*
 * Turns the account record and the credit packs into texts and rows that are ready to show. The
 * functions keep no state: the same arguments give the same wording. summaryOf() joins the figures
 * with the notes that apply, while packCards(), planRows() and deviceRows() make one entry for
 * each item and then decide what is marked or withheld.
 */
#include "billing/account_texts.h"

#include "base/date.h"
#include "base/text.h"
#include "billing/credits_client.h"

#include <cmath>

static Date dateOf(double secondsSince1970)
{
    return Date::from(QDateTime::fromMSecsSinceEpoch(qRound64(secondsSince1970 * 1000)));
}

// Divides the hundredths and keeps two decimals: 1250 in EUR gives "EUR 12.50", with a point under
// every locale.
static QString priceText(const QString &currency, qint64 priceMinor)
{
    return currency + u' ' + QString::number(double(priceMinor) / 100, 'f', 2);
}

// The amount in review is a part of the reserved one. With 300 reserved and 100 in review, 200
// count as in progress; the minimum keeps that rest from going below zero when review is the
// larger.
static QList<CreditFigure> figuresOf(const AccountInfo::Credits &credits)
{
    const qint64 inReview = std::min(credits.reserved, credits.review.value_or(0));
    const qint64 inProgress = credits.reserved - inReview;
    QList<CreditFigure> figures;
    const auto add = [&](qint64 amount, const char *label) {
        figures.append({CreditsClient::display(amount), QString::fromLatin1(label)});
    };
    // Where the credits come from matters only beside plan credits. Then top-ups are listed too,
    // even at zero.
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
    // A missing email and an empty one are treated alike.
    const QString email = info.email.value_or(QString());
    AccountSummary summary{.name = email.isEmpty() ? u"Pelora account"_s : email,
        .initial = email.isEmpty() ? u"?"_s : firstCharacters(email, 1).toUpper(),
        .figures = figuresOf(info.credits)};
    if (info.plan != u"free") {
        summary.plan = info.plan.toUpper() + u" PLAN"_s;
        if (info.periodEnd) {
            summary.period = (info.renews ? u"Renews "_s : u"Ends "_s) + dateText(dateOf(*info.periodEnd), u"yMMMd"_s);
        }
    }
    // Without figures there is no held amount on show that the note could explain.
    if (!summary.figures.isEmpty() && info.credits.review.value_or(0) > 0) {
        summary.reviewNote = u"A request could not be confirmed as finished or failed, so its credits are held, not "
                             "spent. They are returned if it did not run."_s;
        if (!support.isEmpty())
            summary.reviewNote += u" Write to %1 if this stays."_s.arg(support);
    }
    summary.priceNote = u"Each model's price is shown before you generate, and a generation that fails costs nothing."_s
        + (info.credits.included > 0 ? u" Plan credits are used first and reset each period; top-ups do not expire."_s
                                     : u" Credits you buy do not expire."_s);
    if (info.spendLimit) {
        summary.limitNote =
            u"Fraud prevention: a new account can spend up to %1 credits in the 24 hours after its "
            "first purchase (%2 used). Your credits are safe; the limit lifts %3."_s.arg(
                CreditsClient::display(info.spendLimit->microcredits), CreditsClient::display(info.spendLimit->spent),
                dateText(dateOf(info.spendLimit->until), u"jm"_s));
    }
    return summary;
}

// Compares whole credits with hundredths of the price: 1,200,000,000 microcredits for 1000 are
// 1200 / 1000, so "20% extra".
QString extra(qint64 microcredits, qint64 priceMinor)
{
    // A price of zero would be divided by.
    if (priceMinor < 1)
        return {};
    const double percent = (double(microcredits) / 1'000'000 / double(priceMinor) - 1) * 100;
    // Anything below half a percent would round to "0% extra" or less, so it gives no text.
    return percent >= 0.5 ? u"%1% extra"_s.arg(qint64(std::round(percent))) : QString();
}

QList<PackCard> packCards(const QList<CreditPack> &packs, const QString &chosen)
{
    QList<PackCard> cards;
    for (const CreditPack &pack : packs) {
        // While nothing is chosen, the list is still empty only for the first pack, which marks
        // that one. A chosen id that is not among the packs marks none.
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
        const QString price = plan.priceMinor ? u" · "_s + priceText(plan.currency, *plan.priceMinor) : QString();
        rows.append({.id = plan.id,
            .title = plan.title,
            .detail = CreditsClient::display(plan.microcredits) + u" credits each period"_s + price});
    }
    // A plan that was cancelled but still runs has renews false, so the offers are shown again.
    return info.renews ? QList<AccountRow>() : rows;
}

QList<AccountRow> deviceRows(const AccountInfo &info)
{
    QList<AccountRow> rows;
    for (const AccountInfo::Device &device : info.devices) {
        // This computer's own row is inactive.
        rows.append({.id = device.id,
            .title = device.name + (device.current ? u" (this computer)"_s : QString()),
            .symbol = u"laptopcomputer"_s,
            .active = !device.current});
    }
    return rows.size() > 1 ? rows : QList<AccountRow>();
}
