#pragma once

#include <QImage>

class ForeignFile;

// Reads a PNG as models and most programs write it, in less than half the time that libvips takes: the whole file is unpacked at
// once, and not row by row. The result is null for large and unusual files, and for damaged ones, of which libvips saves what it
// can.
QImage readPlainPng(const ForeignFile &file);
