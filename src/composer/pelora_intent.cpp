/*
 * Gives each kind of intent its caption through a visitor with one overload for each alternative
 * of the variant. An alternative added without an overload here doesn't compile, so none can be
 * left without a caption.
 */
#include "composer/pelora_intent.h"

#include "base/text.h"

QString label(const PeloraIntent &intent)
{
    using namespace Intent;
    struct Label {
        QString operator()(const GenerateMedia &) const { return u"Generate"_s; }
        QString operator()(const SearchAssets &) const { return u"Find media"_s; }
        QString operator()(const FilterAssets &) const { return u"Filter library"_s; }
        QString operator()(const MoveAssets &) const { return u"Move selected media"_s; }
        QString operator()(const FavoriteAssets &intent) const
        {
            // One intent stands for both directions, so the caption depends on its flag.
            return intent.favorite ? u"Favorite selected media"_s : u"Remove favorites"_s;
        }
        QString operator()(const SetAssetStatus &intent) const { return u"Mark selected as "_s + label(intent.status); }
        QString operator()(const CreateProject &) const { return u"Create project"_s; }
        QString operator()(const CompareAssets &) const { return u"Open contact sheet"_s; }
        QString operator()(const ShowLineage &) const { return u"Show lineage"_s; }
        QString operator()(const ShowGallery &) const { return u"Show gallery"_s; }
        // Unsupported and Unknown share this caption because carrying out either one changes
        // nothing and only shows its message.
        QString operator()(const Unsupported &) const { return u"Review command"_s; }
        QString operator()(const Unknown &) const { return u"Review command"_s; }
    };
    return std::visit(Label(), intent);
}
