/*
 * Offers earlier prompts in two lists: those the user saved, and recent ones gathered from past
 * jobs. The saved list is rebuilt whenever the prompt library changes, the recent one only by
 * open(), because it reads requests from the disk.
 */
#include "composer/prompt_history_view_model.h"

#include "base/text.h"
#include "jobs/job_record.h"
#include "store/library_store.h"

PromptHistoryViewModel::PromptHistoryViewModel(const Shell &shell, ComposerState &state)
    : m_shell(shell)
    , m_state(state)
{
    connect(&shell.store.prompts(), &SideFileOwner::changed, this, &PromptHistoryViewModel::followLibrary);
    state.reportErrorsOf(*this);
    followLibrary();
}

constexpr int longest = 1000; // of what a row may have to lay out: a text may be megabytes

static QString rowTitle(const QString &text)
{
    // Cut before counting, so that a huge text isn't walked through. A title of 60 characters
    // stays whole, one of 61 becomes its first 58 and an ellipsis.
    const QString start = text.left(longest);
    return characterCount(start) > 60 ? firstCharacters(start, 58) + u'…' : start;
}

void PromptHistoryViewModel::followLibrary()
{
    QList<EarlierPrompt> saved;
    // At most 20 are listed. Only the title is cut; the text stays whole for use().
    for (const SavedPrompt &prompt : m_shell.store.prompts().entries.mid(0, 20))
        saved.append({prompt.id, prompt.title.left(longest), prompt.text});
    m_saved.set(saved);
    Q_EMIT changed();
}

void PromptHistoryViewModel::open()
{
    constexpr int mostShown = 12;
    constexpr int mostRead = 500; // each is read from the disk
    QSet<QString> seen;
    // Starting with the saved texts keeps them out of the recent list, and adding each prompt
    // found keeps out repeats.
    for (const SavedPrompt &prompt : std::as_const(m_shell.store.prompts().entries))
        seen.insert(prompt.text);
    m_recent.clear();
    const RecordTable<GenerationJob> &jobs = m_shell.store.tables().jobs;
    for (qsizetype at = 0; at < std::min<qsizetype>(jobs.size(), mostRead); ++at) {
        const std::optional<GenerationRequest> request = requestOf(*m_shell.store.library(), *jobs.at(at));
        if (!request || request->shot) // nobody has written the prompt of a camera angle
            continue;
        const QString text = request->prompt.trimmed();
        if (text.isEmpty() || seen.contains(text))
            continue;
        seen.insert(text);
        // It has no id, since it isn't in the prompt library; remove() needs one.
        m_recent.append({{}, rowTitle(text), text});
        if (m_recent.size() == mostShown)
            break;
    }
    Q_EMIT changed();
}

void PromptHistoryViewModel::save()
{
    PromptLibrary &prompts = m_shell.store.prompts();
    // Success is reported only after saved() has finished, not as soon as the prompt is added.
    if (attempt([&] { prompts.save(m_state.text()); }))
        run(prompts.saved(), [this] { m_state.report(u"Prompt saved. Find it under Prompt History in the composer."_s); });
}

void PromptHistoryViewModel::use(const EarlierPrompt &prompt)
{
    m_state.beginPrompt(prompt.text);
    m_state.focus();
}

void PromptHistoryViewModel::remove(const EarlierPrompt &prompt)
{
    // The list shown isn't touched here; followLibrary() rebuilds it on the library's signal.
    m_shell.store.prompts().remove(prompt.id);
}
