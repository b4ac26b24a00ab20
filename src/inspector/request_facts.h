#pragma once

#include "inspector/detail_line.h"

class FalCatalog;
struct GenerationRequest;

// What a request asks for, besides its prompt and its references: the model, who pays, and every setting in words.
QList<DetailLine> requestFacts(const GenerationRequest &request, const FalCatalog &catalog);
