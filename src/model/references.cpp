/*
 * Finds "@name" mentions in prompts and turns them into text that a model can follow. Names are
 * compared by their keys, both when they are checked and when they are replaced. To resolve a
 * prompt, the names are checked first, then a replacement is built for each group and image, and
 * at last all mentions are replaced in one pass. The numbers in the text follow the order of the
 * references, so that order must be the one in which the images are sent.
 */
#include "model/references.h"

#include "base/error.h"
#include "base/text.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>

// A name is a letter or "_", then letters, numbers and "_". Marks belong to the letter before them: an accent, and most vowels
// of Hindi, Thai or Arabic.

QString ReferenceBinding::handle(const QString &label)
{
    // A removed character takes its marks along, or they would attach to the letter before it. "My
    // cat (2)" becomes "Mycat2".
    static const QRegularExpression others(uR"([^\p{L}\p{N}\p{M}_]\p{M}*)"_s);
    return QString(label).remove(others);
}

// The "@" must not follow a letter, a number, "_" or another "@", so "me@home" holds no mention.
// The second look-behind covers a letter that ends in a mark. The whole match includes the "@",
// the first capture doesn't.
const QRegularExpression &ReferenceMentions::pattern()
{
    static const QRegularExpression expression(uR"((?<![\p{L}\p{N}_@])(?<![\p{L}\p{N}]\p{M})@([\p{L}_][\p{L}\p{N}\p{M}_]*))"_s);
    return expression;
}

static bool isName(const QString &text)
{
    // "\z" is the very end of the text; "$" would also accept a line break after the name.
    static const QRegularExpression name(uR"(\A[\p{L}_][\p{L}\p{N}\p{M}_]*\z)"_s);
    return name.match(text).hasMatch() && characterCount(text) <= 48;
}

QString ReferenceMentions::key(const QString &name)
{
    // An accented letter can be one code point or a letter with a separate mark. Composing them
    // first makes both spellings the same name.
    return name.normalized(QString::NormalizationForm_C).toLower();
}

using ReferenceMentions::key;

// All matches are collected in a list so that replaced() can walk them backwards.
static QList<QRegularExpressionMatch> mentions(const QString &text)
{
    QList<QRegularExpressionMatch> list;
    auto matches = ReferenceMentions::pattern().globalMatch(text);
    while (matches.hasNext())
        list.append(matches.next());
    return list;
}

QString ReferenceMentions::guidance(const QString &role)
{
    static const QHash<QString, QString> texts{
        {"Character", "the same person: keep the face, build and identity"},
        {"Product", "the same object: keep its shape, colours, label and lettering exactly"},
        {"Brand", "the same logo or mark: reproduce its design and lettering exactly"},
        {"Location", "the setting only: take the place, architecture and surfaces, not the people or objects in it"},
        {"Style", "the look only: take the lighting, colour and rendering, not its subject or composition"},
    };
    // Roles are matched exactly, including letter case, and one without an entry gives an empty
    // text.
    return texts.value(role);
}

// What takes the place of a mention isn't searched for others. The replacements are found by the keys of the names.
static QString replaced(const QString &text, const QHash<QString, QString> &replacements)
{
    QString result = text;
    const QList<QRegularExpressionMatch> found = mentions(text);
    // Going from the last mention to the first keeps the positions of the earlier ones valid while
    // the text changes length. Names without a replacement stay as they are.
    for (auto match = found.rbegin(); match != found.rend(); ++match) {
        if (const auto replacement = replacements.find(key(match->captured(1))); replacement != replacements.end())
            result.replace(match->capturedStart(), match->capturedLength(), *replacement);
    }
    return result;
}

// The "@" is replaced too, so a replacement that is to be a mention has to bring its own.
QString ReferenceMentions::replace(const QString &text, const QString &handle, const QString &replacement)
{
    return replaced(text, {{key(handle), replacement}});
}

