/*
 * Sorts the rows that one edit touched by their record and by what became of them. inserted(),
 * changed() and removed() differ only in the kind they pass to of(), and tables() joins the flags
 * of the tables concerned.
 */
#pragma once

#include "library/record_table.h"

// Everything that one edit changed.
struct Changes {
    std::vector<RowChange> rows;

    LibraryTables tables() const
    {
        LibraryTables touched;
        for (const RowChange &change : rows)
            touched |= change.table->flag;
        return touched;
    }

    template<class Record>
    Rows<Record> inserted() const
    {
        return of<Record>(RowChange::Inserted);
    }
    template<class Record>
    Rows<Record> changed() const
    {
        return of<Record>(RowChange::Changed);
    }
    // Removed rows are freed when the notice ends: keep their ids, not pointers.
    template<class Record>
    Rows<Record> removed() const
    {
        return of<Record>(RowChange::Removed);
    }

private:
    // Keeps the order of rows. The null from as() filters out the other records.
    template<class Record>
    Rows<Record> of(RowChange::Kind kind) const
    {
        Rows<Record> found;
        for (const RowChange &change : rows) {
            if (change.kind == kind && change.as<Record>())
                found.append(change.as<Record>());
        }
        return found;
    }
};
