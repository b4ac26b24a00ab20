#pragma once

#include <QStringList>

#include <optional>

struct FalModel;
struct GenerationRequest;

// The lengths of clips that models offer as their setting "duration": "5", "10s", "auto".
namespace VideoLength {

// The length for one model.
struct Choice {
    QString id;
    QString name;
    QStringList values; // that it offers
    QString value;      // that the request will use
    bool operator==(const Choice &) const = default;
};

// One for each model that makes clips of a chosen length. Credits pay only for lengths that are known beforehand: `fixedOnly`.
QList<Choice> plan(const GenerationRequest &request, const QList<FalModel> &models, bool fixedOnly);
QStringList shared(const QList<Choice> &choices);

std::optional<double> leadingNumber(const QString &value); // its seconds
bool isFixed(const QString &value);
QStringList fixed(const QStringList &values); // all of them when none is
std::optional<QString> closest(qint64 seconds, const QStringList &values);
QString label(const QString &value);
std::optional<qint64> mentioned(const QString &text); // "a 10 second clip"

} // namespace VideoLength
