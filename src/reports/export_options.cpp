/*
 * Checks the options of an export against its items and works out the names of the pack and of the
 * files. validate() throws at the first rule that is broken. pack() is the one place that cleans
 * the pack's name, and an empty result means that there is no pack.
 */
#include "reports/export_options.h"

#include "base/error.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>

void ExportOptions::validate(const QList<ExportItem> &items) const
{
    if (items.isEmpty())
        throw PeloraError(u"Select media to export."_s);
    if (longestEdge && (*longestEdge < 64 || *longestEdge > 16'384))
        throw PeloraError(u"Choose a longest edge between 64 and 16,384 pixels."_s);
    if (longestEdge && format == ExportFormat::original)
        throw PeloraError(u"Choose PNG or JPEG to resize images."_s);
    if (format != ExportFormat::original && !std::ranges::all_of(items, &ExportItem::isImage))
        throw PeloraError(u"Use Original for video or audio exports."_s);
    constexpr qsizetype longest = 240; // bytes; file systems allow 255, and the name says for a while that the pack is unfinished
    // An empty name passes, as it asks for no pack.
    if (const QString name = pack(); name == u"."_s || name == u".."_s || name.toUtf8().size() > longest)
        throw PeloraError(u"No folder can have the name of this pack. Choose another one."_s);
}

QString ExportOptions::pack() const
{
    static const QRegularExpression separators(uR"([/:\\])"_s);
    return packName.value_or(QString()).trimmed().replace(separators, u"-"_s);
}

QStringList ExportOptions::fileNames(const QList<ExportItem> &items) const
{
    const bool isPack = !pack().isEmpty();
    // At least two digits, and more for long lists, so that names sort in the order of the items:
    // "01-" for 5 items, "001-" for 100.
    const int width = std::max(2, int(QString::number(items.size()).size()));
    QStringList names;
    QSet<QString> used;           // in small letters, as the next
    QHash<QString, int> counters; // how far a name that several items have is counted
    for (const ExportItem &item : items) {
        const QString own = item.filename.section(u'/', -1);
        const qsizetype dot = own.lastIndexOf(u'.');
        // A dot at the very start does not begin an ending, so ".notes" is all stem; "a.tar.gz"
        // has the stem "a.tar".
        const QString stem = dot > 0 ? own.left(dot) : own;
        QString ending = own.mid(stem.size());
        if (format != ExportFormat::original)
            ending = format == ExportFormat::png ? u".png"_s : u".jpg"_s;
        const QString start = (isPack ? u"%1-"_s.arg(names.size() + 1, width, 10, QChar(u'0')) : QString()) + stem;
        QString name = start + ending;
        // Three items called "a.png" become "a.png", "a-2.png" and "a-3.png". The counter is kept
        // by name, so the third goes on from 2 instead of trying it again. A number that is
        // already taken by another item's own name is skipped.
        for (int &number = counters[name.toLower()]; used.contains(name.toLower());)
            name = start + u'-' + QString::number(number = std::max(number + 1, 2)) + ending;
        used.insert(name.toLower());
        names.append(name);
    }
    return names;
}
