#pragma once

#include "base/lifetime.h"
#include "base/uptime.h"
#include "model/fal_model.h"
#include "model/request.h"
#include "providers/provider_http.h"

#include <QHash>
#include <QObject>
#include <QSize>

class Settings;

// The provider's list price of one model.
struct ModelPrice {
    double unitPrice = 0; // in dollars
    QString unit;         // in the provider's words: "megapixel", "second", "image" …
    bool operator==(const ModelPrice &) const = default;
};
template<>
inline constexpr auto describe<ModelPrice> = table(
    "ModelPrice", field("unitPrice", &ModelPrice::unitPrice), field("unit", &ModelPrice::unit));

// What generations cost that are paid with the user's own key. Belongs to the main thread.
class FalPricing : public QObject {
    Q_OBJECT

public:
    explicit FalPricing(Settings &settings, std::function<double()> now = uptime, QObject *parent = nullptr);

    // Asks for the prices of these models, each at most once a day. Never fails: what was known stays.
    QCoro::Task<> refresh(QStringList ids, QString key, ProviderSession session);

    std::optional<ModelPrice> price(const QString &id) const;
    // What the whole request costs, in dollars; none if that can't be told. `made` is the size of the result where the request
    // doesn't say it: a tool goes by the picture that it gets.
    std::optional<double> estimate(
        const GenerationRequest &request, const FalModel &model, const std::optional<QSize> &made = {}) const;

Q_SIGNALS:
    void changed();

private:
    QCoro::Task<> ask(QStringList ids, QString key, ProviderSession session);
    void learn(const QJsonObject &reply);

    Settings &m_settings;
    const std::function<double()> m_now;
    QMap<QString, ModelPrice> m_prices;
    QHash<QString, double> m_answered; // when it was, with a price or without one
    QHash<QString, QFuture<void>> m_asking;
    Lifetime m_whileAlive;
};
