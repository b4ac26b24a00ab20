/*
 * Registers four panels with the item actions: edit, animate, variation and extend. addPanel()
 * gives each an offer, which decides for the clicked item whether and how the action appears, and
 * a factory that makes a new view model per opening. The panels share one GenerateOrders, owned
 * here, so an order can go on after the panel that placed it has closed.
 */
#include "actions/generate_panels.h"

#include "actions/generate_action_view_model.h"
#include "shell/item_actions.h"

static int addPanel(const GenerateTools &tools, GenerateKind kind, ItemMenu place, const Choice &action)
{
    // Extending needs a video and the other kinds an image; for another type there is no choice at
    // all. An item of the right type that isn't live still gets the choice, but disabled.
    const auto offer = [kind, action](const ItemTargets &items) -> std::optional<Choice> {
        const bool continues = kind == GenerateKind::extend;
        const MediaType type = items.clicked.type();
        if (type != (continues ? MediaType::video : MediaType::image))
            return {};
        Choice choice = action;
        if (continues && items.place == ActionPlace::menu)
            choice.title = u"Continue Clip…"_s;
        choice.enabled = isLive(&items.clicked);
        return choice;
    };
    // Copies the tools, because the original is a local of the constructor and this runs later,
    // whenever a panel opens.
    const auto make = [tools, kind](
                          const QUuid &itemID) { return std::make_unique<GenerateActionViewModel>(tools, kind, itemID); };
    return tools.shell.itemActions.add(
        place, ActionPlace::menu | ActionPlace::tool, offer, ItemActions::Panel{"Actions/GenerateActionPanel", make});
}

GeneratePanels::GeneratePanels(const Shell &shell, Payment &payment, Assistant &assistant, Composer &composer, Jobs &jobs,
    Marking &marking, PanelDrafts &drafts, const GenerateOrders::LastFrame &lastFrame)
    : m_orders(shell, jobs, marking, drafts, lastFrame)
{
    const GenerateTools tools{shell, payment, assistant, composer, marking, drafts, m_orders};
    const int edit = addPanel(tools, GenerateKind::edit, ItemMenu::edit,
        {.title = u"Edit…"_s,
            .symbol = u"wand.and.stars"_s,
            .tip = u"Describe a change and choose a model; the result is a new version"_s});
    addPanel(tools, GenerateKind::animate, ItemMenu::animate,
        {.title = u"Animate…"_s, .symbol = u"film"_s, .tip = u"Describe the motion and choose a video model"_s});
    addPanel(tools, GenerateKind::variation, ItemMenu::variation,
        {.title = u"Variation…"_s,
            .symbol = u"square.on.square"_s,
            .tip = u"Generate alternatives that use this image as a reference"_s});
    addPanel(tools, GenerateKind::extend, ItemMenu::continueClip,
        {.title = u"Continue…"_s,
            .symbol = u"arrow.right.to.line"_s,
            .tip = u"Describe what happens next; a new clip starts from this one's last frame"_s});
    // Brings the user back to the edit panel of the item once marking is finished, which is why
    // only that panel's id is kept.
    connect(
        &marking, &Marking::finished, this, [&shell, edit](const QUuid &itemID) { shell.itemActions.openPanel(edit, itemID); });
}
