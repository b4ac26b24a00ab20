/*
 * Builds the question that has a picture judged, and turns the reply's text into a Critique. The
 * instructions name the JSON keys that parseCritique() looks up, so a key must change in both
 * places at once. Nothing is sent or stored here: the caller does both.
 */
#include "assistant/image_critique.h"

#include "assistant/json_reply.h"
#include "base/error.h"

#include <QJsonArray>

// The model is asked in exactly these words.
static const auto instructions =
    u"You review AI-generated images for a professional who must deliver them to a client. Be specific and brief. Reply "
    "with one JSON object and nothing else, with these keys: \"verdict\" (one sentence on whether the image is usable), "
    "\"issues\" (an array of up to five short strings, each naming one concrete visible problem such as anatomy errors, "
    "garbled text, wrong object counts, artifacts, or a mismatch with the prompt; empty if there are none), "
    "\"edit_instruction\" (one instruction for an image-editing model that fixes the issues while keeping everything else "
    "unchanged; empty if no fix is needed), \"improved_prompt\" (the prompt rewritten so a fresh generation avoids the "
    "issues, keeping the user's subject and intent)."_s;

FalAssistant::Question critiqueQuestion(const QString &picture, const QString &prompt)
{
    const QString message = prompt.isEmpty() ? u"No prompt is recorded for this image. Review it on its own merits."_s
                                             : u"The prompt was:\n"_s + prompt;
    // ImageReviews knows a late answer by this title, and adds projectID and assetID itself before
    // it asks.
    return {.system = instructions, .message = message, .picture = picture, .title = critiqueTitle, .detail = prompt};
}

Critique parseCritique(const QString &text)
{
    const std::optional<QJsonObject> answer = jsonIn(text);
    if (!answer)
        throw PeloraError(u"The analysis came back in a form Pelora could not read. Try again."_s);

    Critique critique{.verdict = textOf(answer->value(u"verdict")),
        .editInstruction = textOf(answer->value(u"edit_instruction")),
        .improvedPrompt = textOf(answer->value(u"improved_prompt"))};
    // If the key is missing or holds no array, toArray() is empty and the loop does nothing.
    for (const QJsonValue &each : answer->value(u"issues").toArray()) {
        const QString issue = textOf(each);
        // Blank entries and those that are no strings take none of the five places: of seven
        // entries with one blank, the first five others stay.
        if (!issue.isEmpty() && critique.issues.size() < 5)
            critique.issues.append(issue);
    }
    // A verdict or a single issue is enough. The other two texts may be empty, as the instructions
    // allow.
    if (critique.verdict.isEmpty() && critique.issues.isEmpty())
        throw PeloraError(u"The analysis came back empty. Try again."_s);
    return critique;
}
