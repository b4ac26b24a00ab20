#pragma once

#include "ui/view_model.h"

class FalCatalog;
class Payment;
struct ModelPrice;

// The prices beside models that can be chosen, in what pays now. It is busy while it asks for them.
class ModelPickerPricing : public ViewModel {
    Q_OBJECT

public:
    ModelPickerPricing(const FalCatalog &catalog, Payment &payment);

    // Of all models that the picker offers, of every kind.
    static QStringList modelIDs(const FalCatalog &catalog);

    void refresh();                                            // asks for the prices that aren't known, or are old; never fails
    std::optional<QString> text(const QString &modelID) const; // "$0.10 / image", "4 credits"
    static std::optional<QString> listPrice(const ModelPrice &price);

Q_SIGNALS:
    void changed();

private:
    const FalCatalog &m_catalog;
    Payment &m_payment;
    std::pair<QStringList, bool> m_asked; // by the running refresh: for which models, and whether in credits
};
