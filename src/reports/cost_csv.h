#pragma once

#include "base/files.h"
#include "reports/cost_report.h"

// How the amount of each generation was found, by its id. Their cost records tell it, so this reads them all: for workers.
QHash<QUuid, QString> costBases(const Folder &workspace);

// The charges as a table for a spreadsheet, one in each line. `bases` tells what the charges themselves don't.
QByteArray costCSV(const ChargeBook &book, const Charges &charges, const QHash<QUuid, QString> &bases = {});
