#include "composer/remote_app_action.h"

#include "base/text.h"

using namespace Intent;

QString RemoteAppAction::summary() const
{
    QStringList parts{action};
    for (const auto &part : {query, model, status, media, orientation, project, prompt, message}) {
        if (part)
            parts.append(*part);
    }
    if (days)
        parts.append(QStringLiteral("last %1 days").arg(*days));
    if (count)
        parts.append(QStringLiteral("%1 outputs").arg(*count));
    if (useSelection == true)
        parts.append(QStringLiteral("using selected images"));
    if (enabled)
        parts.append(*enabled ? QStringLiteral("on") : QStringLiteral("off"));
    return parts.join(QStringLiteral(" · "));
}

static QString usable(const std::optional<QString> &text)
{
    if (!text || text->trimmed().isEmpty() || characterCount(*text) > 8000)
        throw PeloraError(QStringLiteral("The interpreter returned an incomplete action."));
    return *text;
}

template<RawEnum Enum>
static std::optional<Enum> known(const std::optional<QString> &raw, const QString &refusal)
{
    const std::optional<Enum> value = raw ? fromRawText<Enum>(*raw) : std::nullopt;
    if (raw && !value)
        throw PeloraError(refusal);
    return value;
}

static FilterAssets filter(const RemoteAppAction &action)
{
    FilterAssets filter{.query = action.query, .model = action.model};
    filter.status = known<AssetStatus>(action.status, QStringLiteral("Unsupported status filter."));
    filter.media = known<MediaType>(action.media, QStringLiteral("Unsupported media filter."));
    filter.orientation = action.orientation;
    filter.favorites = action.favorites == true;
    filter.days = action.days;
    filter.compound = true;
    if (action.orientation && *action.orientation != u"portrait" && *action.orientation != u"landscape"
        && *action.orientation != u"square")
        throw PeloraError(QStringLiteral("Unsupported orientation."));
    if (action.days && (*action.days < 1 || *action.days > 3650))
        throw PeloraError(QStringLiteral("Invalid date range."));
    return filter;
}

static GenerateMedia generation(const RemoteAppAction &action)
{
    if (action.count && (*action.count < 1 || *action.count > 4))
        throw PeloraError(QStringLiteral("Choose 1–4 outputs."));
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
        if (!enabled)
            throw PeloraError(QStringLiteral("Missing favorite value."));
        return FavoriteAssets{*enabled};
    }
    if (action == u"status") {
        const QString refusal = QStringLiteral("Unsupported status.");
        if (const auto wanted = known<AssetStatus>(status, refusal))
            return SetAssetStatus{*wanted};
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
    if (action == u"unknown")
        return Unknown{message.value_or(QStringLiteral("Please clarify the action you want Pelora to perform."))};
    throw PeloraError(QStringLiteral("The interpreter returned an unsupported action. Nothing was executed."));
}
