/*
 * Answers searches for contact sheets out of m_entries, which holds the folded text and two flags
 * of each sheet that was asked for. entry() fills it when find() first needs a sheet, and follow()
 * drops the entries that a change may have made stale, to be worked out anew by the next search.
 * So follow() has to learn of a change before find() runs again, or old text is searched.
 */
#include "comparison/sheet_index.h"

#include "store/lookups.h"
#include "store/place_lookups.h"

#include <cstring>

// The reference points into the hash, and inserting another entry may move it. find() is done with
// one before it asks for the next.
const SheetIndex::Entry &SheetIndex::entry(const ContactSheet &sheet)
{
    const auto known = m_entries.constFind(sheet.id);
    if (known != m_entries.constEnd())
        return *known;
    const Tables &tables = m_store.tables();
    // The parts are joined by spaces, so a search can span two of them: a title that ends in “sky”
    // and a place that starts with “north” match “sky north”.
    QStringList texts{sheet.title, placeName(tables, sheet.projectID)};
    bool favorite = false;
    for (const QUuid &id : shown(tables, sheet)) {
        favorite |= tables.assets.record(id)->favorite;
        if (const Generation *generation = tables.generationIndex.first(id))
            texts.append(generation->model);
    }
    return *m_entries.insert(sheet.id, {isHidden(tables, sheet), favorite, folded(texts.join(u' ')).toUtf8()});
}

// Quicker than Qt's own search.
static bool contains(const QByteArray &text, const QByteArray &wanted)
{
    // In glibc an empty `wanted` is found at the start of any text, so an empty search leaves
    // nothing out.
    return memmem(text.constData(), text.size(), wanted.constData(), wanted.size());
}

QList<QUuid> SheetIndex::find(const Place &place, const QString &search)
{
    const QByteArray wanted = folded(search).toUtf8();
    QList<QUuid> found;
    for (const ContactSheet *sheet : m_store.tables().contactSheets.rows()) {
        // This comes before entry(), so that no entry is worked out for a sheet that the place
        // doesn't list.
        if (!isListed(place, *sheet, sheet->createdAt))
            continue;
        const Entry &known = entry(*sheet);
        // `hidden` counts only while the sheet itself is live; one in the Trash can still be found
        // there.
        if ((known.hidden && isLive(sheet)) || (place == Place::favorites && !known.favorite) || !contains(known.text, wanted))
            continue;
        found.append(sheet->id);
    }
    return found;
}

// A project has come or gone, or has another name.
static bool isOtherPlace(const RowChange &change)
{
    // For a project that merely changed, only its name matters, since that is what the texts
    // contain.
    return change.as<Project>()
        && (change.kind != RowChange::Changed
            || std::ranges::any_of(change.before, [](const auto &value) { return value.first == columnOf(&Project::name); }));
}

QSet<QUuid> SheetIndex::follow(const Changes &changes)
{
    const Tables &tables = m_store.tables();
    QSet<QUuid> affected;
    constexpr std::size_t many = 1000; // for which it takes longer to find their sheets
    if (changes.rows.size() > many || std::ranges::any_of(changes.rows, isOtherPlace)) {
        m_entries.clear();
        for (const ContactSheet *sheet : tables.contactSheets.rows())
            affected.insert(sheet->id);
        return affected;
    }
    // The index takes the ID of an item as well as that of a comparison, so this serves both.
    const auto addSheetsOf = [&](const QUuid &source) {
        for (const ContactSheet *sheet : tables.contactSheetIndex.of(source))
            affected.insert(sheet->id);
    };
    const auto addSheetsOfJob = [&](const GenerationJob *job) {
        if (job && job->comparisonID)
            addSheetsOf(*job->comparisonID);
    };
    for (const RowChange &change : changes.rows) {
        if (const auto *sheet = change.as<ContactSheet>()) {
            affected.insert(sheet->id);
        } else if (const auto *job = change.as<GenerationJob>()) {
            addSheetsOfJob(job);
        } else if (const auto *generation = change.as<Generation>()) {
            // A generation ties an item to a job, so it can alter a sheet of the job's comparison
            // and also one that holds the item directly.
            addSheetsOfJob(tables.jobs.record(generation->jobID));
            addSheetsOf(generation->assetID);
        } else if (const auto *asset = change.as<Asset>()) {
            addSheetsOf(asset->id);
            // An item that is an output also shows on the sheet of its comparison, which is
            // reached through its generation and job.
            for (const Generation *generation : tables.generationIndex.of(asset->id))
                addSheetsOfJob(tables.jobs.record(generation->jobID));
        }
    }
    // Removing an ID that has no entry does nothing, so sheets that were never searched need no
    // check.
    for (const QUuid &id : std::as_const(affected))
        m_entries.remove(id);
    return affected;
}
