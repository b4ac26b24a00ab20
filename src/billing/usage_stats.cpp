#include "billing/usage_stats.h"

#include "base/settings.h"
#include "base/version.h"
#include "billing/gateway.h"

#include <QSysInfo>

using Counts = QMap<QString, qint64>;

static const auto stateKey = u"usageState"_s;
static const auto sharingKey = u"usageSharing"_s;
static const auto installKey = u"usageInstall"_s;
static const auto olderCountsKey = u"usageCounts"_s;

template<class T>
static std::optional<T> ifValid(const QJsonValue &value)
{
    try {
        return fromJson<T>(value);
    } catch (const JsonError &) {
        return std::nullopt;
    }
}

UsageStats::UsageStats(Settings &settings, const Gateway &gateway, HttpSession &http)
    : m_settings(settings)
    , m_gateway(gateway)
    , m_http(http)
{
    const QJsonValue state = settings.value(stateKey);
    m_counts = ifValid<Counts>(state[u"counts"]).value_or(settings.get<Counts>(olderCountsKey).value_or(Counts()));
    m_pendingReport = ifValid<QByteArray>(state[u"report"]);
    connect(&gateway, &Gateway::changed, this, &UsageStats::changed);
}

bool UsageStats::isOffered() const
{
    return m_gateway.exists();
}

bool UsageStats::enabled() const
{
    return m_settings.get<bool>(sharingKey).value_or(true);
}

void UsageStats::setEnabled(bool enabled)
{
    m_settings.set(sharingKey, enabled);
    if (!enabled) {
        m_counts.clear();
        m_pendingReport.reset();
        persist();
    }
    Q_EMIT changed();
}

void UsageStats::note(const QString &event, qint64 amount)
{
    if (!isOffered() || !enabled() || amount < 1)
        return;
    m_counts[event] += amount;
    persist();
}

void UsageStats::persist()
{
    QJsonObject state{{"counts", toJson(m_counts)}};
    if (m_pendingReport)
        state.insert(u"report", toJson(*m_pendingReport));
    m_settings.setValue(stateKey, state);
    m_settings.remove(olderCountsKey);
}

void UsageStats::start()
{
    if (m_timer.isActive())
        return;
    const Send send = [this](HttpRequest request) { return m_http.send(std::move(request)); };
    connect(&m_timer, &QTimer::timeout, this, [this, send] { report(false, send); });
    m_timer.start(std::chrono::minutes(30));
    report(true, send);
}

QByteArray UsageStats::newReport(bool launch)
{
    if (!m_settings.get<QString>(installKey))
        m_settings.set(installKey, QUuid::createUuid());
    return jsonText(QJsonObject{{"install", m_settings.value(installKey)}, {"version", versionText()},
        {"build", wholeNumber(buildNumber()).value_or(0)}, {"os", QSysInfo::kernelVersion().section(u'.', 0, 1)},
        {"launch", launch}, {"events", toJson(m_counts)}, {"report", uuidText(QUuid::createUuid())}});
}

QCoro::Task<> UsageStats::report(bool launch, Send send)
{
    if (!enabled() || m_inFlight || (!launch && !m_pendingReport && m_counts.isEmpty()))
        co_return;
    bool taken = false;
    try {
        const QUrl url = m_gateway.anonymousClient().baseURL.resolved(QUrl(u"/v1/t/app"_s));
        if (url.scheme() != u"https")
            co_return;
        if (!m_pendingReport) {
            m_pendingReport = newReport(launch);
            m_counts.clear();
            persist();
        }
        m_inFlight = true;
        const HttpRequest request{.method = "POST",
            .url = url,
            .headers = {{"Content-Type", "application/json"}},
            .body = *m_pendingReport,
            .total = std::chrono::seconds(20)};
        const HttpReply reply = co_await m_whileAlive(send(request));
        taken = reply.status == 200;
    } catch (const std::exception &) {
        // It goes with the next report.
    }
    m_inFlight = false;
    if (taken) {
        m_pendingReport.reset();
        persist();
    }
}
