#pragma once

#include "media/decoder/ffmpeg.h"

// Pictures of high dynamic range (PQ and HLG) look grey and pale where they are shown as they are.

bool isHighRange(const AVFrame *frame);

// Fills `result`, in AV_PIX_FMT_BGRA and with the colours of BT.709, from `pixels`, which is `original` scaled to the same size
// in AV_PIX_FMT_RGB48. Ordinary brightness stays as it is, and highlights are pressed into what is left above it.
void toneDown(const AVFrame *original, const AVFrame *pixels, AVFrame *result);
