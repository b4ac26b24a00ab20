#include "base/settings.h"

#include <QFile>

static const auto fileName = u"settings.json"_s;
static const auto previousName = u"settings.json.previous"_s;

Settings::Settings(const QString &folder, QObject *parent)
    : QObject(parent)
    , m_folder(folder, true)
{
    // The user's address and balance are nothing for others who use this computer.
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);

    m_writer.setMaxThreadCount(1);
    m_timer.setSingleShot(true);
    m_timer.setInterval(500);
    connect(&m_timer, &QTimer::timeout, this, [this] { m_writer.start([this, values = m_values] { write(values); }); });

    auto stored = read(fileName);
    if (!stored)
        stored = read(previousName);
    m_values = m_written = stored.value_or(QJsonObject());
}

Settings::~Settings()
{
    flush();
}

QJsonValue Settings::value(const QString &key) const
{
    return m_values.value(key);
}

void Settings::setValue(const QString &key, const QJsonValue &value)
{
    if (m_values.value(key) == value)
        return;
    if (value.isUndefined())
        m_values.remove(key);
    else
        m_values.insert(key, value);
    if (!m_timer.isActive())
        m_timer.start();
    Q_EMIT changed(key);
}

void Settings::flush()
{
    m_timer.stop();
    m_writer.waitForDone();
    write(m_values);
}

std::optional<QJsonObject> Settings::read(const QString &name)
{
    try {
        if (!m_folder.exists(name))
            return std::nullopt;
        return decodeJson<QJsonObject>(m_folder.read(name));
    } catch (const PeloraError &) {
        // Nothing may be written over it: it may hold the only trace of what the user has set.
    }
    try {
        QString kept = name + u".damaged"_s;
        for (int number = 2; !m_folder.move(name, kept); ++number)
            kept = u"%1.damaged-%2"_s.arg(name).arg(number);
        report(u"The settings file could not be read and was kept as “%1”."_s.arg(kept));
    } catch (const PeloraError &error) {
        report(error.message());
    }
    return std::nullopt;
}

void Settings::write(const QJsonObject &values)
{
    if (values == m_written)
        return;
    try {
        m_folder.write(previousName, jsonText(m_written, JsonStyle::Pretty));
        m_folder.write(fileName, jsonText(values, JsonStyle::Pretty));
        m_written = values;
        m_failing = false;
    } catch (const PeloraError &error) {
        if (!m_failing)
            report(error.message());
        m_failing = true;
    }
}

void Settings::report(const QString &message)
{
    QMetaObject::invokeMethod(
        this, [this, message] { Q_EMIT failed(message); }, Qt::QueuedConnection);
}
