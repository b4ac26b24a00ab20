#include "billing/own_key_view_model.h"

#include "base/secrets.h"
#include "base/text.h"
#include "billing/billing_state.h"
#include "billing/payment_texts.h"
#include "shell/pages.h"

OwnKeyViewModel::OwnKeyViewModel(Secrets &secrets, BillingState &billing, SettingsTabs &tabs)
    : m_secrets(secrets)
    , m_billing(billing)
{
    tabs.add({.rank = 20,
        .title = title(),
        .symbol = u"key"_s,
        .page = {"Billing/OwnKeyView", this},
        .offered = billing.ownKeyAllowed()});
    connect(&billing, &BillingState::changed, this, [this, &tabs] {
        tabs.setOffered(title(), m_billing.ownKeyAllowed());
        Q_EMIT changed();
    });
    connect(this, &ViewModel::errorChanged, this, &OwnKeyViewModel::changed);
    connect(this, &ViewModel::busyChanged, this, &OwnKeyViewModel::changed);
}

QString OwnKeyViewModel::introduction() const
{
    const QString text = u"%1Bring your own key (BYOK) and fal.ai bills your account directly at its own prices%2. "
                         "Every model in Pelora runs on fal.ai, so this is the only key there is to add."_s;
    if (!m_billing.hasGateway())
        return text.arg(QString(), QString());
    return text.arg(u"Optional. "_s, u", with no Pelora Credits involved"_s);
}

bool OwnKeyViewModel::saved() const
{
    return m_billing.hasFalKey();
}

bool OwnKeyViewModel::hasKeyring() const
{
    return m_secrets.hasKeyring(rawText(ProviderID::fal));
}

QString OwnKeyViewModel::status() const
{
    if (!saved())
        return u"No key saved"_s;
    return hasKeyring() ? u"fal.ai key saved in keyring"_s : u"fal.ai key kept until you quit"_s;
}

QString OwnKeyViewModel::placeholder() const
{
    return saved() ? u"Enter a replacement fal.ai key"_s : u"fal.ai API key"_s;
}

void OwnKeyViewModel::setKey(const QString &key)
{
    if (std::exchange(m_key, key) != key)
        Q_EMIT changed();
}

QString OwnKeyViewModel::message() const
{
    if (!error().isEmpty())
        return error();
    try {
        m_billing.key(ProviderID::fal);
    } catch (const PeloraError &unreadable) {
        return unreadable.message();
    }
    if (hasKeyring() || !m_done.isEmpty())
        return m_done;
    return u"This computer has no keyring, so Pelora keeps your key only until you quit."_s;
}

bool OwnKeyViewModel::isChoosing() const
{
    return m_billing.hasGateway();
}

QList<ChipChoice> OwnKeyViewModel::payers()
{
    return {{rawText(Billing::credits), payerTitle(Billing::credits)}, {rawText(Billing::ownKey), payerTitle(Billing::ownKey)}};
}

QString OwnKeyViewModel::payer() const
{
    return rawText(m_billing.current());
}

void OwnKeyViewModel::setPayer(const QString &payer)
{
    m_billing.setPicked(fromRawText<Billing>(payer).value_or(Billing::credits));
}

QString OwnKeyViewModel::explanation() const
{
    return payerExplanation(m_billing.current()) + u" You can also switch this from the composer."_s;
}

void OwnKeyViewModel::load()
{
    m_key.clear();
    m_done.clear();
    dismissError();
    m_secrets.ready(); // asks again for what was unreadable
    Q_EMIT changed();
}

void OwnKeyViewModel::save(const QString &text)
{
    if (busy())
        return;
    run(m_secrets.save(rawText(ProviderID::fal), text), [this, removed = text.trimmed().isEmpty()] {
        load();
        if (removed)
            m_done = u"Key removed."_s;
        else if (hasKeyring())
            m_done = u"Saved securely in keyring."_s;
    });
}
