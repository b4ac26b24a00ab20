#include "workspace/prompt_library.h"

#include "base/error.h"
#include "base/text.h"

PromptLibrary::PromptLibrary()
    : SideFile({.file = u"prompts.json"_s,
        .id = u"prompts"_s,
        .title = u"Saved prompts"_s,
        .subject = u"saved prompts"_s,
        .noWorkspace = u"Choose a workspace before saving a prompt."_s})
{
}

PromptLibrary::~PromptLibrary() = default;

static QString titleOf(const QString &text)
{
    const QString title = text.simplified().split(u' ').mid(0, 7).join(u' ');
    return characterCount(title) < characterCount(text) ? title + u'…' : title;
}

PromptLibrary::Entry PromptLibrary::save(const QString &text)
{
    if (unreadable())
        throw PeloraError(issue());
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty())
        throw PeloraError(u"Write a prompt first."_s);
    entries.removeIf([&](const Entry &entry) { return entry.text == trimmed; });
    const Entry entry{.title = titleOf(trimmed), .text = trimmed};
    entries.prepend(entry);
    persistAwaited(); // whoever saves a prompt awaits saved(), which tells what went wrong
    return entry;
}

void PromptLibrary::remove(const QUuid &id)
{
    if (unreadable())
        return;
    entries.removeIf([&](const Entry &entry) { return entry.id == id; });
    persist();
}
