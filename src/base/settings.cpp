#include "base/settings.h"

#include <QFile>

static const auto fileName = u"settings.json"_s;
static const auto previousName = u"settings.json.previous"_s;

static Folder openFolder(const QString &path)
{
    Folder folder(path, true);
    // The user's address and balance are nothing for others who use this computer.
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return folder;
}

Settings::Settings(const QString &folder, QObject *parent)
    : QObject(parent)
    , m_path(folder)
{
    m_writer.setMaxThreadCount(1);
    m_timer.setSingleShot(true);
    m_timer.setInterval(500);
    connect(&m_timer, &QTimer::timeout, this, [this] { m_writer.start([this, values = m_values] { write(values); }); });

    try {
        const Folder opened = openFolder(m_path);
        m_folder = opened;
        auto stored = read(opened, fileName);
        if (!stored)
            stored = read(opened, previousName);
        m_values = m_written = stored.value_or(QJsonObject());
    } catch (const PeloraError &error) {
        report(u"Pelora Studio had to start without your settings. "_s + error.message());
        m_failing = true;
    }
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

std::optional<QJsonObject> Settings::read(const Folder &folder, const QString &name)
{
    try {
        if (!folder.exists(name))
            return std::nullopt;
        return decodeJson<QJsonObject>(folder.read(name));
    } catch (const PeloraError &) {
        // Nothing may be written over it: it may hold the only trace of what the user has set.
    }
    try {
        QString kept = name + u".damaged"_s;
        for (int number = 2; !folder.move(name, kept); ++number)
            kept = u"%1.damaged-%2"_s.arg(name).arg(number);
        report(u"The settings file could not be read and was kept as “%1”."_s.arg(kept));
    } catch (const PeloraError &error) {
        report(u"The settings file could not be read, and stays as it is. "_s + error.message());
        m_folder.reset();
    }
    return std::nullopt;
}

void Settings::write(const QJsonObject &values)
{
    if (values == m_written)
        return;
    try {
        if (!m_folder) {
            const Folder opened = openFolder(m_path);
            // What couldn't be read as we started may hold all that the user has set.
            if (opened.exists(fileName) || opened.exists(previousName))
                return;
            m_folder = opened;
        }
        m_folder->write(previousName, jsonText(m_written, JsonStyle::Pretty));
        m_folder->write(fileName, jsonText(values, JsonStyle::Pretty));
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
