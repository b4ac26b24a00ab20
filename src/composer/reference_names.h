#pragma once

#include "model/references.h"

// A prompt, and the names by which it mentions its references. A name that changes also changes in the text.
struct ReferenceNames {
    QString text;
    QList<ReferenceBinding> bindings;
    bool operator==(const ReferenceNames &) const = default;

    void complete(const QList<QUuid> &attached); // gives the attached images that have none their names
    void rename(const QUuid &assetID, const QString &label, const std::optional<QString> &role); // throws PeloraError
};
