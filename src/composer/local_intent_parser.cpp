/*
 * Turns typed text into an intent by comparing it with fixed phrases and patterns. The readers are
 * tried in a set order and the first result ends the search, so each one sees only what those
 * before it have passed on. A refusal is a result as well, which keeps text that looks like a
 * command from becoming a prompt. What no reader claims goes to `readPrompt`, which makes a
 * request for images of any text. The `parse` that takes a mode decides whether commands or
 * prompts are allowed at all.
 */
#include "composer/local_intent_parser.h"

#include "base/text.h"

#include <QRegularExpression>

using namespace Intent;

namespace {

using Found = std::optional<PeloraIntent>;

// What the user has typed, without the blanks around it: as it stands, for names, and in lower case, for phrases.
struct Typed {
    QString text;
    QString lower;

    bool is(std::initializer_list<const char *> phrases) const
    {
        return std::ranges::any_of(phrases, [this](const char *each) { return lower == QLatin1String(each); });
    }
    bool startsWith(std::initializer_list<const char *> phrases) const
    {
        return std::ranges::any_of(phrases, [this](const char *each) { return lower.startsWith(QLatin1String(each)); });
    }
    bool contains(std::initializer_list<const char *> phrases) const
    {
        return std::ranges::any_of(phrases, [this](const char *each) { return lower.contains(QLatin1String(each)); });
    }
};

// Patterns ignore case, so they can run on the text as typed and capture names with their
// capitals.
QRegularExpression pattern(const char *text)
{
    return QRegularExpression(
        QString::fromLatin1(text), QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
}

// The name or number in a command, without the blanks and then the quotes around it.
std::optional<QString> captured(const QRegularExpression &pattern, const QString &text)
{
    static const QRegularExpression quotes(u"^[\"“”]+|[\"“”]+$"_s);
    const QRegularExpressionMatch match = pattern.match(text);
    // `create project named "Summer Trip"` gives Summer Trip: the expression removes a run of
    // quotes at either end and leaves those within the name.
    return match.hasMatch() ? std::optional(match.captured(1).trimmed().remove(quotes)) : std::nullopt;
}

// The whole text has to equal one of the phrases, so a further word makes it fall through to the
// next readers.
Found readStatus(const Typed &typed)
{
    for (const char *raw : rawValues<AssetStatus>) {
        const QString name = QString::fromLatin1(raw);
        const AssetStatus status = *fromRawText<AssetStatus>(name);
        // The status name goes into the phrase as it stands, while the text is in lower case. A
        // status whose raw value had a capital would never match.
        const auto is = [&](const char *phrase) { return typed.lower == QString::fromLatin1(phrase).arg(name); };
        if (is("mark selected as %1") || is("mark these as %1") || is("%1 selected"))
            return SetAssetStatus{status};
        if (is("show %1 images") || is("show %1 media"))
            return FilterAssets{.status = status};
    }
    // The verb differs from the name of the status, so the loop above can't find these.
    if (typed.is({"reject selected", "reject these"}))
        return SetAssetStatus{AssetStatus::rejected};
    return std::nullopt;
}

Found readEdit(const Typed &typed)
{
    static const QRegularExpression create = pattern("^(?:create|add|make) (?:a )?(?:new )?project (?:called|named) (.+)$");
    static const QRegularExpression move =
        pattern("^move (?:the )?(?:selected (?:images|assets|media)|these(?: images| assets| media)?) to (.+)$");
    if (const auto name = captured(create, typed.text))
        return CreateProject{*name};
    if (const auto project = captured(move, typed.text))
        return MoveAssets{*project};
    // Only the beginning counts here, so “favorite these images” fits too.
    if (typed.startsWith(
            {"favorite selected", "favorite these", "favorite the selected", "favourite these", "favorite selection"}))
        return FavoriteAssets{true};
    if (typed.startsWith({"unfavorite "})
        || typed.is({"remove favorites", "remove favorites from selected", "remove favorites from selected images"}))
        return FavoriteAssets{false};
    return std::nullopt;
}

Found readView(const Typed &typed)
{
    if (typed.is({"compare", "compare these"}) || typed.startsWith({"compare the selected", "compare selected"}))
        return CompareAssets();
    if (typed.contains({"lineage"}) && typed.startsWith({"show ", "view "}))
        return ShowLineage();
    // Has to come before `readFilter`, which would read “show all images” as a filter for images.
    if (typed.is({"show gallery", "show all media", "show all images", "back to gallery"}))
        return ShowGallery();
    return std::nullopt;
}

Found readFilter(const Typed &typed)
{
    if (typed.startsWith({"find ", "show "}) && typed.contains({"last week"})) {
        if (typed.contains({"generated"}))
            return FilterAssets{.generatedLastWeek = true};
        // Returned as a result on purpose: if this were passed on, `readSearch` would take “find
        // cats from last week” for a search by keyword.
        return Unknown{u"Try “find images I generated last week” or search by a keyword."_s};
    }
    if (!typed.startsWith({"show ", "filter "}))
        return std::nullopt;
    // The first word that fits decides and the rest is ignored: “show favorite videos” filters by
    // favorites, not by media. A text without any of these words, such as “show temple”, goes on
    // and ends in `readRefusal`.
    if (typed.contains({"flux"}))
        return FilterAssets{.model = u"flux"_s};
    if (typed.contains({"gpt", "openai"}))
        return FilterAssets{.model = u"gpt-image"_s};
    if (typed.contains({"favorite", "favourite"}))
        return FilterAssets{.favorites = true};
    if (typed.contains({"video"}))
        return FilterAssets{.media = MediaType::video};
    if (typed.contains({"image"}))
        return FilterAssets{.media = MediaType::image};
    return std::nullopt;
}

Found readSearch(const Typed &typed)
{
    // “search for” stands before “search”, or else “for” would become part of the query.
    static const QRegularExpression search = pattern("^(?:find|search for|search) (?:my |all )?(.+)$");
    static const QRegularExpression noun = pattern("\\s+(images|photos|media)$");
    // “find my temple images” searches for “temple”. The noun goes only if there is a blank before
    // it, so “find images” still has a query, “images”.
    if (auto query = captured(search, typed.text))
        return SearchAssets{query->remove(noun)};
    return std::nullopt;
}

// Texts that look like commands, but are none that can be carried out.
Found readRefusal(const Typed &typed)
{
    // Names things of the library only, so that “remove the background” isn't refused and reaches
    // `readPrompt` as an instruction for an image.
    static const QRegularExpression removal =
        pattern("^remove (?:all (?:my |the )?(?:images|photos|assets|media|files|projects)"
                "|(?:the )?selected (?:images|photos|assets|media|files)|these (?:images|photos|assets|media|files)"
                "|(?:the )?(?:images|photos|assets|media|files) from (?:my |the )?(?:library|workspace|project|contact sheet)"
                "|(?:the )?(?:project|contact sheet|folder)\\b)(?:\\s.*)?$");
    if (typed.startsWith({"generate ", "create ", "draw ", "make ", "turn ", "animate "})
        && (typed.contains({" video", " audio", " music"}) || typed.startsWith({"animate "}))) {
        return Unsupported{u"Video and audio generation aren’t available yet. You can import and play existing media."_s};
    }
    if (removal.match(typed.text).hasMatch()) {
        return Unknown{u"Removing library items isn’t supported through the composer. Use the library’s Move to Trash action."_s};
    }
    // Commands that the earlier readers understand never get here. What does is incomplete or
    // unknown, such as “create a new project” without a name, and would otherwise be taken for a
    // prompt.
    if (typed.startsWith({"mark ", "reject ", "delete ", "move ", "rename ", "export ", "open ", "run ", "execute ", "show ",
            "filter ", "compare ", "favorite ", "create a new project", "/"})) {
        return Unknown{u"That command isn’t supported. Try “find temple images”, “compare selected images”, or "
                       "“create a project called Campaign”."_s};
    }
    return std::nullopt;
}

PeloraIntent readPrompt(const Typed &typed)
{
    // The number must end at a word boundary and can't begin with 0. So “generate 4k wallpaper”
    // and “generate 0 cats” have no count, and lose only their verb.
    static const QRegularExpression counted =
        pattern("^(?:generate|create|draw|make)\\s+([1-9][0-9]*|one|two|three|four|five|six|seven|eight)\\b");
    static const QRegularExpression verbAndCount =
        pattern("^(generate|create|draw|make)\\s+([0-9]+|one|two|three|four|five|six|seven|eight)\\s+");
    static const QRegularExpression verb = pattern("^(generate|create|draw)\\s+"); // "make a logo" stays whole
    static const QStringList words{u"one"_s, u"two"_s, u"three"_s, u"four"_s, u"five"_s, u"six"_s, u"seven"_s, u"eight"_s};

    GenerateMedia intent{
        .prompt = typed.text, .usesSelection = typed.contains({"selected image", "current image", "this image"})};
    // Variation goes first, so “a variation of this image” is one, though it uses the selection as
    // well. With neither, the relationship is left unset.
    if (typed.contains({"variation"}))
        intent.relationship = RelationshipType::variationOf;
    else if (intent.usesSelection)
        intent.relationship = RelationshipType::editedFrom;

    const auto count = captured(counted, typed.text);
    // “create 4 logos” becomes the prompt “logos” with a count of 4.
    intent.prompt.remove(count ? verbAndCount : verb);
    if (count) {
        intent.count = wholeNumber(*count);
        // A number in words is found by its place in the list: “three” is at index 2, which gives
        // 3.
        if (const qsizetype word = words.indexOf(count->toLower()); word >= 0)
            intent.count = word + 1;
    }
    return intent;
}

} // namespace

PeloraIntent LocalIntentParser::parse(const QString &text)
{
    const QString trimmed = text.trimmed();
    const Typed typed{trimmed, trimmed.toLower()};
    // Has to be caught before the readers, since `readPrompt` would make a request with an empty
    // prompt of it.
    if (trimmed.isEmpty())
        return Unknown{u"Describe an image or enter a library command."_s};
    for (const auto read : {readStatus, readEdit, readView, readFilter, readSearch, readRefusal}) {
        if (const Found intent = read(typed))
            return *intent;
    }
    return readPrompt(typed);
}

PeloraIntent LocalIntentParser::parse(const QString &text, ComposerMode mode)
{
    // The text isn't read at all in this mode: “show gallery” is a prompt, and “create 4 logos”
    // keeps its verb and number and sets no count.
    if (mode == ComposerMode::generation)
        return GenerateMedia{.prompt = text.trimmed()};
    const PeloraIntent intent = parse(text);
    // Here a request for images only means that no command fitted, so it is turned into a hint.
    if (std::holds_alternative<GenerateMedia>(intent))
        return Unknown{u"Enter an app command, or switch to Generate to create an image."_s};
    return intent;
}
