#pragma once

#include "model/enums.h"
#include "picker/model_picker_row.h"

#include <optional>

// What a model can make of one item. The raw text is the name under which choices are kept.
enum class GenerateKind { edit, animate, variation, extend };
template<>
inline constexpr auto rawValues<GenerateKind> = std::to_array<const char *>({"edit", "animate", "variation", "extend"});

// How the panel of a kind reads, and how its result belongs to the item.
struct GenerateKindInfo {
    QString title;
    QString button;
    QString placeholder;
    QString hint;
    QString category; // of the models that do it
    RelationshipType relationship;
    std::optional<QString> role = {}; // of the item, for the model

    static const GenerateKindInfo &of(GenerateKind kind);
};

// Under which the model that was chosen last is remembered
inline QString modelKey(GenerateKind kind)
{
    return u"actionModel."_s + rawText(kind);
}

inline bool makesClip(GenerateKind kind)
{
    return kind == GenerateKind::animate || kind == GenerateKind::extend;
}

namespace GenerateModels {

// The models that are offered for it. A clip must begin with the picture that it is made from, so models that only take pictures
// as references are left out. Of a recommended model that hasn't been read yet nobody knows that.
QList<ModelPickerRow> rows(GenerateKind kind, const FalCatalog &catalog);
// The one that is chosen until the user chooses: one of the user's own models, if there is any.
std::optional<ModelPickerRow> preferred(const QList<ModelPickerRow> &rows);

} // namespace GenerateModels
