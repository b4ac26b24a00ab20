/*
 * Puts together what the language model is told when it rewrites a text. PromptSource::rules()
 * serves a direction for something that exists and can slip in its description, while
 * rulesForNew() serves a new image or video. referenceRules() makes a block about the @names, with
 * one line from referenceLine() for each. That block starts with a blank line, so it can follow
 * other text, and is empty when there are no names.
 */
#include "assistant/rewrite_texts.h"

#include "base/text.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>

// The wording was tried on the language model: a change of a word may change what it does.

QString PromptSource::rules() const
{
    // The kind is the index into this table, so the pairs must stand in the order of the enum:
    // animate, extend, edit. Each text is split where the description may go. The second half
    // begins with a space, so the halves join properly with or without a description between them.
    static const std::pair<QString, QString> texts[]{
        {u"You rewrite a short direction for an AI model that turns an existing still image into a video. The model is given the "
         "image as its first frame; you cannot see it."_s,
            u" Write only what happens from that frame on: what moves and how, what the camera does, the pacing. Keep every "
            "action and every limit the user gave, such as a camera that holds still, exactly. Do not describe what anyone or "
            "anything looks like, and do not change, rename or add to the subject, its clothing, the setting or the objects in "
            "it: the image already fixes all of that. Refer to the subject as the user does or by what the description says it "
            "is. Add no new people, props, effects or events. Stay under 60 words. Reply with the rewritten direction only: no "
            "preamble, no quotation marks, no markdown."_s},
        {u"You rewrite a short direction for an AI model that continues an existing video clip from its last frame; you cannot "
         "see it."_s,
            u" Write only what happens next: what moves and how, what the camera does, the pacing. Keep every action and limit "
            "the user gave exactly. Do not describe appearances, and do not change or add to the subject, the setting or the "
            "objects: the clip already fixes them. Stay under 60 words. Reply with the rewritten direction only: no preamble, no "
            "quotation marks, no markdown."_s},
        {u"You rewrite an instruction for an AI model that edits an existing image; you cannot see it."_s,
            u" Keep it an instruction to change that image, naming exactly the change the user asked for and nothing more. Make "
            "it precise about what changes and say plainly that everything else stays as it is. Do not describe the whole scene, "
            "and do not add changes the user did not ask for. Stay under 50 words. Reply with the rewritten instruction only: no "
            "preamble, no quotation marks, no markdown."_s},
    };
    const auto &[opening, instructions] = texts[kind];
    // A description of nothing but blanks counts as unknown, or else the quotation marks would
    // enclose nothing.
    const QString known = description.value_or(QString()).trimmed();
    if (known.isEmpty())
        return opening + instructions;
    // A long description is cut to its first 600 characters. The instructions still come after it
    // in full, so the cut never touches them.
    return opening + u" For your understanding only, it was made from this description: “"_s + firstCharacters(known, 600)
        + u"”."_s + instructions;
}

// Image and video differ only in the name of the medium and in the details to add. The limit of 90
// words and the other rules hold for both.
QString rulesForNew(bool video)
{
    const QString made = video ? u"video"_s : u"image"_s;
    const QString detail = video ? u"the action, camera movement, pacing, lighting and mood"_s
                                 : u"composition, lighting, lens or medium, colour and mood"_s;
    return u"You rewrite prompts for AI "_s + made
        + u" generation. Keep the user's subject, intent and any @names exactly. Add concrete detail a model can use: "_s + detail
        + u". Stay under 90 words. Reply with the rewritten prompt only: no preamble, no quotation marks, no markdown."_s;
}

QString referenceLine(const QString &name, const QList<ReferenceBinding> &references)
{
    using ReferenceMentions::key;
    // Keeps the references that the name stands for, either by their own handle or by their group,
    // both compared through key(). If three pictures share the group Tin, @Tin means all three of
    // them.
    QList<ReferenceBinding> meant = references;
    meant.removeIf([&](const ReferenceBinding &reference) {
        return key(ReferenceBinding::handle(reference.label)) != key(name)
            && key(reference.group.value_or(QString())) != key(name);
    });
    QString line = u'@' + name;
    // The first reference that has a role decides, even if others stand before it. The subject is
    // looked up separately below, so it may come from another reference.
    const auto role = std::ranges::find_if(meant, [](const ReferenceBinding &reference) { return reference.role.has_value(); });
    if (role != meant.end()) {
        line += u": "_s + *role->role;
        if (const QString guidance = ReferenceMentions::guidance(*role->role); !guidance.isEmpty())
            line += u" ("_s + guidance + u')';
    }
    const auto shown =
        std::ranges::find_if(meant, [](const ReferenceBinding &reference) { return reference.subject.has_value(); });
    if (shown != meant.end())
        line += u"; it shows "_s + *shown->subject;
    // With three pictures, a role R without guidance and the subject "a tin", the line is "@Tin:
    // R; it shows a tin, 3 pictures". A name that no reference matches gives just "@Tin".
    if (meant.size() > 1)
        line += u", %1 pictures"_s.arg(meant.size());
    return line;
}

QString referenceRules(const QString &text, const QList<ReferenceBinding> &references)
{
    QStringList lines;
    // Compared with an empty text, every name counts as dropped, so this gives all names in the
    // text.
    for (const QString &name : ReferenceMentions::dropped(text, {}))
        lines.append(referenceLine(name, references));
    if (lines.isEmpty())
        return {};
    // The demand to keep every @name has its counterpart in Rewrite::requireNames(), which throws
    // when the rewrite has lost one.
    return u"\n\nA word starting with @ names a reference picture attached to the request; the model is shown the picture. Keep "
           "every @name exactly as written, each one once. Keep the user's own words that say what a reference is, beside its "
           "@name (for example \"the @Tin coffee tin\", \"the quay from @Quay\"): never replace them with the @name alone. Where "
           "the user gave no such words, add a short plain noun for it, taken from what the list below says it shows. Do not "
           "describe how a referenced thing looks; its picture does that. Describe everything else as usual.\n"
           "References in this prompt:\n"_s
        + lines.join(u'\n');
}
