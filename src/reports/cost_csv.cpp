/*
 * Writes charges as CSV, one record each, and reads from the library's database how generations
 * were priced, for charges that don't know it themselves.
 */
#include "reports/cost_csv.h"

#include "library/library_database.h"
#include "workspace/schema_migration.h"

#include <algorithm>

QHash<QUuid, QString> costBases(const Folder &workspace)
{
    const Database database = connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToRead);
    // `json_extract` raises an error on malformed JSON, so such rows are filtered out. A record
    // without a basis gives NULL, which `isText` skips below.
    Statement all = database.prepare("SELECT id, json_extract(parametersJSON, '$.cost.basis') FROM Generation "
                                     "WHERE json_valid(parametersJSON)");
    QHash<QUuid, QString> bases;
    while (all.step()) {
        if (all.isText(1))
            bases.insert(QUuid::fromRfc4122(all.view(0)), all.text(1));
    }
    return bases;
}

// A spreadsheet would take a text that begins like a formula for one.
static QString cell(QString text)
{
    // The apostrophe comes before the quoting, so that it ends up inside: =a,b becomes "'=a,b".
    if (!text.isEmpty() && u"=+-@\t\r"_s.contains(text.at(0)))
        text.prepend(u'\'');
    const bool quoted = std::ranges::any_of(text, [](QChar character) { return u",\"\r\n"_s.contains(character); });
    return quoted ? u'"' + text.replace(u'"', u"\"\""_s) + u'"' : text;
}

QByteArray costCSV(const ChargeBook &book, const Charges &charges, const QHash<QUuid, QString> &bases)
{
    QByteArray text = "Date,Project,File,Type,Provider,Model,Estimated cost (USD),Basis,Prompt\r\n";
    for (const Charge *charge : charges) {
        // The order must match the header above. An unknown amount gives an empty cell rather than
        // 0, and times are in UTC.
        const QStringList cells{charge->date.toDateTime().toUTC().toString(Qt::ISODate), book.projectName(charge->projectID),
            charge->mediaType ? charge->filename : charge->title,
            charge->mediaType ? rawText(*charge->mediaType) : u"assistant"_s, charge->provider, charge->model,
            charge->usd ? QString::number(*charge->usd, 'f', 4) : QString(),
            charge->basis.isEmpty() ? bases.value(charge->id) : charge->basis, charge->prompt};
        QStringList safe;
        for (const QString &each : cells)
            safe.append(cell(each));
        text += safe.join(u',').toUtf8() + "\r\n";
    }
    return text;
}
