/*
 * Builds the view models behind the model button around one shared `ModelPickerPricing`, so that
 * the refresh which the button waits for also fills the prices in the picker.
 */
#pragma once

#include "picker/model_browser_view_model.h"
#include "picker/model_button_view_model.h"
#include "picker/model_picker_pricing.h"
#include "picker/model_picker_view_model.h"
#include "shell/part.h"

// What `ModelButton` needs: with it the user chooses models.
class ModelControls : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Whoever sends requests has one.")

public:
    ModelControls(FalCatalog &catalog, ChosenModels &models, Payment &payment)
        : m_catalog(catalog)
        , m_models(models)
        , m_payment(payment)
    {
    }

private:
    FalCatalog &m_catalog;
    ChosenModels &m_models;
    Payment &m_payment;
    // Stays above the picker and the button, which are handed a reference to it: members are built
    // in the order of their declaration.
    ModelPickerPricing m_prices{m_catalog, m_payment};
    PART(ModelPickerViewModel, picker, m_catalog, m_models, m_payment, m_prices)
    PART(ModelButtonViewModel, button, m_models, m_payment, m_prices, m_picker)
    PART(ModelBrowserViewModel, browser, m_catalog, m_payment)
};
