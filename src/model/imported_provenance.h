#pragma once

#include <QMap>
#include <QString>

#include <optional>

// The prompt and settings that another generator left in a file.
struct ImportedProvenance {
    QString tool; // the name of the generator
    QString prompt;
    std::optional<QString> negativePrompt;
    std::optional<QString> model;
    std::optional<qint64> seed;
    QMap<QString, QString> settings; // under the generator's own names
    bool operator==(const ImportedProvenance &) const = default;

    QString parametersJSON() const;
};
