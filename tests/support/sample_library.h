#pragma once

#include <QString>

// Fills a workspace with a library as it looks after years of use: projects, generations with their jobs, comparisons, saved
// references, lineage, and a Trash. Its pictures, clips and sounds are made here, `files` of them; other assets have further
// names of the same ones, so that 100,000 assets take minutes of nobody's life and no disk.
struct SampleLibrary {
    int assets = 300;
    int files = 60;
};
void makeSampleLibrary(const QString &workspace, const SampleLibrary &look = {});
