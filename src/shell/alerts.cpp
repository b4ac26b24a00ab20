#include "shell/alerts.h"

#include "ui/announcer.h"
#include "ui/isolated.h"
#include "ui/view_model.h"

#include <QGuiApplication>

#include <algorithm>

void Alerts::ask(const Question &question)
{
    m_waiting.removeIf([&](const Question &each) { return each.message == question.message; });
    m_waiting.prepend(question);
    show();
}

// Equal lines are said once, with their count.
static QString condensed(const QString &message)
{
    const QStringList lines = message.split(u'\n');
    QHash<QString, int> counts;
    for (const QString &line : lines)
        ++counts[line];
    QStringList said;
    for (const QString &line : lines) {
        if (const int count = line.isEmpty() ? 1 : std::exchange(counts[line], 0))
            said.append(count == 1 ? line : line + u" (%1 times)"_s.arg(count));
    }
    return said.join(u'\n');
}

void Alerts::tell(const QString &text)
{
    const QString message = sentence(condensed(text));
    // What fails again and again is told once.
    if (std::any_of(m_waiting.begin(), m_waiting.end(), [&](const Question &each) { return each.message == message; }))
        return;
    m_waiting.append(
        {.title = u"Pelora Studio"_s, .message = message, .answers = {{.title = u"OK"_s, .action = [] {}}}, .ofProgram = true});
    show();
}

void Alerts::follow(ViewModel &model)
{
    connect(&model, &ViewModel::errorChanged, this, [this, &model] {
        const QString error = model.error();
        if (error.isEmpty())
            return;
        tell(error);
        model.dismissError();
    });
}

void Alerts::answer(int answer)
{
    if (m_waiting.isEmpty())
        return;
    const Question answered = m_waiting.takeFirst();
    if (answer >= 0 && answer < answered.answers.size())
        answered.answers[answer].choose();
    show();
}

// The answer would hit another workspace, and a backup has the same items.
void Alerts::leaveWorkspace()
{
    m_waiting.removeIf([](const Question &each) { return !each.ofProgram; });
    show();
}

void Alerts::show()
{
    const bool opens = !std::exchange(m_open, asking());
    const QString before = m_question.message;
    if (asking())
        m_question = m_waiting.first();
    Q_EMIT changed();
    // An alert that opens in the active window takes the keyboard, and so is heard anyway.
    if (asking() && (opens ? !QGuiApplication::focusWindow() : m_question.message != before))
        m_announcer.say(m_question.title + u'\n' + m_question.message);
}
