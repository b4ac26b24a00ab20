#pragma once

#include "picker/chosen_models.h"

#include <QTimer>
#include <QtQml/qqmlregistration.h>

class ModelPickerPricing;
class ModelPickerViewModel;
class Payment;

// The button that names the chosen models and opens the picker, as soon as that has its prices.
class ModelButtonViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("`ModelControls` has one.")
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool preparing READ isPreparing NOTIFY changed)
    Q_PROPERTY(bool waiting READ isWaiting NOTIFY changed) // what it names is still on its way
    Q_PROPERTY(bool shown READ isShown WRITE setShown NOTIFY changed)

public:
    ModelButtonViewModel(const ChosenModels &models, Payment &payment, ModelPickerPricing &pricing, ModelPickerViewModel &picker,
        std::chrono::milliseconds patience = std::chrono::seconds(3));

    QString title() const;
    bool isPreparing() const { return m_preparing.isActive(); }
    bool isWaiting() const { return m_models.isWaiting(); }
    bool isShown() const { return m_shown; }
    void setShown(bool shown);
    Q_INVOKABLE void press();

Q_SIGNALS:
    void changed();

private:
    void refreshPrices();
    void openPicker();

    const ChosenModels &m_models;
    ModelPickerPricing &m_pricing;
    ModelPickerViewModel &m_picker;
    bool m_shown = false;
    QTimer m_preparing; // runs while the prices are awaited, which may take long without a network
};
