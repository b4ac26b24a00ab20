#include "actions/actions.h"

#include "actions/shot_set_view_model.h"
#include "billing/payment.h"
#include "shell/item_actions.h"

Actions::Actions(const Shell &shell, Payment &payment, Assistant &assistant, Composer &composer, Jobs &jobs, Marking &marking,
    const LastFrame &lastFrame)
    : m_generatePanels(shell, payment, assistant, composer, jobs, marking, m_drafts, lastFrame)
    , m_pictureTools(shell, payment, jobs, m_drafts)
    , m_shotSets(shell, payment, jobs)
{
    const auto offerShots = [](const ItemTargets &items) -> std::optional<Choice> {
        if (items.clicked.type() != MediaType::image)
            return {};
        return Choice{.title = u"Shot Set…"_s,
            .symbol = u"camera.viewfinder"_s,
            .tip = u"Re-shoot this image from several camera angles"_s};
    };
    shell.itemActions.add(ItemMenu::shotSet, ActionPlace::tool, offerShots,
        {{"Actions/ShotSetPanel", [this, &shell, &payment](const QUuid &itemID) {
              return std::make_unique<ShotSetViewModel>(shell, payment, m_shotSets, m_drafts, itemID);
          }}});
}
