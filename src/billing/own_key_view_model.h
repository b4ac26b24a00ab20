#pragma once

#include "ui/choice_chip.h"
#include "ui/view_model.h"

#include <QUrl>

class BillingState;
class Secrets;
class SettingsTabs;

// The tab of the settings in which the user stores their own key, and chooses who pays. The key is never shown back.
class OwnKeyViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The settings window has one.")
    Q_PROPERTY(QString introduction READ introduction NOTIFY changed)
    Q_PROPERTY(bool saved READ saved NOTIFY changed)
    Q_PROPERTY(QString status READ status NOTIFY changed)
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY changed)
    Q_PROPERTY(QString key READ key WRITE setKey NOTIFY changed) // as it is being typed
    Q_PROPERTY(bool canSave READ canSave NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(QUrl keyPage READ keyPage CONSTANT)
    Q_PROPERTY(bool choosing READ isChoosing NOTIFY changed) // who pays; without a gateway only the key can
    Q_PROPERTY(QList<ChipChoice> payers READ payers CONSTANT)
    Q_PROPERTY(QString payer READ payer WRITE setPayer NOTIFY changed)
    Q_PROPERTY(QString explanation READ explanation NOTIFY changed)

public:
    OwnKeyViewModel(Secrets &secrets, BillingState &billing, SettingsTabs &tabs);

    static QString title() { return u"fal.ai Key"_s; }
    QString introduction() const;
    bool saved() const;
    QString status() const;
    QString placeholder() const;
    const QString &key() const { return m_key; }
    void setKey(const QString &key);
    bool canSave() const { return !busy() && !m_key.trimmed().isEmpty(); }
    QString message() const;
    static QUrl keyPage() { return QUrl(u"https://fal.ai/dashboard/keys"_s); }
    bool isChoosing() const;
    static QList<ChipChoice> payers();
    QString payer() const;
    void setPayer(const QString &payer);
    QString explanation() const;

    Q_INVOKABLE void load();                    // each time the window is shown
    Q_INVOKABLE void save(const QString &text); // an empty one removes the key

Q_SIGNALS:
    void changed();

private:
    bool hasKeyring() const;

    Secrets &m_secrets;
    BillingState &m_billing;
    QString m_key;
    QString m_done; // what the last saving did
};
