#pragma once

#include <QJsonObject>
#include <QUrlQuery>

#include <optional>

// What the stand-in provider says of the models that it hosts: those that the application recommends, and a few of its own.

// The list of models, as it is asked for: {"models": […]}
QJsonObject hostedModels(const QUrlQuery &query);
// What one of them takes and returns, in the form of OpenAPI; none for a model that isn't hosted.
std::optional<QJsonObject> hostedModelDocument(const QString &id);
// How many seconds its clips have when a request leaves that to it; none for other models.
QJsonValue hostedModelLength(const QString &id);
// What it is billed by: "image", "megapixel", "second", and for sounds "minute" or "1000 characters".
QString hostedModelUnit(const QString &id);
