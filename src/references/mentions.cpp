/*
 * Builds the rows of the @ menu, and the text that a chosen row puts into the prompt. Groups come
 * first, then the attached images, then saved references under a heading for their place.
 */
#include "references/mentions.h"

#include "ui/isolated.h"

#include <QSet>

QList<Mention> Mentions::offered() const
{
    QList<Mention> rows;
    const QList<ReferenceBinding> attached = references();
    QStringList groups;
    for (const ReferenceBinding &reference : attached) {
        if (reference.group && !groups.contains(*reference.group))
            groups.append(*reference.group);
    }
    groups.sort();
    for (const QString &group : std::as_const(groups))
        rows.append({.title = u"@%1 — All group images"_s.arg(isolated(group)), .name = group});
    // Images of a group are numbered along with the others: "1 · @Cat1 — Character", for example,
    // then "2 · @Cat2".
    int number = 0;
    for (const ReferenceBinding &reference : attached) {
        const QString name = ReferenceBinding::handle(reference.label);
        const QString role = reference.role ? u" — "_s + *reference.role : QString();
        rows.append({.title = u"%1 · @%2%3"_s.arg(QString::number(++number), isolated(name), role), .name = name});
    }

    QList<SavedReferenceSuggestion> suggestions = saved();
    rows.reserve(rows.size() + suggestions.size() + 2);
    // Global references lead because the empty project is entered first. Projects follow in the
    // order in which the suggestions first name them.
    QList<std::optional<QString>> projects{std::nullopt};
    for (const SavedReferenceSuggestion &suggestion : std::as_const(suggestions)) {
        if (!projects.contains(suggestion.project))
            projects.append(suggestion.project);
    }
    for (const std::optional<QString> &project : std::as_const(projects)) {
        rows.append({.title = project.value_or(u"Global references"_s), .heading = true});
        for (SavedReferenceSuggestion &suggestion : suggestions) {
            // The projects are distinct, so a suggestion matches just one of them and its
            // thumbnail is moved out only once.
            if (suggestion.project == project)
                rows.append({.title = suggestion.title(), .savedID = suggestion.id, .picture = std::move(suggestion.thumbnail)});
        }
        // A heading that is still last has got no rows, as when there are no global references.
        if (rows.last().heading)
            rows.removeLast();
    }
    if (rows.isEmpty())
        rows.append({.title = u"No references yet. Attach an image with the Reference button, or save one to reuse it here."_s});
    return rows;
}

QString Mentions::textFor(const Mention &mention) const
{
    // Choosing a saved reference attaches it here, as its name isn't known before. If that fails,
    // the text is empty.
    const auto name = mention.savedID ? attachSaved(*mention.savedID) : std::optional(mention.name);
    return name ? u'@' + *name + u' ' : QString();
}
