/*
 * Cleans and checks a rewritten text, and remembers for each text the improvements that led to it.
 * Rewrites finds them by the text itself, so Undo and Redo need no calls of their own: follow()
 * gets whatever text now stands.
 */
#include "assistant/rewrite.h"

#include "base/error.h"

#include <QRegularExpression>

void Rewrite::requireNames() const
{
    const QStringList lost = ReferenceMentions::dropped(improvement.from, text);
    if (!lost.isEmpty())
        throw PeloraError(
            u"The rewrite left out @%1, so your prompt was kept as it was. Try Improve again."_s.arg(lost.join(u", @"_s)));
}

QString Rewrite::clean(const QString &answer)
{
    return withoutQuotes(answer.trimmed()).trimmed();
}

QString Rewrite::withoutQuotes(const QString &text)
{
    // "OPEN" and "CLOSED" begins and ends with a mark, but no pair encloses it.
    static const QRegularExpression quoted(uR"re(\A(?:"([^"]*+)"|“((?:[^“”]++|“[^“”]*+”)*+)”)\z)re"_s);
    const QRegularExpressionMatch match = quoted.match(text);
    // Only one of the two alternatives matches, so the other capture is empty and adds nothing.
    return match.hasMatch() ? match.captured(1) + match.captured(2) : text;
}

void Rewrites::begin(const QList<PromptImprovement> &list)
{
    m_list = list;
    m_known.clear();
    m_newest.reset();
    // Each text gets the improvements made before it: if A became B and B became C, A gets none
    // and B gets the first.
    for (qsizetype i = 0; i < list.size(); ++i)
        m_known.insert(list[i].from, list.first(i));
}

void Rewrites::add(const Rewrite &rewrite)
{
    const QString &before = rewrite.improvement.from;
    if (rewrite.text == before)
        return;
    m_known.insert(before, m_list);
    if (!m_known.contains(rewrite.text)) // or else it is back at an earlier text
        m_known.insert(rewrite.text, m_list + QList{rewrite.improvement});
    follow(rewrite.text);
    m_newest = rewrite;
}

void Rewrites::follow(const QString &text)
{
    // An unknown text, such as a rewrite that was edited by hand, keeps the present list.
    if (text.isEmpty())
        m_list.clear();
    else
        m_list = m_known.value(text, m_list);
}

std::optional<QString> Rewrites::before(const QString &text) const
{
    return m_newest && m_newest->text == text ? std::optional(m_newest->improvement.from) : std::nullopt;
}
