#include "model/imported_provenance.h"

#include "base/json.h"

QString ImportedProvenance::parametersJSON() const
{
    QJsonObject parameters{{QStringLiteral("importedFrom"), tool}};
    if (!settings.isEmpty())
        parameters.insert(QStringLiteral("settings"), toJson(settings));
    return QString::fromUtf8(jsonText(parameters, JsonStyle::Pretty));
}
