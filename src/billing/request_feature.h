#pragma once

#include <QString>

class FalCatalog;
struct GenerationRequest;

// What kind of work a request is, for usage counts and the gateway: "edit", "image-to-video", "voice" …
QString feature(const GenerationRequest &request, const FalCatalog &catalog);
