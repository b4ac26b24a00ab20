#include "gallery/item_controls.h"

#include "gallery/gallery_model.h"
#include "preview/sound_transport.h"
#include "shell/alerts.h"
#include "store/curation.h"

ItemControls::ItemControls(const Shell &shell, const GalleryModel &items)
    : m_shell(shell)
    , m_items(items)
{
    shell.alerts.follow(*this);
}

void ItemControls::toggleFavorite(const QUuid &id)
{
    attempt([&] { m_shell.curation.toggleFavorite(id); });
}

void ItemControls::rate(const QUuid &id, int stars)
{
    if (const Asset *rated = m_shell.store.tables().assets.record(id))
        run(m_shell.curation.setRating({id}, rated->rating == stars ? 0 : stars));
}

QList<Choice> ItemControls::ratings(const Asset &clicked, const QList<QUuid> &ids)
{
    const auto rateAll = [=, this](int stars) { run(m_shell.curation.setRating(ids, stars)); };
    QList<Choice> choices;
    for (int stars = 5; stars >= 1; --stars) {
        const QString mark = clicked.rating == stars ? u"  ✓"_s : QString();
        choices.append({.title = QString(stars, u'★') + mark, .action = [=] { rateAll(stars); }});
    }
    return choices << Choice() << Choice{.title = u"No Rating"_s, .action = [=] { rateAll(0); }};
}

QList<Choice> ItemControls::statuses(const QList<QUuid> &ids)
{
    QList<Choice> choices;
    for (std::size_t i = 0; i < rawValues<AssetStatus>.size(); ++i) {
        const auto status = AssetStatus(i);
        choices.append({.title = label(status), .action = [=, this] { run(m_shell.curation.setStatus(ids, status)); }});
    }
    return choices;
}

void ItemControls::playSound(const QUuid &id)
{
    SoundTransport &transport = SoundTransport::shared();
    if (transport.playing() == id)
        transport.pause(id);
    else if (m_shell.state.mode() == WorkspaceMode{.kind = WorkspaceMode::asset, .id = id})
        transport.play(id);
    else
        m_shell.state.playAsset(id, m_items.ids());
}
