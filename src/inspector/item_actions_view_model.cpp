#include "inspector/item_actions_view_model.h"

#include "shell/alerts.h"
#include "video/video.h"

#include <QScopeGuard>

ItemActionsViewModel::ItemActionsViewModel(const Shell &shell, Inspected &inspected, Video &video)
    : m_shell(shell)
    , m_inspected(inspected)
    , m_video(video)
{
    shell.alerts.follow(*this);
    connect(&inspected, &Inspected::leaving, this, [this] { m_notes.remove(m_inspected.assetID()); });
    connect(&inspected, &Inspected::changed, this, &ItemActionsViewModel::update);
}

void ItemActionsViewModel::update()
{
    const auto links = [this](Commands::Offer offer) {
        QList<ItemLink> links;
        for (const Choice &choice : offers(offer))
            links.append({choice.title, choice.symbol, choice.tip, choice.enabled});
        return links;
    };
    m_tools.set(links(Commands::Tool));
    m_links.set(links(Commands::Link));
    Q_EMIT changed();
}

bool ItemActionsViewModel::isOffered() const
{
    const Asset *asset = m_inspected.asset();
    return asset && !asset->deletedAt;
}

bool ItemActionsViewModel::isClip() const
{
    return m_inspected.asset() && m_inspected.asset()->type() == MediaType::video;
}

QString ItemActionsViewModel::lineageTip() const
{
    const Tables &tables = m_shell.store.tables();
    const QUuid &id = m_inspected.assetID();
    const QString text = tables.parentEdges.first(id) || tables.childEdges.first(id)
        ? u"See what this %1 was made from and everything made from it"_s
        : u"Nothing has been made from this %1 yet, and it was not made from anything in the library."_s;
    return text.arg(m_inspected.noun());
}

QList<Choice> ItemActionsViewModel::offers(Commands::Offer offer) const
{
    return isOffered() ? m_shell.commands.offers(offer, *m_inspected.asset()) : QList<Choice>();
}

QList<Choice> ItemActionsViewModel::follow(const QString &title)
{
    const QList<Choice> choices = offers(Commands::Tool) + offers(Commands::Link);
    const auto chosen = std::ranges::find(choices, title, &Choice::title);
    if (chosen == choices.end())
        return {};
    if (chosen->choices.isEmpty())
        chosen->choose();
    return chosen->choices;
}

QList<Choice> ItemActionsViewModel::frames()
{
    return {{.title = u"Last Frame"_s, .action = [this] { saveFrame(true); }},
        {.title = u"First Frame"_s, .action = [this] { saveFrame(false); }}};
}

void ItemActionsViewModel::saveFrame(bool last)
{
    if (isClip() && !isSaving())
        run(saveFrame(this, m_inspected.assetID(), last));
}

// Another clip may be inspected before the frame is there, so what is told of it belongs to its own clip.
QCoro::Task<> ItemActionsViewModel::saveFrame(QPointer<ItemActionsViewModel> self, QUuid clipID, bool last)
{
    const auto end = qScopeGuard([&] {
        if (self) {
            self->m_saving.remove(clipID);
            Q_EMIT self->changed();
        }
    });
    self->m_saving.insert(clipID);
    self->m_notes.remove(clipID);
    Q_EMIT self->changed();
    const QUuid frameID = co_await self->m_video.edits().extractFrame(clipID, last);
    const Asset *frame = self ? self->m_shell.store.tables().assets.record(frameID) : nullptr;
    if (frame && clipID == self->m_inspected.assetID())
        self->m_notes.insert(clipID, u"Saved %1. Find it in this clip's lineage or the gallery."_s.arg(frame->filename()));
}
