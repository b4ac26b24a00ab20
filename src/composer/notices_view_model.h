#pragma once

#include "composer/lengths_view_model.h"
#include "composer/submit_view_model.h"

class ModelPickerViewModel;
class SettingsTabs;

// One line above the prompt.
struct ComposerNotice {
    Q_GADGET
    QML_VALUE_TYPE(composerNotice)
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(bool warning MEMBER warning)
    Q_PROPERTY(int lines MEMBER lines)
    Q_PROPERTY(QList<Choice> repairs READ buttons)
    Q_PROPERTY(bool leads READ leads)

public:
    QString text;
    QString symbol;
    bool warning = false;
    bool refuses = false; // nothing can be generated meanwhile
    int lines = 100; // how many it may take
    QList<Choice> repairs;
    std::function<void()> way; // to where the user can do what the text says

    // That nothing can pay: it leads to the settings that it names.
    static ComposerNotice aboutPayment(const QString &text, SettingsTabs &tabs);
    static ComposerNotice about(const Shortfall &shortfall, SettingsTabs &tabs);

    QList<Choice> buttons() const { return repairs; }
    bool leads() const { return way != nullptr; }
    Q_INVOKABLE void follow() const { way(); }
};

// What won't work as the user expects, or can't be paid for, each with what would mend it.
class NoticesViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(QList<ComposerNotice> notices READ notices NOTIFY changed)
    Q_PROPERTY(bool answers READ answers NOTIFY changed) // one of them already says what the status line would

public:
    NoticesViewModel(ComposerState &state, const IntentPreview &preview, const OutputSettings &settings,
        const ComposerCosts &costs, LengthsViewModel &lengths, const SubmitViewModel &submit, Payment &payment,
        SettingsTabs &tabs, ModelPickerViewModel &picker);

    const QList<ComposerNotice> &notices() const { return m_notices; }
    bool answers() const;

Q_SIGNALS:
    void changed();

private:
    void update();
    std::optional<ComposerNotice> lengths() const;
    std::optional<ComposerNotice> mentionedLength() const;
    std::optional<ComposerNotice> shape() const;
    std::optional<ComposerNotice> references() const;
    std::optional<ComposerNotice> payment() const;
    std::optional<ComposerNotice> shortfall() const;
    std::optional<ComposerNotice> interpreter() const;
    std::optional<ComposerNotice> interpretation() const;

    ComposerState &m_state;
    const IntentPreview &m_preview;
    const OutputSettings &m_settings;
    const ComposerCosts &m_costs;
    LengthsViewModel &m_lengths;
    const SubmitViewModel &m_submit;
    BillingState &m_billing;
    SettingsTabs &m_tabs;
    ModelPickerViewModel &m_picker;
    QList<ComposerNotice> m_notices;
};
