#pragma once

#include "base/http.h"
#include "base/lifetime.h"

#include <QMap>
#include <QTimer>
#include <QtQml/qqmlregistration.h>

class Gateway;
class Settings;

// Counts which features are used, and reports that to the gateway with the versions and an id made up for this installation.
// Without a gateway it counts nothing.
class UsageStats : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed)
    Q_PROPERTY(bool enabled READ enabled WRITE setEnabled NOTIFY changed)

public:
    UsageStats(Settings &settings, const Gateway &gateway, HttpSession &http);

    bool isOffered() const;
    bool enabled() const;
    void setEnabled(bool enabled); // off drops what hasn't been reported

    void note(const QString &event, qint64 amount = 1);
    const QMap<QString, qint64> &counts() const { return m_counts; } // that are in no report yet

    void start(); // reports now, and every half hour
    // A report is sent again, as it is, until the gateway has taken it. Never fails.
    using Send = std::function<QFuture<HttpReply>(HttpRequest)>;
    QCoro::Task<> report(bool launch, Send send);

Q_SIGNALS:
    void changed();

private:
    QByteArray newReport(bool launch);
    void persist();

    Settings &m_settings;
    const Gateway &m_gateway;
    HttpSession &m_http;
    QMap<QString, qint64> m_counts;
    std::optional<QByteArray> m_pendingReport;
    bool m_inFlight = false;
    QTimer m_timer;
    Lifetime m_whileAlive;
};
