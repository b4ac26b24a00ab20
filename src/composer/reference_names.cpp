#include "composer/reference_names.h"

#include <QSet>

#include <algorithm>

// Two names are the same if their keys are.
static QString nameKey(const ReferenceBinding &reference)
{
    return ReferenceBinding::handle(reference.label).toLower();
}

// Returns the first of "Reference1", "Reference2" … that isn't taken, and takes it.
static QString freeName(QSet<QString> &taken)
{
    for (int number = 1;; ++number) {
        const QString name = u"Reference%1"_s.arg(number);
        if (!taken.contains(name.toLower())) {
            taken.insert(name.toLower());
            return name;
        }
    }
}

// While the prompt has text, an image that has left keeps its name: the text may still mention it, and the image may come back.
void ReferenceNames::complete(const QList<QUuid> &attached)
{
    if (text.trimmed().isEmpty())
        bindings.removeIf([&](const ReferenceBinding &binding) { return !attached.contains(binding.assetID); });
    QSet<QString> taken;
    QSet<QUuid> named;
    for (const ReferenceBinding &binding : std::as_const(bindings)) {
        taken.insert(nameKey(binding));
        named.insert(binding.assetID);
    }
    for (const QUuid &id : attached) {
        if (!named.contains(id))
            bindings.append({.assetID = id, .label = freeName(taken)});
        named.insert(id);
    }
}

void ReferenceNames::rename(const QUuid &assetID, const QString &label, const std::optional<QString> &role)
{
    const auto reference = std::ranges::find(bindings, assetID, &ReferenceBinding::assetID);
    if (reference == bindings.end())
        return;
    const QString before = ReferenceBinding::handle(reference->label);
    reference->label = label.trimmed();
    reference->role = role;
    const QString after = ReferenceBinding::handle(reference->label);
    ReferenceMentions::resolve({}, bindings);
    if (after != before)
        text = ReferenceMentions::replace(text, before, u'@' + after);
}
