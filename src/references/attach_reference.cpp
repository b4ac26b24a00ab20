/*
 * Turns a saved reference into bindings and image ids of a generation request. The bindings are
 * built and checked in a copy, and the request is written to only by the last steps, so an
 * exception on the way leaves it unchanged.
 */
#include "references/attach_reference.h"

#include "base/text.h"
#include "shell/shell.h"
#include "store/saved_references.h"

// The first of "Name", "Name_2", "Name_3" … that leaves all images a name of their own. Several are called "Name1", "Name2" …
static QString freeName(const QString &name, qsizetype images, const QList<ReferenceBinding> &bindings)
{
    QSet<QString> taken;
    for (const ReferenceBinding &binding : bindings) {
        taken.insert(ReferenceMentions::key(ReferenceBinding::handle(binding.label)));
        taken.insert(ReferenceMentions::key(binding.group.value_or(QString())));
    }
    // With 3 images, "Cat" is free only if "Cat", "Cat1", "Cat2" and "Cat3" are all untaken. With
    // one image the numbered names don't matter.
    const auto isFree = [&](const QString &base) {
        bool free = !taken.contains(ReferenceMentions::key(base));
        for (qsizetype number = 1; images > 1 && number <= images; ++number)
            free &= !taken.contains(ReferenceMentions::key(base + QString::number(number)));
        return free;
    };
    QString base = name;
    // If "Cat1" is taken, two images get the base "Cat_2", and so the labels "Cat_21" and
    // "Cat_22".
    for (int next = 2; !isFree(base); ++next)
        base = u"%1_%2"_s.arg(name).arg(next);
    return base;
}

QString attachReference(const Shell &shell, const SavedReference &reference, GenerationRequest &request)
{
    const Library &library = shell.store.requireLibrary();
    QList<QUuid> images = shell.savedReferences.liveImages(reference);
    images.removeIf(
        [&](const QUuid &id) { return !library.workspace().isFile(library.tables().assets.record(id)->localFilePath); });
    if (images.isEmpty())
        throw PeloraError(
            u"This reference's images are missing or in Trash. Restore one, or edit the reference and choose others."_s);
    if (std::ranges::any_of(images, [&](const QUuid &id) { return request.referenceIDs.contains(id); }))
        throw PeloraError(u"An image from this group is already attached. Remove it before attaching the saved group."_s);
    if (request.referenceIDs.size() + images.size() > SavedReferences::mostImages)
        throw PeloraError(u"Use up to 8 reference images per prompt."_s);

    QList<ReferenceBinding> bindings = request.referenceBindings.value_or(QList<ReferenceBinding>());
    // None of these images is attached, as checked above, so a binding that still names one is
    // left over. It goes before the name is chosen, so that its own name is free again.
    bindings.removeIf([&](const ReferenceBinding &binding) { return images.contains(binding.assetID); });
    const QString name = freeName(ReferenceBinding::handle(reference.name), images.size(), bindings);
    // Counts a suffix such as "_2", but not the image number that a label may get below.
    if (characterCount(name) > 47)
        throw PeloraError(u"Shorten the saved reference name before attaching it."_s);
    const auto unless = [](const QString &text, const QString &none) {
        return text == none ? std::nullopt : std::optional(text);
    };
    // Two images named "Cat" become "Cat1" and "Cat2" in the group "Cat". A single one is just
    // "Cat", without a group.
    for (const QUuid &id : std::as_const(images)) {
        const bool single = images.size() == 1;
        bindings.append({.assetID = id,
            .label = single ? name : name + QString::number(images.indexOf(id) + 1),
            .role = unless(reference.kind, u"Generic"_s),
            .group = single ? std::nullopt : std::optional(name),
            .subject = unless(reference.subject, QString())});
    }
    ReferenceMentions::resolve({}, bindings);
    request.referenceBindings = bindings;
    request.referenceIDs += images;
    return name;
}
