/*
 * A press opens the picker once prices are there, or after `patience` if they take too long.
 * `press()` starts a refresh and, if that leaves the pricing busy, a single-shot timer; the end of
 * the busy state or the timeout then leads to `openPicker()`, whichever comes first. The running
 * timer is itself the waiting state, which `title()` reads through `isPreparing()`.
 */
#include "picker/model_button_view_model.h"

#include "billing/payment.h"
#include "picker/model_picker_pricing.h"
#include "picker/model_picker_view_model.h"

ModelButtonViewModel::ModelButtonViewModel(const ChosenModels &models, Payment &payment, ModelPickerPricing &pricing,
    ModelPickerViewModel &picker, std::chrono::milliseconds patience)
    : m_models(models)
    , m_pricing(pricing)
    , m_picker(picker)
{
    m_preparing.setSingleShot(true);
    m_preparing.setInterval(patience);
    connect(&m_preparing, &QTimer::timeout, this, &ModelButtonViewModel::openPicker);
    // A refresh that no press started ends here too, so the picker opens only while the timer
    // runs.
    connect(&pricing, &ModelPickerPricing::busyChanged, this, [this] {
        if (isPreparing() && !m_pricing.busy())
            openPicker();
    });
    connect(&models, &ChosenModels::changed, this, &ModelButtonViewModel::changed);
    connect(&models, &ChosenModels::changed, this, &ModelButtonViewModel::refreshPrices);
    connect(&payment.billing(), &BillingState::changed, this, &ModelButtonViewModel::refreshPrices);
}

QString ModelButtonViewModel::title() const
{
    if (isPreparing())
        return u"Loading prices…"_s;
    const QStringList names = m_models.wantedNames();
    if (names.isEmpty())
        return u"Select Model"_s;
    return names.size() == 1 ? names.first() : u"%1 models"_s.arg(names.size());
}

void ModelButtonViewModel::setShown(bool shown)
{
    if (shown == m_shown)
        return;
    m_shown = shown;
    // A wait left running would open the picker for a hidden button.
    if (!shown) {
        m_preparing.stop();
        m_picker.setOpen(false);
    }
    refreshPrices();
    Q_EMIT changed();
}

void ModelButtonViewModel::refreshPrices()
{
    if (m_shown)
        m_pricing.refresh();
}

void ModelButtonViewModel::press()
{
    if (m_picker.isOpen())
        return m_picker.setOpen(false);
    if (isPreparing())
        return;
    m_pricing.refresh();
    if (!m_pricing.busy())
        return openPicker();
    m_preparing.start();
    Q_EMIT changed();
}

void ModelButtonViewModel::openPicker()
{
    // Stopped before `changed()`, so that whoever reads `title()` on that signal no longer gets
    // the loading text.
    m_preparing.stop();
    m_picker.setOpen(true);
    Q_EMIT changed();
}