QStringList ReferenceMentions::dropped(const QString &from, const QString &in)
{
    QSet<QString> seen;
    for (const auto &match : mentions(in))
        seen.insert(key(match.captured(1)));
    QStringList names;
    for (const auto &match : mentions(from)) {
        const QString name = match.captured(1);
        if (!seen.contains(key(name)))
            names.append(name);
        // A name counts as seen once it is listed, so a repeated one is reported once, in its
        // first spelling.
        seen.insert(key(name));
    }
    return names;
}

// The distinct groups, in the order of their first images. Throws PeloraError for names that can't be told apart.
static QStringList checkNames(const QString &prompt, const QList<ReferenceBinding> &references)
{
    QSet<QString> known;
    // The set grows only when the key is new, which is how a duplicate shows. Images and groups
    // share the set, so a group can't have the name of an image either.
    const auto accept = [&](const QString &name) {
        const qsizetype before = known.size();
        known.insert(key(name));
        return isName(name) && known.size() > before;
    };
    for (const ReferenceBinding &reference : references) {
        // Labels are reduced to their handles first, so "Red car" and "Redcar" collide.
        if (!accept(ReferenceBinding::handle(reference.label)))
            throw PeloraError(u"Give each reference a unique name starting with a letter (up to 48 letters or numbers)."_s);
    }
    QStringList groups;
    for (const ReferenceBinding &reference : references) {
        if (!reference.group || groups.contains(*reference.group))
            continue;
        groups.append(*reference.group);
        // A group's name is checked as it stands, so a space in it is an error. "Set" and "set"
        // are two groups here, and the second one fails because their keys are equal.
        if (!accept(*reference.group))
            throw PeloraError(u"Reference group names must be unique and different from individual image names."_s);
    }
    for (const auto &match : mentions(prompt)) {
        if (!known.contains(key(match.captured(1))))
            throw PeloraError(
                u"%1 is not attached. Add that reference or remove its mention before generating."_s.arg(match.captured()));
    }
    return groups;
}

QString ReferenceMentions::resolve(const QString &prompt, const QList<ReferenceBinding> &references)
{
    // This comes before the return for an empty list, so a prompt that mentions something with
    // nothing attached still throws.
    const QStringList groups = checkNames(prompt, references);
    if (references.isEmpty())
        return prompt;

    QHash<QString, QString> meant;
    for (const QString &group : groups) {
        std::optional<QString> subject;
        QStringList members;
        for (qsizetype i = 0; i < references.size(); ++i) {
            if (references[i].group != group)
                continue;
            // The first member's subject speaks for the whole group, even if later members have
            // other ones.
            if (members.isEmpty())
                subject = references[i].subject;
            members.append(u"reference image %1 (%2)"_s.arg(QString::number(i + 1), references[i].label));
        }
        // For example: "reference group heroes, two knights, [reference image 1 (Ann), reference
        // image 3 (Bob)]".
        meant.insert(key(group),
            u"reference group "_s + group + (subject ? u", "_s + *subject + u',' : QString()) + u" ["_s + members.join(u", "_s)
                + u']');
    }

    QStringList list;
    for (const ReferenceBinding &reference : references) {
        // Taken before the line is appended, so the first image gets 1, the same number that the
        // group texts use.
        const QString number = QString::number(list.size() + 1);
        const QString &label = reference.label;
        meant.insert(key(ReferenceBinding::handle(label)),
            u"reference image "_s + number + u" ("_s + label + (reference.subject ? u": "_s + *reference.subject : QString())
                + u')');

        QString line = u"Image "_s + number + u": "_s + label;
        if (reference.subject)
            line += u", "_s + *reference.subject;
        if (reference.role) {
            line += u"; intended use: "_s + *reference.role;
            if (const QString hint = guidance(*reference.role); !hint.isEmpty())
                line += u" ("_s + hint + u')';
        }
        list.append(line);
    }
    // The list is added after the replacing, so an "@" in a label or subject is left alone there.
    return replaced(prompt, meant) + u"\n\nAttached reference images, in upload order:\n"_s + list.join(u'\n');
}
