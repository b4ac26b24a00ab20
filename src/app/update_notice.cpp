#include "app/update_notice.h"

#include "base/http.h"
#include "base/settings.h"
#include "base/text.h"
#include "base/version.h"
#include "billing/gateway.h"

static const auto dismissedKey = u"updateDismissedBuild"_s;

// Looks at the text itself, since QUrl would take "HTTPS://" for the same.
static QUrl secure(const QString &address)
{
    const QUrl url(address, QUrl::StrictMode);
    return address.startsWith(u"https://") && !url.host().isEmpty() ? url : QUrl();
}

QUrl AppRelease::download() const
{
    return secure(url);
}

UpdateNotice::UpdateNotice(Settings &settings, const Gateway &gateway, HttpSession &http)
    : UpdateNotice(settings, gateway, http, wholeNumber(buildNumber()).value_or(0))
{
}

UpdateNotice::UpdateNotice(Settings &settings, const Gateway &gateway, HttpSession &http, qint64 current)
    : m_settings(settings)
    , m_gateway(gateway)
    , m_http(http)
    , m_current(current)
{
}

QUrl UpdateNotice::address(const QString &gateway)
{
    QUrl url = secure(gateway);
    if (!url.isEmpty())
        url.setPath(url.path() + (url.path().endsWith(u'/') ? u"v1/app"_s : u"/v1/app"_s));
    return url;
}

QCoro::Task<> UpdateNotice::check()
{
    const HttpRequest request{.url = address(m_gateway.baseURL())};
    if (request.url.isEmpty())
        co_return;
    try {
        const HttpReply reply = co_await m_whileAlive(m_http.send(request));
        if (reply.status == 200)
            consider(fromJson<std::optional<AppRelease>>(decodeJson<QJsonObject>(reply.body).value(u"latest")));
    } catch (const std::exception &) {
        // The next start asks again.
    }
}

void UpdateNotice::consider(const std::optional<AppRelease> &release)
{
    const qint64 known = std::max(m_current, m_settings.get<qint64>(dismissedKey).value_or(0));
    const bool offered = release && release->build > known && !release->download().isEmpty();
    const std::optional<AppRelease> available = offered ? release : std::nullopt;
    if (std::exchange(m_available, available) != available)
        Q_EMIT availableChanged();
}

QString UpdateNotice::title() const
{
    return m_available ? u"Pelora %1 is available"_s.arg(m_available->version) : QString();
}

void UpdateNotice::later()
{
    if (m_available)
        m_settings.set(dismissedKey, m_available->build);
    consider({});
}
