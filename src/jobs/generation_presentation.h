#pragma once

#include "jobs/in_place_work.h"
#include "library/library_tables.h"
#include "model/request.h"

class FalCatalog;

// How one job is shown at full size.
struct GenerationPresentation {
    const Asset *source = nullptr; // the item that it works on; null when it makes something new
    InPlaceWork::Kind kind = InPlaceWork::Generate;
    double aspect = 1; // width by height of its frame

    static GenerationPresentation of(
        const Tables &tables, const FalCatalog &catalog, const std::optional<GenerationRequest> &request);
};

// What a request does with this item; none when the item isn't what it works on.
std::optional<InPlaceWork::Kind> workKind(
    const Tables &tables, const FalCatalog &catalog, const GenerationRequest &request, const Asset &asset);

// The clips from which the first image of a request was saved.
Rows<Asset> clipsOfFirstFrame(const Tables &tables, const GenerationRequest &request);

// "Upscaling 4× with Clarity". The boxes count for an edit of marked areas, and the scale, if any, for an upscale.
QString line(InPlaceWork::Kind kind, const QString &model, qsizetype boxes, const QString &scale);
