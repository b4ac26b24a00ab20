/*
 * Merges the recommended listings and the user's own models into the rows of one category, and
 * words what a model takes and gives. A row is known by its selection key, from which `modelID()`
 * gets the plain model ID back.
 */
#include "picker/model_picker_row.h"

#include <QSet>

#include <algorithm>

static QString keyOf(const QString &modelID)
{
    return ComparisonModel{.model = {.id = modelID}}.id();
}

QString ModelPickerRow::modelID() const
{
    // The key of an empty ID is the bare prefix, so its length is what has to go: "fal.ai:" has 7
    // characters, which leaves "fal-ai/flux/schnell". The ID must start with that prefix.
    return id.sliced(keyOf({}).size());
}

QList<ModelPickerRow> ModelPickerRow::rows(
    const QString &category, const QList<FalListing> &recommended, const QList<FalModel> &added)
{
    QSet<QString> held;
    for (const FalModel &model : added)
        held.insert(model.id);

    QList<ModelPickerRow> rows;
    QSet<QString> seen;
    const auto isNew = [&seen](const QString &id) {
        if (FalCatalog::tool(id))
            return false;
        // The set grows only by an ID it didn't hold, so its size tells whether this one is new.
        const qsizetype before = seen.size();
        seen.insert(id);
        return seen.size() > before;
    };
    // These go first, so a model that is both recommended and added gets one row, the recommended
    // one, which isn't removable.
    for (const FalListing &listing : recommended) {
        if (isNew(listing.id)) {
            rows.append({.id = keyOf(listing.id),
                .name = listing.name,
                .listing = held.contains(listing.id) ? std::nullopt : std::optional(listing),
                .note = listing.summary,
                .badge = listing.badge,
                .hint = listing.id});
        }
    }
    for (const FalModel &model : added) {
        if (model.category == category && isNew(model.id)) {
            rows.append({.id = keyOf(model.id),
                .name = model.name,
                .note = u"Saved model"_s,
                .removable = true,
                .hint = model.summary.isEmpty() ? model.id : model.id + u'\n' + model.summary});
        }
    }
    return rows;
}

QStringList ModelPickerRow::constraints(const ModelOption *option, const QString &category)
{
    if (!option) {
        // Without an option the category has to do: "text-to-image" gives "Text only", and one
        // that doesn't start with "text-to-" gives "Needs an image".
        return {category.startsWith(u"text-to-") ? u"Text only"_s : u"Needs an image"_s};
    }

    QStringList texts;
    // The text stops at 8: a model that takes 14 references reads "Takes up to 8 references".
    const qint64 most = std::min<qint64>(option->maxReferences, 8);
    if (!option->supportsReferences)
        texts += u"Text only"_s;
    else if (most == 1)
        texts += option->requiresReference ? u"Needs 1 image"_s : u"Takes 1 image"_s;
    else
        texts += (option->requiresReference ? u"Needs 1–%1 images"_s : u"Takes up to %1 references"_s).arg(most);
    if (option->supportsEndFrame)
        texts += u"Start and end frame"_s;
    if (!option->needsPrompt)
        texts += u"No prompt needed"_s;
    if (option->mediaType == MediaType::image && option->maxCount <= 3)
        texts += option->maxCount == 1 ? u"1 image per run"_s : u"Up to %1 per run"_s.arg(option->maxCount);
    if (option->ratios && !option->ratios->isEmpty()) {
        // Four ratios are still spelled out; five become "5 ratios".
        texts += option->ratios->size() > 4 ? u"%1 ratios"_s.arg(option->ratios->size())
                                            : u"Ratios "_s + option->ratios->join(u", "_s);
    }
    return texts;
}
