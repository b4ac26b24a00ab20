/*
 * Turns the optional fields of a decoded command into one typed intent, or into a line of text for
 * the user. intent() branches on the action word and reads the fields that the branch needs. The
 * helpers above it check text, enum names and ranges and throw PeloraError, so a caller gets a
 * complete intent or an exception. summary() checks nothing, so it also works for an action that
 * intent() refuses.
 */
#include "composer/remote_app_action.h"

#include "base/text.h"

using namespace Intent;

// An action "filter" with the model "x" and 7 days reads "filter · x · last 7 days".
QString RemoteAppAction::summary() const
{
    QStringList parts{action};
    for (const auto &part : {query, model, status, media, orientation, project, prompt, message}) {
        if (part)
            parts.append(*part);
    }
    if (days)
        parts.append(u"last %1 days"_s.arg(*days));
    if (count)
        parts.append(u"%1 outputs"_s.arg(*count));
    // An absent value and false both add nothing here, while enabled below tells the two apart.
    if (useSelection == true)
        parts.append(u"using selected images"_s);
    if (enabled)
        parts.append(*enabled ? u"on"_s : u"off"_s);
    return parts.join(u" · "_s);
}

// For text that an action can't do without: absent, blank or more than 8000 characters throws. The
// blank test trims, but the text is returned with its outer spaces.
static QString usable(const std::optional<QString> &text)
{
    if (!text || text->trimmed().isEmpty() || characterCount(*text) > 8000)
        throw PeloraError(u"The interpreter returned an incomplete action."_s);
    return *text;
}

template<RawEnum Enum>
static std::optional<Enum> known(const std::optional<QString> &raw, const QString &refusal)
{
    // Absent text stays an empty result without an error. Text that names no value of the enum
    // throws, so an unknown filter isn't dropped in silence, which would widen the search.
    const std::optional<Enum> value = raw ? fromRawText<Enum>(*raw) : std::nullopt;
    if (raw && !value)
        throw PeloraError(refusal);
    return value;
}

static FilterAssets filter(const RemoteAppAction &action)
{
    FilterAssets filter{.query = action.query, .model = action.model};
    filter.status = known<AssetStatus>(action.status, u"Unsupported status filter."_s);
    filter.media = known<MediaType>(action.media, u"Unsupported media filter."_s);
    filter.orientation = action.orientation;
    filter.favorites = action.favorites == true;
    filter.days = action.days;
    filter.compound = true;
    // Orientation stays plain text in the intent, so its three allowed words are checked here
    // instead of by known().
    if (action.orientation && *action.orientation != u"portrait" && *action.orientation != u"landscape"
        && *action.orientation != u"square")
        throw PeloraError(u"Unsupported orientation."_s);
    // Both ends are allowed: 1 and 3650 pass, 0 and 3651 throw. No days at all means no limit by
    // date.
    if (action.days && (*action.days < 1 || *action.days > 3650))
        throw PeloraError(u"Invalid date range."_s);
    return filter;
}

static GenerateMedia generation(const RemoteAppAction &action)
{
    if (action.count && (*action.count < 1 || *action.count > 4))
        throw PeloraError(u"Choose 1–4 outputs."_s);
    const bool usesSelection = action.useSelection == true;
    return {.prompt = usable(action.prompt),
        .count = action.count,
        .usesSelection = usesSelection,
        .relationship = usesSelection ? RelationshipType::editedFrom : RelationshipType::referenceFor};
}

PeloraIntent RemoteAppAction::intent() const
{
    if (action == u"search")
        return SearchAssets{usable(query)};
    if (action == u"filter")
        return filter(*this);
    if (action == u"favorite") {
        // False is a valid value that takes the mark away, so a missing one can't be read as
        // false.
        if (!enabled)
            throw PeloraError(u"Missing favorite value."_s);
        return FavoriteAssets{*enabled};
    }
    if (action == u"status") {
        const QString refusal = u"Unsupported status."_s;
        if (const auto wanted = known<AssetStatus>(status, refusal))
            return SetAssetStatus{*wanted};
        // Reached when status is absent; known() has already thrown the same message for a word it
        // doesn't recognize.
        throw PeloraError(refusal);
    }
    if (action == u"compare")
        return CompareAssets();
    if (action == u"lineage")
        return ShowLineage();
    if (action == u"move")
        return MoveAssets{usable(project)};
    if (action == u"createProject")
        return CreateProject{usable(project)};
    if (action == u"generate")
        return generation(*this);
    // An unclear command is a valid result, not an error; without a message the user gets this
    // question.
    if (action == u"unknown")
        return Unknown{message.value_or(u"Please clarify the action you want Pelora to perform."_s)};
    throw PeloraError(u"The interpreter returned an unsupported action. Nothing was executed."_s);
}
