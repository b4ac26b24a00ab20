/*
 * Writes the generator's name, and its settings if there are any, as one JSON object.
 */
#include "model/imported_provenance.h"

#include "base/json.h"

QString ImportedProvenance::parametersJSON() const
{
    QJsonObject parameters{{u"importedFrom"_s, tool}};
    if (!settings.isEmpty())
        parameters.insert(u"settings"_s, toJson(settings));
    return QString::fromUtf8(jsonText(parameters, JsonStyle::Pretty));
}
