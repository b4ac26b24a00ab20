/*
 * Registers four screens of the analysis panel: before an analysis, with a clean verdict, with
 * flaws and with texts of extreme length. They share one way in: take a generated picture from the
 * sample library, store a critique for it if there is one, and open the panel by a click as a user
 * would.
 */
#include "support/shots/screens.h"

namespace {

// Gives the first image that is not deleted and has a generation. Without one the screens can't be
// made, so it throws instead of showing some other item.
const Asset &picture(Session &session)
{
    const Tables &tables = session.services().store.tables();
    for (const Asset *asset : tables.assets.rows()) {
        if (asset->type() == MediaType::image && !asset->deletedAt && tables.generationIndex.first(asset->id))
            return *asset;
    }
    throw PeloraError(u"The sample library has no picture that a model has made."_s);
}

QQuickWindow *panel(Session &session, const std::optional<Critique> &critique)
{
    QQuickWindow *window = library(session);
    const Asset &asset = picture(session);
    // Stored before the panel opens, so that it comes up with the saved analysis. The date is
    // fixed to keep the screen the same from day to day.
    if (critique)
        session.services().store.analyses().keep(SavedAnalysis{Date::from({{2026, 3, 5}, {15, 4}}), *critique}, asset.id);
    session.services().state.inspect(asset);
    const WindowDriver hand(*window);
    hand.click(u"Analyze…"_s);
    hand.item(u"Analyze & Fix"_s);
    return window;
}

QQuickWindow *first(Session &session)
{
    return panel(session, {});
}

QQuickWindow *clean(Session &session)
{
    return panel(session, Critique{.verdict = u"A clean picture that can be delivered as it is."_s});
}

QQuickWindow *flawed(Session &session)
{
    return panel(session,
        Critique{u"Good light and a calm composition, but not ready to deliver yet."_s,
            {u"The horizon tilts to the left."_s, u"The far hills show bands of flat colour instead of haze."_s},
            u"Level the horizon and give the far hills a soft, even haze. Keep everything else unchanged."_s,
            u"A wide valley at dusk, level horizon, soft haze over the far hills, smooth gradients"_s, 0.0006, u"≈ $0.0006"_s});
}

QQuickWindow *endless(Session &session)
{
    // The tags show whether the panel takes the text literally, and the 300 letters without a
    // space whether it can break a word that is wider than a line.
    const QString text =
        u"The text on the sign can’t be read, and <b>its letters</b> melt into the wall behind it. "_s.repeated(12);
    return panel(session, Critique{text, {text, text, u"W"_s.repeated(300)}, text, text, {}, u"2 credits"_s, 2});
}

const Screens screens("assistant",
    {
        {"analyze-first", first},
        {"analyze-clean", clean},
        {"analyze-flawed", flawed},
        {"analyze-endless", endless},
    });

} // namespace
