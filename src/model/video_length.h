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
    QStringList values; // the lengths that the model offers
    QString value;      // the length that the request will use
    bool operator==(const Choice &) const = default;
};

// A length for each model that lets the user choose one. `fixedOnly` is for credits, which pay only for lengths known beforehand.
QList<Choice> plan(const GenerationRequest &request, const QList<FalModel> &models, bool fixedOnly);
QStringList shared(const QList<Choice> &choices);

std::optional<double> leadingNumber(const QString &value); // the seconds that a value such as "10s" stands for
bool isFixed(const QString &value);
QStringList fixed(const QStringList &values); // the values that are fixed lengths, or all if none is
std::optional<QString> closest(qint64 seconds, const QStringList &values);
QString label(const QString &value);
std::optional<qint64> mentioned(const QString &text); // the seconds that a text asks for: "a 10 second clip"

} // namespace VideoLength
