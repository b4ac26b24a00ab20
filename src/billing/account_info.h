#pragma once

#include "base/fields.h"

#include <QStringList>

#include <optional>

// The signed-in account, as the gateway tells it. Amounts are microcredits, prices hundredths of their currency, times seconds
// since 1970.
struct AccountInfo {
    struct Credits {
        qint64 included = 0; // of the plan; they are used first
        std::optional<double> includedExpires;
        qint64 purchased = 0;
        qint64 reserved = 0;          // held for work that hasn't ended
        std::optional<qint64> review; // of these, for work whose outcome is uncertain
        qint64 available = 0;
        bool operator==(const Credits &) const = default;
    };
    // One that is on offer.
    struct Plan {
        QString id;
        QString plan;
        qint64 microcredits = 0; // in each period
        QString title;
        std::optional<qint64> priceMinor;
        QString currency;
        bool operator==(const Plan &) const = default;
    };
    // A computer that is signed in.
    struct Device {
        QString id;
        QString name;
        double created = 0;
        double lastSeen = 0;
        bool current = false;
        bool operator==(const Device &) const = default;
    };
    // Of a new account, in the day after its first purchase.
    struct SpendLimit {
        qint64 microcredits = 0;
        qint64 spent = 0;
        double until = 0;
        bool operator==(const SpendLimit &) const = default;
    };

    std::optional<QString> email;
    QString plan; // "free" without a paid one
    QString planStatus;
    std::optional<double> periodEnd;
    bool renews = false;
    QStringList features; // "byok": it may pay with a key of its own
    Credits credits;
    QList<Plan> plans;
    QList<Device> devices;
    std::optional<SpendLimit> spendLimit;
    bool operator==(const AccountInfo &) const = default;
};

// Credits that can be bought at once.
struct CreditPack {
    QString id;
    QString title;
    qint64 microcredits = 0;
    qint64 priceMinor = 0;
    QString currency;
    bool operator==(const CreditPack &) const = default;
};

template<>
inline constexpr auto describe<AccountInfo::Credits> = table("Credits", field("included", &AccountInfo::Credits::included),
    field("included_expires", &AccountInfo::Credits::includedExpires), field("purchased", &AccountInfo::Credits::purchased),
    field("reserved", &AccountInfo::Credits::reserved), field("review", &AccountInfo::Credits::review),
    field("available", &AccountInfo::Credits::available));
template<>
inline constexpr auto describe<AccountInfo::Plan> = table("Plan", field("id", &AccountInfo::Plan::id),
    field("plan", &AccountInfo::Plan::plan), field("microcredits", &AccountInfo::Plan::microcredits),
    field("title", &AccountInfo::Plan::title), field("price_minor", &AccountInfo::Plan::priceMinor),
    field("currency", &AccountInfo::Plan::currency));
template<>
inline constexpr auto describe<AccountInfo::Device> = table("Device", field("id", &AccountInfo::Device::id),
    field("name", &AccountInfo::Device::name), field("created", &AccountInfo::Device::created),
    field("last_seen", &AccountInfo::Device::lastSeen), field("current", &AccountInfo::Device::current));
template<>
inline constexpr auto describe<AccountInfo::SpendLimit> = table("SpendLimit",
    field("microcredits", &AccountInfo::SpendLimit::microcredits), field("spent", &AccountInfo::SpendLimit::spent),
    field("until", &AccountInfo::SpendLimit::until));
template<>
inline constexpr auto describe<AccountInfo> = table("AccountInfo", field("email", &AccountInfo::email),
    field("plan", &AccountInfo::plan), field("plan_status", &AccountInfo::planStatus),
    field("period_end", &AccountInfo::periodEnd), field("renews", &AccountInfo::renews),
    field("features", &AccountInfo::features), field("credits", &AccountInfo::credits), field("plans", &AccountInfo::plans),
    field("devices", &AccountInfo::devices), field("spend_limit", &AccountInfo::spendLimit));
template<>
inline constexpr auto describe<CreditPack> = table("CreditPack", field("id", &CreditPack::id), field("title", &CreditPack::title),
    field("microcredits", &CreditPack::microcredits), field("price_minor", &CreditPack::priceMinor),
    field("currency", &CreditPack::currency));
