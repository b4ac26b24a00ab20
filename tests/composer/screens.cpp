#include "support/shots/screens.h"

#include "store/lookups.h"
#include "support/queue_provider.h"
#include "support/shots/items.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QCoreApplication>
#include <QQmlComponent>
#include <QQmlEngine>

namespace {

// The stand-ins outlive the window that asks them.
struct Servers : QObject {
    using QObject::QObject;
    QueueProvider provider;
    StandInGateway gateway;
};
// Created at the first call and owned by the application object, which must therefore exist by
// then. All later calls get the same servers, along with the prices and holds set on them.
Servers &servers()
{
    static auto *const servers = new Servers(QCoreApplication::instance());
    return *servers;
}
Outside signedIn()
{
    return standIns(servers().provider.hosts(), servers().gateway.address());
}
Outside ownKey()
{
    // Without an address for the gateway only the provider can be reached.
    return standIns(servers().provider.hosts(), {});
}
Outside signedOut()
{
    Outside outside = signedIn();
    // Both services can be reached as in signedIn(), but the keyring is empty.
    outside.keyring = {};
    return outside;
}

// The kind follows from the values: a list with "true" in it, such as that of generate_audio,
// makes a toggle, and any other list a choice.
FalModel::Setting setting(const QString &field, const QString &label, const QStringList &values, const QString &usual)
{
    const bool toggles = values.contains(u"true"_s);
    return {.field = field,
        .label = label,
        .kind = toggles ? FalModel::Setting::Kind::toggle : FalModel::Setting::Kind::choice,
        .values = values,
        .defaultValue = usual};
}

// The ID serves as the name too, and the first length is the default, so the list of lengths must
// not be empty.
FalModel clipModel(const QString &id, const QStringList &lengths)
{
    return {.id = id,
        .name = id,
        .output = MediaType::video,
        .hasPrompt = true,
        .settings = {{setting("duration", "Duration", lengths, lengths.first()),
            setting("resolution", "Resolution", {"720p", "1080p"}, "720p"),
            setting("generate_audio", "Sound", {"true", "false"}, "true")}},
        .sizing = {FalModel::Sizing::Kind::aspect, "aspect_ratio", {"16:9", "9:16", "1:1"}}};
}

// The prompt bar with these models, which belong to the catalog or join it.
ComposerState &composer(Session &session, const QList<FalModel> &models = {})
{
    library(session);
    // Waits for the account, so that what the prompt bar says about paying doesn't change while
    // the picture is prepared.
    waited(session.root().payment()->account().refresh());
    ComposerState &state = session.root().composer()->state();
    for (const FalModel &model : models) {
        session.services().catalog.add(model);
        const ComparisonModel chosen{ProviderID::fal, model.option()};
        // The first model replaces the choice that was there and the others join it. Without
        // models the usual choice stays.
        if (model == models.first())
            state.models().chooseOnly(chosen);
        else
            state.models().selectModel(chosen, true);
    }
    // Callers that want another prompt set it afterwards, which replaces this one.
    state.setText(u"A fox asleep in a greenhouse, morning light through dusty glass"_s);
    return state;
}

QQuickWindow *oneModel(Session &session)
{
    composer(session);
    return session.window();
}

QQuickWindow *oneClip(Session &session)
{
    // The prompt asks for 8 seconds, which lies between the two lengths the model offers.
    composer(session, {clipModel("Reel 2", {"5", "10"})}).setText("A fox wakes up, 8 seconds");
    return session.window();
}

QQuickWindow *clipLengths(Session &session)
{
    // The defaults are 5, 8s and 10, so the models differ at first although each offers 10. One
    // length is written with its unit.
    composer(
        session, {clipModel("Reel 2", {"5", "10"}), clipModel("Motion Pro", {"8s", "10"}), clipModel("Cinema 3", {"10", "15"})});
    WindowDriver(*session.window()).click("Choose Lengths…");
    return session.window();
}

QQuickWindow *comparison(Session &session)
{
    FalModel ink{.id = "Ink",
        .name = "Ink",
        .hasPrompt = true,
        .maxCount = 4,
        .sizing = {FalModel::Sizing::Kind::aspect, "aspect_ratio", {"16:9", "1:1"}}};
    // A copy with another ID and name, so the two models offer exactly the same settings.
    FalModel oil = ink;
    oil.id = oil.name = "Oil";
    composer(session, {ink, oil}).edit([&](GenerationRequest &request) {
        request.referenceIDs = {addItem(session, SampleItem::landscape)};
    });
    return session.window();
}

QQuickWindow *shortfall(Session &session)
{
    // The price is set before the model is chosen, so the gateway has it when the prompt bar asks.
    servers().gateway.setPrice("Grand", QJsonObject{{"credits", 1200}});
    session.root().payment()->billing().setPicked(Billing::credits);
    composer(session,
        {{.id = "Grand",
            .name = "Grand",
            .hasPrompt = true,
            .maxCount = 4,
            .sizing = {FalModel::Sizing::Kind::dimensions, "image_size"}}});
    // Looks the button up, as it belongs to the state this picture is meant to show.
    WindowDriver(*session.window()).item("Buy Credits…");
    return session.window();
}

QQuickWindow *seed(Session &session)
{
    composer(session).setSeedText("42");
    // The label contains the seed, so it has to change together with the text set above.
    WindowDriver(*session.window()).click("Seed 42");
    return session.window();
}

QQuickWindow *count(Session &session)
{
    composer(session);
    WindowDriver(*session.window()).click("1 image");
    return session.window();
}

QQuickWindow *ratio(Session &session)
{
    comparison(session);
    // The label names the ratio now in force, 16:9, which both models of comparison() offer.
    WindowDriver(*session.window()).click("Aspect ratio, Widescreen · 16:9");
    return session.window();
}

// Both services, but the provider doesn't answer; or it only keeps the line open.
template<bool silent>
Outside noProvider()
{
    // A pair of servers of its own, because the hook below would cut off the answers for every
    // other picture that uses the shared ones.
    auto *own = new Servers(QCoreApplication::instance());
    own->provider.onAnswer([](QueueProvider::Step, HttpAnswer &answer) {
        // Each answer ends before its status line. When silent is true the line stays open and the
        // request keeps waiting; otherwise it fails at once.
        answer.cut = HttpAnswer::Cut::BeforeStatus;
        answer.silent = silent;
    });
    // The gateway isn't touched by the hook and still answers.
    return standIns(own->provider.hosts(), own->gateway.address());
}

QQuickWindow *preparing(Session &session)
{
    composer(session);
    // Opens the picker and returns without waiting for its content, so with a silent provider the
    // picture shows it still preparing.
    WindowDriver(*session.window()).click("Nano Banana 2");
    return session.window();
}

QQuickWindow *picker(Session &session)
{
    // Unlike preparing(), this looks for an entry of the open picker before it goes on.
    WindowDriver(*preparing(session)).item("Compare multiple models");
    return session.window();
}

QQuickWindow *comparing(Session &session)
{
    WindowDriver(*picker(session)).click("Compare multiple models");
    // The picker's IDs consist of the provider, a colon and the model's ID.
    session.root().composer()->models()->picker()->choose("fal.ai:fal-ai/flux/schnell");
    return session.window();
}

QQuickWindow *withReference(Session &session)
{
    // The reference is attached before the picker opens, so the picker lists the models with it in
    // place.
    composer(session).edit([&](GenerationRequest &request) { request.referenceIDs = {addItem(session, SampleItem::landscape)}; });
    return picker(session);
}

QQuickWindow *failedModel(Session &session)
{
    const WindowDriver hand(*picker(session));
    session.root().composer()->models()->picker()->choose("fal.ai:fal-ai/nano-banana-pro");
    // The choice starts work that ends in a failure here, as the provider breaks the line. The
    // picture has to wait until the mark of that work is gone.
    hand.vanishes("Working");
    return session.window();
}

// The model that was chosen last is still on its way.
QQuickWindow *comingModel(Session &session)
{
    composer(session);
    ModelPickerViewModel &picker = *session.root().composer()->models()->picker();
    picker.setOpen(true);
    // There is no wait after this, since the state in between is the one wanted; the silent
    // provider keeps it from ending.
    picker.choose("fal.ai:fal-ai/nano-banana-pro");
    return session.window();
}

QQuickWindow *unreachableModels(Session &session)
{
    composer(session);
    session.root().composer()->models()->browser()->setOpen(true);
    // The whole message is looked up, so a change to its wording has to be made here too.
    WindowDriver(*session.window()).item("Could not load the model list: The connection to 127.0.0.1 was interrupted.");
    return session.window();
}

QQuickWindow *foundModels(Session &session)
{
    composer(session);
    const WindowDriver hand(*session.window());
    ModelBrowserViewModel &view = *session.root().composer()->models()->browser();
    view.setOpen(true);
    // The list comes from the provider, so an entry must be in sight before models can be added by
    // their IDs.
    hand.item("studio/watercolor");
    // This model needs an input that can't be given, so adding it leads to the message looked up
    // next, while the one after it is added and can be removed.
    view.add("studio/from-sketch");
    hand.item("Sketch to Picture needs inputs Pelora cannot supply yet: sketch_url.");
    view.add("studio/linocut");
    hand.item("Remove");
    return session.window();
}

QQuickWindow *projects(Session &session)
{
    composer(session);
    WindowDriver(*session.window()).click("Save to Inbox");
    return session.window();
}

QQuickWindow *question(Session &session)
{
    const WindowDriver hand(*shortfall(session));
    // The label has the number with a comma, as for English, while the question below is looked up
    // in the format of the default locale.
    hand.click("Generate, 1,200 credits");
    hand.item(u"Use %1 credits?"_s.arg(QLocale().toString(1200)));
    return session.window();
}

QQuickWindow *refused(Session &session)
{
    composer(session);
    const WindowDriver hand(*session.window());
    // This picture has no services of its own in the table, and pressing leads to the request for
    // a key instead of a generation.
    session.root().composer()->submit()->press();
    hand.item("Add your fal.ai key under Settings → fal.ai Key.");
    return session.window();
}

QQuickWindow *textOnly(Session &session)
{
    // The model says nothing of references, yet the request has one when submit is pressed.
    composer(session, {{.id = "Ink", .name = "Ink", .hasPrompt = true, .maxCount = 4}}).edit([&](GenerationRequest &request) {
        request.referenceIDs = {addItem(session, SampleItem::landscape)};
    });
    session.root().composer()->submit()->press();
    return session.window();
}

QQuickWindow *ceiling(Session &session)
{
    const FalModel model{.id = "Patient", .name = "Patient", .hasPrompt = true};
    // With upTo the 12 credits are a limit and not a fixed price, which changes the label of the
    // button to "up to".
    servers().gateway.setPrice(model.id, QJsonObject{{"credits", 12}, {"upTo", true}});
    session.root().payment()->billing().setPicked(Billing::credits);
    composer(session, {model});
    WindowDriver(*session.window()).item("Generate, up to 12 credits");
    return session.window();
}

QQuickWindow *command(Session &session)
{
    // The setting is switched on before the prompt bar enters command mode, where it brings the
    // Interpret button.
    session.services().settings.set("interpretWithAI", true);
    ComposerState &state = composer(session);
    state.setMode(ComposerMode::command);
    // Written after the change of mode, in place of the prompt that composer() left.
    state.setText("only the tall ones of this week");
    WindowDriver(*session.window()).item("Interpret");
    return session.window();
}

QQuickWindow *interpreting(Session &session)
{
    // The gateway has to be held before the click, or the interpretation could end before the
    // picture is taken.
    servers().gateway.holdAt("running");
    WindowDriver(*command(session)).click("Interpret");
    return session.window();
}

QQuickWindow *reviewed(Session &session)
{
    // Lifts the hold that interpreting() may have left on the shared gateway. With it still on,
    // Run would never appear.
    servers().gateway.holdAt({});
    // The answer is fixed and fits the command: tall ones are portrait, and this week is 7 days.
    servers().gateway.interpretAs(QJsonObject{{"action", "filter"}, {"orientation", "portrait"}, {"days", 7}});
    const WindowDriver hand(*command(session));
    hand.click("Interpret");
    hand.item("Run");
    return session.window();
}

// The library window after something was typed into the prompt.
auto typing(
    const char *text, void (*prepare)(Session &session) = [](Session &) {})
{
    // Returns the function for the table. It captures only the pointer to the text, so the text
    // must live as long as the table, as string literals do.
    return [=](Session &session) {
        QQuickWindow *window = library(session);
        // Runs before the prompt is written, so references and mode are in place when the text
        // arrives.
        prepare(session);
        session.root().composer()->state().setText(QString::fromUtf8(text));
        const WindowDriver hand(*window);
        hand.click(u"Ask Pelora or describe what you want to create"_s);
        // The click may leave the cursor anywhere in the text, and typing has to go on at its end.
        hand.key(Qt::Key_End, Qt::ControlModifier);
        // A trailing blank asks for the list of mentions: "Put this fox beside " gets an @ typed
        // after it, while texts without the blank stay as they are.
        if (QByteArray(text).endsWith(' '))
            hand.type(u"@"_s);
        return window;
    };
}

void attachTwo(Session &session)
{
    const QUuid hero = addItem(session, SampleItem::portrait), logo = addItem(session, SampleItem::landscape);
    const QString kit = u"BrandKit"_s;
    session.root().composer()->state().edit([&](GenerationRequest &request) {
        request.referenceIDs = {hero, logo};
        // Both bindings share a group, but only the first has a role, so the list shows a
        // reference with and without one.
        request.referenceBindings = {{.assetID = hero, .label = u"Hero"_s, .role = u"Character"_s, .group = kit},
            {.assetID = logo, .label = u"Logo 2"_s, .group = kit}};
    });
    const LibraryStore &store = session.services().store;
    // The address is worked out once, while the library is at hand, and the inner function only
    // hands it out.
    const auto thumbnail = [url = thumbnailURL(*store.library(), *store.tables().assets.record(hero))] { return url; };
    // Takes two functions: one lists the saved references, the other looks one up by its ID and
    // finds none here. The suggestions differ in what they lack: the second has no project, the
    // third neither project nor thumbnail.
    session.root().composer()->prompt()->offerSaved(
        [thumbnail] {
            const QString generic = u"Generic"_s;
            return QList<SavedReferenceSuggestion>{{.handle = u"AnnaLee"_s,
                                                       .kind = u"Character"_s,
                                                       .count = 3,
                                                       .project = u"Harbour film"_s,
                                                       .thumbnail = thumbnail},
                {.handle = u"GrainyFilm"_s, .kind = u"Style"_s, .count = 1, .thumbnail = thumbnail},
                {.handle = u"Shoes"_s, .kind = generic, .count = 2}};
        },
        [](const QUuid &) { return std::nullopt; });
}

void commanding(Session &session)
{
    // Only the mode changes here; typing() writes the text afterwards.
    session.root().composer()->state().setMode(ComposerMode::command);
}

// The prompt bar with so many images attached.
template<int count>
QQuickWindow *references(Session &session)
{
    QQuickWindow *window = library(session);
    ComposerState &state = session.root().composer()->state();
    state.edit([&](GenerationRequest &request) {
        // Cleared first, so that the count below starts at 0 even if something was attached
        // already.
        request.referenceIDs.clear();
        for (const Asset *asset : session.services().store.tables().assets.rows()) {
            // With fewer images in the library than asked for, fewer are attached.
            if (asset->type() == MediaType::image && !asset->deletedAt && request.referenceIDs.size() < count)
                request.referenceIDs.append(asset->id);
        }
    });
    return window;
}

QQuickWindow *longNames(Session &session)
{
    QQuickWindow *window = references<3>(session);
    ComposerState &state = session.root().composer()->state();
    // A copy, because renaming changes the request these IDs come from. The library needs at least
    // two images for the two names below.
    const QList<QUuid> ids = state.request().referenceIDs;
    state.renameReference(ids[0], u"The old tower at the end of the harbour"_s, u"Color palette"_s);
    state.renameReference(ids[1], u"Ann"_s, u"Character"_s);
    return window;
}

QQuickWindow *naming(Session &session)
{
    const WindowDriver hand(*longNames(session));
    // The label is made of the position, the name and the role that longNames() gave the second
    // reference.
    hand.click(u"2 · @Ann, Character"_s);
    hand.item(u"Mention as @Ann"_s);
    // Selects the old name, so that typing replaces it rather than adding to it.
    hand.key(Qt::Key_A, Qt::ControlModifier);
    hand.type(u"2 foxes"_s);
    hand.click(u"Save"_s);
    return session.window();
}

QQuickWindow *attach(Session &session)
{
    references<3>(session);
    WindowDriver(*session.window()).click(u"Reference"_s);
    return session.window();
}

QQuickWindow *attachToText(Session &session)
{
    QQuickWindow *window = newLibrary(session);
    ComposerState &state = session.root().composer()->state();
    for (const ComparisonModel &each : state.models().allModels()) {
        // Each hit replaces the choice before it, so the last model without references remains. It
        // is passed as a copy, since it belongs to the list being walked.
        if (!each.model.supportsReferences)
            state.models().chooseOnly(ComparisonModel(each));
    }
    addItem(session, SampleItem::portrait);
    addItem(session, SampleItem::missing);
    WindowDriver(*window).click(u"Reference"_s);
    return window;
}

// The chooser as views show it that have no room for it.
QQuickWindow *chooserSheet(Session &session)
{
    QQuickWindow *window = references<3>(session);
    // Uses the engine of the window, so the sheet shares its imports and types with the rest of
    // the view.
    QQmlComponent component(qmlEngine(window));
    component.setData("import Pelora.Gallery\nMediaChooserSheet { visible: true }", {});
    // The parent is given as an initial property because the sheet is visible from the start and
    // has to know where it belongs by then.
    QObject *sheet = component.createWithInitialProperties(
        {{u"items"_s, QVariant::fromValue(session.root().composer()->references()->gallery())},
            {u"parent"_s, QVariant::fromValue(window->contentItem())}});
    // A mistake in the QML ends the run with its message instead of leaving a picture without the
    // sheet.
    if (!sheet)
        qFatal("%s", qPrintable(component.errorString()));
    // The object made by the component belongs to the caller, so the window becomes its owner and
    // it goes when the window goes.
    sheet->setParent(window);
    return window;
}

// The library window with prompts to write with again.
QQuickWindow *promptHistory(Session &session)
{
    composer(session);
    PromptLibrary &prompts = session.services().store.prompts();
    // The second prompt has tags, curly quotes and more length, so the picture shows how the list
    // deals with them.
    for (const char *prompt : {"A heron in the reeds", "<b>Neon</b> sign that says “OPEN”, rain on the glass, seen from inside"})
        prompts.save(QString::fromUtf8(prompt));
    WindowDriver(*session.window()).click("Prompt History");
    return session.window();
}

QQuickWindow *improving(Session &session)
{
    // The provider is held before the click, so the rewriting stays under way. The hold is never
    // lifted here and lasts for the shared provider.
    servers().provider.hold(true);
    // Paying with the user's own key sends the request to the provider, which is the one held.
    session.root().payment()->billing().setPicked(Billing::ownKey);
    composer(session);
    WindowDriver(*session.window()).click("Improve prompt with AI");
    WindowDriver(*session.window()).item("Improving…");
    return session.window();
}

QQuickWindow *improved(Session &session)
{
    ComposerState &state = composer(session);
    // Hands the state a finished rewrite, so no service is asked. The old text goes along as the
    // one it was made from.
    state.takeRewrite({state.text() + u", soft haze over the beds, shallow depth of field"_s, {.from = state.text()}, {}});
    state.report(u"Prompt rewritten · 1 credit. Click Undo to go back."_s);
    return session.window();
}

// Entries without a third part get the usual outside. The same function may stand under several
// names with other services, as oneModel and picker do, and the two kinds of noProvider tell
// waiting from failure.
const Screens screens("composer",
    {
        {"settings-picture", oneModel, signedIn},
        {"settings-clip", oneClip, signedIn},
        {"settings-lengths", clipLengths, signedIn},
        {"settings-comparison", comparison, signedIn},
        {"settings-ratio", ratio, signedIn},
        {"settings-count", count, signedIn},
        {"settings-seed", seed, ownKey},
        {"settings-shortfall", shortfall, signedIn},
        {"settings-signed-out", oneModel, signedOut},
        {"settings-no-gateway", oneModel},
        {"model-picker", picker, signedIn},
        {"model-picker-preparing", preparing, noProvider<true>},
        {"model-picker-comparing", comparing, signedIn},
        {"model-picker-references", withReference, signedIn},
        {"model-picker-coming", comingModel, noProvider<true>},
        {"model-picker-failed", failedModel, noProvider<false>},
        {"model-picker-no-gateway", picker, ownKey},
        {"model-browser", foundModels, signedIn},
        {"model-browser-offline", unreachableModels, noProvider<false>},
        {"prompt-history", promptHistory, signedIn},
        {"prompt-improving", improving, signedIn},
        {"prompt-improved", improved, signedIn},
        {"save-to", projects, signedIn},
        {"generate-question", question, signedIn},
        {"generate-refused", refused},
        {"generate-text-only", textOnly, ownKey},
        {"generate-up-to", ceiling, signedIn},
        {"command", command, signedIn},
        {"command-interpreting", interpreting, signedIn},
        {"command-reviewed", reviewed, signedIn},
        {"prompt", typing("")},
        {"prompt-line", typing("A fox asleep under a red bridge, evening light, film grain")},
        {"prompt-lines",
            typing("A fox asleep under a red bridge.\n\nEvening light from the left, long shadows, the river behind it out of "
                   "focus.\nFilm grain, muted colours, nobody in sight.\n\nThe camera stands low, close to the ground, with a "
                   "wide lens.\nNo text, no border.")},
        {"prompt-mentions", typing("Put this fox beside ", attachTwo)},
        {"prompt-mentions-empty", typing("Put this fox beside ")},
        {"prompt-command", typing("", commanding)},
        {"references", references<1>},
        {"references-eight", references<8>},
        {"references-names", longNames},
        {"reference-menu", afterClick(longNames, "More for 2 · @Ann")},
        {"reference-naming", naming},
        {"attach-references", attach},
        {"attach-references-text-model", attachToText},
        {"media-chooser", chooserSheet},
    });

} // namespace
