#pragma once

#include "base/fields.h"
#include "base/lifetime.h"

#include <QObject>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

class Gateway;
class HttpSession;
class Settings;

// A release of the application, as the gateway tells it.
struct AppRelease {
    QString version;
    qint64 build = 0; // releases are compared by it
    QString url;
    std::optional<QString> notes;

    QUrl download() const; // empty unless it is safe
    bool operator==(const AppRelease &) const = default;
};
template<>
inline constexpr auto describe<AppRelease> = table("AppRelease", field("version", &AppRelease::version),
    field("build", &AppRelease::build), field("url", &AppRelease::url), field("notes", &AppRelease::notes));

// Tells the user of a newer release, until they don't want to hear of it. The gateway is asked once at each start.
class UpdateNotice : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString title READ title NOTIFY availableChanged) // empty: there is none
    Q_PROPERTY(QString notes READ notes NOTIFY availableChanged)
    Q_PROPERTY(QUrl download READ download NOTIFY availableChanged)

public:
    UpdateNotice(Settings &settings, const Gateway &gateway, HttpSession &http);
    UpdateNotice(Settings &settings, const Gateway &gateway, HttpSession &http, qint64 current);

    QCoro::Task<> check();                       // never fails
    static QUrl address(const QString &gateway); // what is asked there; empty where nothing may be
    void consider(const std::optional<AppRelease> &release);
    const std::optional<AppRelease> &available() const { return m_available; }

    QString title() const;
    QString notes() const { return m_available ? m_available->notes.value_or(QString()) : QString(); }
    QUrl download() const { return m_available ? m_available->download() : QUrl(); }
    Q_INVOKABLE void later(); // not of this release again

Q_SIGNALS:
    void availableChanged();

private:
    Settings &m_settings;
    const Gateway &m_gateway;
    HttpSession &m_http;
    const qint64 m_current;
    std::optional<AppRelease> m_available;
    Lifetime m_whileAlive;
};
