/*
 * Gives each table of a library a bit of its own, so that one LibraryTables value can stand for
 * any set of them. tableOf maps a record type to its bit at compile time, so code that is generic
 * over records can name the table from the type alone.
 */
#pragma once

#include "model/asset.h"
#include "model/collections.h"
#include "model/generation.h"
#include "model/generation_job.h"
#include "model/links.h"
#include "model/project.h"

#include <QFlags>

// The tables of a library, and any set of them.
enum class LibraryTable {
    // Powers of two, so that they combine without overlap: projects | jobs is 33. All nine add up
    // to 511, which allTables must follow when a table is added.
    projects = 1,
    assets = 2,
    generations = 4,
    relationships = 8,
    references = 16,
    jobs = 32,
    savedReferences = 64,
    contactSheets = 128,
    sequences = 256
};
Q_DECLARE_FLAGS(LibraryTables, LibraryTable)
Q_DECLARE_OPERATORS_FOR_FLAGS(LibraryTables)

inline constexpr LibraryTables allTables(511);

// A type without a specialisation below still compiles, but gets 0, which adds no table to a set.
template<class Record>
inline constexpr LibraryTable tableOf = LibraryTable();
template<>
inline constexpr LibraryTable tableOf<Project> = LibraryTable::projects;
template<>
inline constexpr LibraryTable tableOf<Asset> = LibraryTable::assets;
template<>
inline constexpr LibraryTable tableOf<Generation> = LibraryTable::generations;
template<>
inline constexpr LibraryTable tableOf<AssetRelationship> = LibraryTable::relationships;
template<>
inline constexpr LibraryTable tableOf<ReferenceAsset> = LibraryTable::references;
template<>
inline constexpr LibraryTable tableOf<GenerationJob> = LibraryTable::jobs;
template<>
inline constexpr LibraryTable tableOf<SavedReference> = LibraryTable::savedReferences;
template<>
inline constexpr LibraryTable tableOf<ContactSheet> = LibraryTable::contactSheets;
template<>
inline constexpr LibraryTable tableOf<ClipSequence> = LibraryTable::sequences;
