#include "audio/sound_tool_view_model.h"

#include "model/built_in_models.h"
#include "shell/sheets.h"
#include "store/library_store.h"
#include "store/sound_lookups.h"

#include <cmath>

SoundToolViewModel::SoundToolViewModel(
    const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const FalModel &tool, const QUuid &soundID)
    : PaidToolSheet(shell, payment, assistant, orders, soundID)
    , m_tool(tool)
    , m_unsuitable(tool == builtIn().cleanUp && isMusic(shell.store.tables(), sound()))
{
    askForPrices({tool});
}

QString SoundToolViewModel::message() const
{
    if (m_tool == builtIn().cleanUp)
        return u"Takes background noise and room echo out of speech in “%1” and evens its level. For voices: on music it keeps "
               "only the voice. Charged by the started minute."_s.arg(m_name);
    if (m_tool == builtIn().splitParts)
        return u"Splits “%1” into vocals, drums, bass, guitar, piano and the rest, each a sound of its own in the gallery. Best "
               "for music."_s.arg(m_name);
    return u"Pulls one sound out of “%1”: describe it, and you get it on its own and everything else without it, as two "
           "sounds."_s.arg(m_name);
}

bool SoundToolViewModel::isReady() const
{
    constexpr double longest = 600;
    return !m_unsuitable && length() <= longest && PaidToolSheet::isReady();
}

qint64 SoundToolViewModel::billedSeconds() const
{
    return m_tool == builtIn().cleanUp ? std::llround(length()) : qint64(std::ceil(length()));
}

QString SoundToolViewModel::orderedText() const
{
    const QString arrival = m_tool == builtIn().cleanUp ? u" arrives"_s : u"s arrive"_s;
    return u"%1: working on “%2”. The result%3 in the gallery."_s.arg(m_tool.name, m_name, arrival);
}

void SoundToolViewModel::splitInstead()
{
    m_shell.sheets.setClipTool(ClipTool{ClipTool::soundTool, {m_id}, builtIn().splitParts.id});
}
