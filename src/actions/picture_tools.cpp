/*
 * Adds the upscale and cut-out panels to the actions of images, and hooks seeThrough() into the
 * steps that run before a job's result is saved. The object keeps nothing itself; the registered
 * callbacks refer to the shell, payment, jobs and drafts, which must outlive them.
 */
#include "actions/picture_tools.h"

#include "actions/cut_out_view_model.h"
#include "actions/see_through.h"
#include "actions/upscale_view_model.h"
#include "jobs/jobs.h"
#include "model/asset.h"
#include "shell/item_actions.h"

PictureTools::PictureTools(const Shell &shell, Payment &payment, Jobs &jobs, PanelDrafts &drafts)
{
    // Added once for all jobs, so the step itself has to let those pass that aren't cut-outs.
    jobs.steps().beforeSaving.emplace_back(seeThrough);
    const auto add = [&](ItemMenu place, const Choice &choice, const char *file, const auto &make) {
        // Holds a copy of the choice, since it is asked long after the constructor's temporaries
        // are gone. A deleted image keeps the entry, disabled.
        const auto offer = [choice](const ItemTargets &items) -> std::optional<Choice> {
            if (items.clicked.type() != MediaType::image)
                return {};
            Choice offered = choice;
            offered.enabled = !items.clicked.deletedAt;
            return offered;
        };
        shell.itemActions.add(place, ActionPlace::menu | ActionPlace::tool, offer, ItemActions::Panel{file, make});
    };
    add(ItemMenu::upscale,
        {.title = u"Upscale…"_s,
            .symbol = u"arrow.up.left.and.arrow.down.right"_s,
            .tip = u"Choose a tool and how much to enlarge"_s},
        "Actions/UpscalePanel",
        [&](const QUuid &itemID) { return std::make_unique<UpscaleViewModel>(shell, payment, jobs.orders(), drafts, itemID); });
    add(ItemMenu::cutOut,
        {.title = u"Cut Out…"_s,
            .symbol = u"person.and.background.dotted"_s,
            .tip = u"Remove the background: choose what to keep and how"_s},
        "Actions/CutOutPanel",
        [&](const QUuid &itemID) { return std::make_unique<CutOutViewModel>(payment, jobs.orders(), drafts, itemID); });
}
