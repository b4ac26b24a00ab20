/*
 * Turns a health report into the sections that the user sees, with one function for each area.
 * Each reads nothing but the report and fills a new section, mostly by starting from the good
 * answer and replacing its status and text when something was found. `attention` marks findings to
 * act on, so missing prompts alone don't set it. Strings and lists left empty stand for parts that
 * aren't shown.
 */
#include "upkeep/health_section.h"

#include <algorithm>

// Shared by the lists and by moreThanListed(), so that the rows and the number left out add up to
// the whole.
static constexpr qsizetype mostListed = 30;

static QString moreThanListed(qsizetype count)
{
    // A count of 42 gives "And 12 more"; 30 or fewer give an empty string, and so no such line.
    return count > mostListed ? u"And %1 more"_s.arg(count - mostListed) : QString();
}

HealthSection originals(const WorkspaceHealthReport &report)
{
    const QList<WorkspaceHealthReport::Item> &missing = report.missingFiles;
    HealthSection section{.title = u"Original files"_s,
        .symbol = u"photo.on.rectangle"_s,
        .status = u"Available"_s,
        .attention = !missing.isEmpty()};
    if (missing.isEmpty()) {
        // An empty library has no missing files either, so it gets a text of its own instead of
        // the claim that all are available.
        section.text = report.itemCount == 0 ? u"There are no media files to check yet."_s
                                             : u"All original files are available, including items in Trash."_s;
        return section;
    }
    // From here on at least one file is missing, and the status set above no longer holds.
    section.status = u"%1 missing"_s.arg(missing.size());
    section.text = u"These items are still in your library, but their original files couldn’t be found. Select an item in the "
                   "library and use Relink Original in its inspector."_s;
    section.listTitle = u"View missing files"_s;
    // first() must not be asked for more than there are, hence the min: 12 missing files give 12
    // rows, 45 give 30.
    for (const WorkspaceHealthReport::Item &item : missing.first(std::min(missing.size(), mostListed)))
        section.list.append({.title = item.name, .status = item.inTrash ? u"In Trash"_s : QString(), .tip = item.path});
    section.more = moreThanListed(missing.size());
    return section;
}

HealthSection details(const WorkspaceHealthReport &report)
{
    const QStringList &withoutPrompts = report.withoutPrompts;
    const qsizetype recoverable = report.recoverablePrompts.size();
    // Only prompts that can be recovered change the status and call for attention. The number of
    // items without a prompt appears just as a figure below.
    HealthSection section{.title = u"Prompts & generation details"_s,
        .symbol = u"text.alignleft"_s,
        .status = recoverable > 0 ? u"Recovery available"_s : u"%1 items checked"_s.arg(report.liveCount),
        .attention = recoverable > 0};
    // Without live items there are neither figures nor a list, but the status above and the note
    // or offer below are still worked out.
    if (report.liveCount == 0) {
        section.text = u"There are no items outside Trash to check yet."_s;
    } else {
        section.rows = {{.title = u"Without a saved prompt"_s, .status = QString::number(withoutPrompts.size()), .figure = true},
            {.title = u"Without recorded generation details"_s,
                .status = QString::number(report.withoutDetails),
                .figure = true}};
        section.text = u"Photos, extracted frames and some imported AI files don’t include this information. Missing details "
                       "alone do not mean an item is damaged. Notes, ratings and favourites are optional."_s;
        section.listTitle = u"View items without prompts"_s;
        section.listSpacing = 5;
        for (const QString &name : withoutPrompts.first(std::min(withoutPrompts.size(), mostListed)))
            section.list.append({.title = name});
        section.more = moreThanListed(withoutPrompts.size());
    }
    // A deferred scan comes first: the user is asked to check again, and no offer is made.
    // Otherwise the second argument carries the verb too, for "1 imported image has a prompt" or
    // "3 imported images have prompts".
    if (report.promptScanDeferred)
        section.note = u"Finish the current import, export or backup, then check again for recoverable prompts."_s;
    else if (recoverable > 0)
        section.offer = u"%1 imported image%2 saved inside the file that can be added to your library."_s.arg(
            QString::number(recoverable), recoverable == 1 ? u" has a prompt"_s : u"s have prompts"_s);
    return section;
}

HealthSection savedInformation(const WorkspaceHealthReport &report)
{
    HealthSection section{
        .title = u"Saved workspace information"_s, .symbol = u"square.and.arrow.down"_s, .status = u"No issues found"_s};
    // Each kind of saved information gets a row, sound or not.
    for (const WorkspaceHealthReport::SavedInfo &info : report.savedInfo) {
        const bool ill = !info.issue.isEmpty();
        // An issue takes the place of this count in the status, as the number may mislead when
        // something is wrong.
        const QString saved = info.count == 0 ? u"None saved"_s : u"%1 saved"_s.arg(info.count);
        section.rows.append(
            {.title = info.title, .status = ill ? u"Needs attention"_s : saved, .attention = ill, .issue = info.issue});
        // One bad row is enough to mark the whole section, and sound rows after it don't take that
        // back.
        if (ill) {
            section.status = u"Needs attention"_s;
            section.attention = true;
        }
    }
    return section;
}

HealthSection results(const WorkspaceHealthReport &report)
{
    // One condition picks status, text and attention together, so the three can't contradict each
    // other.
    const bool waiting = report.recoverableResults > 0;
    return {.title = u"Generated results"_s,
        .symbol = u"sparkles"_s,
        .status = waiting ? u"%1 to save"_s.arg(report.recoverableResults) : u"Nothing waiting"_s,
        .attention = waiting,
        .text = waiting ? u"These results have already been downloaded. Open the failed generation in History and choose Save "
                          "Result or Save Raw Result. Saving them does not buy another generation."_s
                        : u"No downloaded results are waiting to be saved to your library."_s};
}

HealthSection cleanup(const WorkspaceHealthReport &report)
{
    // The issue goes into the note in every case, so it is still told when the status below speaks
    // of leftover files.
    HealthSection section{.title = u"File cleanup"_s,
        .symbol = u"trash"_s,
        .status = u"Nothing waiting"_s,
        .text = u"No removable files are left behind by Empty Trash."_s,
        .note = report.cleanupIssue};
    // Files left over take precedence over an issue: with 3 files and an issue the status is "3
    // left to remove". The issue decides the status only when the count is 0.
    if (report.cleanupCount > 0) {
        section.status = u"%1 left to remove"_s.arg(report.cleanupCount);
        section.text = u"Some items were removed from Trash, but their files are still taking up space."_s;
    } else if (!report.cleanupIssue.isEmpty()) {
        section.status = u"Needs attention"_s;
        section.text = u"File cleanup needs a closer look."_s;
    }
    // Either finding is enough, whichever of them gave the status.
    section.attention = report.cleanupCount > 0 || !report.cleanupIssue.isEmpty();
    return section;
}
