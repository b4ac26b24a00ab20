#pragma once

#include "model/comparison_model.h"
#include "providers/fal_catalog.h"

// One model in a list of models to choose from.
struct ModelPickerRow {
    QString id; // its key in the composer's selection: "fal.ai:fal-ai/flux/schnell"
    QString name;
    std::optional<FalListing> listing; // of a recommended model that isn't in the catalog yet: it has to be added first
    QString note;
    QString badge;
    bool removable = false;
    QString hint;
    bool operator==(const ModelPickerRow &) const = default;

    QString modelID() const;

    // The models of one kind: first those that are recommended, then what the user has added beside them. Tools are left out.
    static QList<ModelPickerRow> rows(
        const QString &category, const QList<FalListing> &recommended, const QList<FalModel> &added);
    // What a model takes and gives, in a few short texts. `option` is null while the model isn't in the catalog.
    static QStringList constraints(const ModelOption *option, const QString &category);
};
