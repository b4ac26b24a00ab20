#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

// What the language model says when it is asked for a JSON object. It likes to put words or a code fence around that.
std::optional<QJsonObject> jsonIn(const QString &reply);

// A text of that object, trimmed; empty if it is none. Nothing sensible is longer than this gives, and the window could hardly
// show it.
QString textOf(const QJsonValue &value);
