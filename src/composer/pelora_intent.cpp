#include "composer/pelora_intent.h"

#include "base/text.h"

QString title(AssetStatus status)
{
    const QString raw = rawText(status);
    return raw.at(0).toUpper() + raw.mid(1);
}

QString label(const PeloraIntent &intent)
{
    using namespace Intent;
    struct Label {
        QString operator()(const GenerateMedia &) const { return QStringLiteral("Generate"); }
        QString operator()(const SearchAssets &) const { return QStringLiteral("Find media"); }
        QString operator()(const FilterAssets &) const { return QStringLiteral("Filter library"); }
        QString operator()(const MoveAssets &) const { return QStringLiteral("Move selected media"); }
        QString operator()(const FavoriteAssets &intent) const
        {
            return intent.favorite ? QStringLiteral("Favorite selected media") : QStringLiteral("Remove favorites");
        }
        QString operator()(const SetAssetStatus &intent) const
        {
            return QStringLiteral("Mark selected as ") + title(intent.status);
        }
        QString operator()(const CreateProject &) const { return QStringLiteral("Create project"); }
        QString operator()(const CompareAssets &) const { return QStringLiteral("Open contact sheet"); }
        QString operator()(const ShowLineage &) const { return QStringLiteral("Show lineage"); }
        QString operator()(const ShowGallery &) const { return QStringLiteral("Show gallery"); }
        QString operator()(const Unsupported &) const { return QStringLiteral("Review command"); }
        QString operator()(const Unknown &) const { return QStringLiteral("Review command"); }
    };
    return std::visit(Label(), intent);
}
