/*
 * Puts the texts of a sound into a message for a language model, reads its reply back into texts,
 * and measures texts by letters and lines. audioQuestion and parseAudio go through the same
 * textList of the model, so the fields named in the message are those looked for in the reply. The
 * length check and the line count stand apart from these two.
 */
#include "assistant/audio_rewrite.h"

#include "assistant/json_reply.h"
#include "assistant/rewrite.h"
#include "base/error.h"
#include "base/text.h"

#include <QRegularExpression>
#include <QTextBoundaryFinder>

#include <algorithm>

QString audioQuestion(const AudioPromptImprovement &texts, const FalModel &model)
{
    QStringList parts{u"text:\n"_s + texts.text};
    for (const FalModel::TextInput &input : model.textList())
        parts.append(input.field + u":\n"_s + texts.extras.value(input.field).trimmed());
    return parts.join(u"\n\n"_s);
}

static QString spoken(const QString &answer)
{
    const QString text = Rewrite::withoutQuotes(answer.trimmed());
    // all_of is true for an empty text as well, so nothing at all and bare quotation marks both
    // end as an empty string, which parseAudio refuses.
    const bool onlyQuotes = std::ranges::all_of(text, [](QChar c) { return QStringView(u"\"“”").contains(c); });
    return onlyQuotes ? QString() : text;
}

AudioPromptImprovement parseAudio(const QString &reply, const FalModel &model)
{
    const std::optional<QJsonObject> json = jsonIn(reply);
    if (!json) {
        const QString text = spoken(reply);
        // Plain text passes as the prompt if the model takes no other texts and the reply has no
        // brace, which would hint at JSON that jsonIn could not use.
        if (text.isEmpty() || !model.textList().isEmpty() || reply.contains(u'{'))
            throw PeloraError(u"The rewrite came back in a form Pelora could not read. Try again."_s);
        return {text, {}};
    }
    AudioPromptImprovement texts{spoken(json->value(u"text").toString()), {}};
    if (texts.text.isEmpty())
        throw PeloraError(u"The rewrite came back empty. Try again."_s);
    for (const FalModel::TextInput &input : model.textList()) {
        if (const QJsonValue extra = json->value(input.field); extra.isString())
            texts.extras.insert(input.field, extra.toString().trimmed());
    }
    return texts;
}

// How many of the characters that a person sees begin with one for which the function is true.
static qsizetype countCharacters(const QString &text, bool (*counts)(char32_t))
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    qsizetype count = 0;
    for (qsizetype start = 0, end = finder.toNextBoundary(); end != -1; start = end, end = finder.toNextBoundary())
        count += counts(QStringView(text).sliced(start, end - start).toUcs4().first()) ? 1 : 0;
    return count;
}

bool keepsWords(const QString &before, const QString &after)
{
    const auto letters = [](QString text) {
        static const QRegularExpression cue(uR"(\[[^\]]*\])"_s); // "[laughs]"
        return double(countCharacters(text.remove(cue), &QChar::isLetter));
    };
    const double most = 1.15 * letters(before) + 12 * double(countCharacters(before, &QChar::isNumber)) + 10;
    return 0.85 * letters(before) <= letters(after) && letters(after) <= most;
}

qsizetype sungLines(const QString &lyrics)
{
    static const QRegularExpression lineBreak(uR"([\n\r\x0B\f\x{85}\x{2028}\x{2029}])"_s);
    const QStringList lines = lyrics.split(lineBreak);
    return std::ranges::count_if(lines, [](const QString &each) {
        const QString line = each.trimmed();
        return !line.isEmpty() && !(line.startsWith(u'[') && line.endsWith(u']'));
    });
}
