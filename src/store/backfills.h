#pragma once

class Library;

// What an old library lacks. Each opening looks again, so they find out from memory where there is nothing to do. They never
// fail.

void backfillContactSheets(Library &library);       // of comparisons from before there were sheets, for example
void backfillOutputCostEstimates(Library &library); // of pictures from a provider that isn't offered any more
void backfillMarkNotes(Library &library);           // the notes of marked areas, in the prompts of what was made from them
