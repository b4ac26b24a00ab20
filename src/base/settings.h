#pragma once

#include "base/files.h"
#include "base/json.h"

#include <QJsonObject>
#include <QObject>
#include <QThreadPool>
#include <QTimer>

// The user's settings, one JSON file. Keys are plain texts and may hold anything, "/" too.
// Belongs to the main thread; the file is written on a worker shortly after a change, and at the end.
// The content before the last change stands beside it and takes its place when it is damaged. While the folder can't be opened
// there are no settings, and what can't be read is never replaced.
class Settings : public QObject {
    Q_OBJECT

public:
    explicit Settings(const QString &folder, QObject *parent = nullptr);
    ~Settings() override;

    QJsonValue value(const QString &key) const;                 // undefined when absent
    void setValue(const QString &key, const QJsonValue &value); // an undefined value removes the key
    void remove(const QString &key) { setValue(key, QJsonValue(QJsonValue::Undefined)); }

    // A value of another form than asked for counts as absent.
    template<class T>
    std::optional<T> get(const QString &key) const
    {
        const QJsonValue stored = value(key);
        if (stored.isUndefined())
            return std::nullopt;
        try {
            return fromJson<T>(stored);
        } catch (const JsonError &) {
            return std::nullopt;
        }
    }

    template<class T>
    void set(const QString &key, const T &value)
    {
        setValue(key, toJson(value));
    }

    void flush(); // waits until everything is on disk

Q_SIGNALS:
    void changed(const QString &key);    // isn't sent when a key is set to the value that it has
    void failed(const QString &message); // the file was damaged, or can't be written; comes from the event loop

private:
    std::optional<QJsonObject> read(const Folder &folder, const QString &name);
    void write(const QJsonObject &values);
    void report(const QString &message);

    const QString m_path;
    QJsonObject m_values;
    QTimer m_timer;

    // Once the writer's thread runs, only it uses the following members.
    std::optional<Folder> m_folder; // none as long as it can't be opened, or holds what can't be read
    QJsonObject m_written;
    bool m_failing = false;
    QThreadPool m_writer;
};
