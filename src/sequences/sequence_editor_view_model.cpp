#include "sequences/sequence_editor_view_model.h"

#include "shell/alerts.h"
#include "store/saved_sequences.h"
#include "store/workspace_state.h"

SequenceEditorViewModel::SequenceEditorViewModel(const Shell &shell, LocalMedia &local, OpenSequence &open)
    : m_shell(shell)
    , m_local(local)
    , m_open(open)
    , m_preview(shell.store, m_local, open)
{
    connect(&open, &OpenSequence::changed, this, &SequenceEditorViewModel::changed);
    connect(&open, &OpenSequence::renderChanged, this, &SequenceEditorViewModel::changed);
    // After everybody has heard of the change, since this may make another one.
    connect(&open, &OpenSequence::changed, this, &SequenceEditorViewModel::followShots, Qt::QueuedConnection);
    shell.alerts.follow(*this);
}

void SequenceEditorViewModel::followShots()
{
    if (isPlanned())
        m_shell.savedSequences.followShots(m_open.id());
}

QString SequenceEditorViewModel::title() const
{
    return isAvailable() ? m_open.row()->title : QString();
}

bool SequenceEditorViewModel::isPlanned() const
{
    return isAvailable() && m_open.row()->isStoryboard();
}

bool SequenceEditorViewModel::isEmpty() const
{
    return !isAvailable() || m_open.row()->clips().isEmpty();
}

QString SequenceEditorViewModel::length() const
{
    return m_open.render() ? playedClock(m_open.render()->duration()) : QString();
}

QString SequenceEditorViewModel::produceTitle() const
{
    return isPlanned() ? u"Produce Film"_s : u"Produce Sequence"_s;
}

QString SequenceEditorViewModel::produceTip() const
{
    const QString what = isPlanned() ? u"Join the shots' clips, with any sound you added, into one finished film named "_s
                                     : u"Join the clips, with any sound you added, into one new clip named "_s;
    return what + u"\"%1\" in this project. Done on this computer; no credits are used."_s.arg(title());
}

const Asset *SequenceEditorViewModel::result() const
{
    const std::optional<QUuid> id = isAvailable() ? m_open.row()->exportedAssetID : std::nullopt;
    const Asset *clip = id ? m_shell.store.tables().assets.record(*id) : nullptr;
    return isLive(clip) ? clip : nullptr;
}

QString SequenceEditorViewModel::resultTitle() const
{
    return isPlanned() ? u"Open Film"_s : u"Open Result"_s;
}

QString SequenceEditorViewModel::resultTip() const
{
    return isPlanned() ? u"Open the film this storyboard was last produced as"_s
                       : u"Open the clip this sequence was last produced as"_s;
}

void SequenceEditorViewModel::goBack()
{
    m_shell.state.setMode({WorkspaceMode::sequences});
}

bool SequenceEditorViewModel::rename(const QString &title)
{
    Q_EMIT m_open.acted();
    return attempt([&] { m_shell.savedSequences.renameSequence(m_open.id(), title); });
}

void SequenceEditorViewModel::openResult()
{
    if (const Asset *clip = result())
        m_shell.state.openAlone(*clip);
}

void SequenceEditorViewModel::produce()
{
    if (!canProduce())
        return;
    m_preview.pause();
    makeClip(m_open.id());
}

QCoro::Task<> SequenceEditorViewModel::makeClip(QUuid id)
{
    m_producing.insert(id);
    Q_EMIT changed();
    const auto done = m_whileAlive.atEnd([this, id] {
        m_producing.remove(id);
        Q_EMIT changed();
    });
    try {
        QCoro::Task<QUuid> exporting = exportSequence(m_local, id);
        co_await m_whileAlive(std::move(exporting));
    } catch (const PeloraError &error) {
        Q_EMIT m_shell.store.failed(error.message());
    }
}
