/*
 * Has the assistant turn a typed command into an intent, which goes back to the caller with a
 * summary and its cost and isn't carried out here. read() notes the situation before it waits and
 * compares it afterwards, so a reply to a text, selection or project that has since changed is
 * dropped. Failures leave read() as exceptions.
 */
#include "composer/command_interpreter.h"

#include "assistant/fal_assistant.h"
#include "base/settings.h"
#include "billing/payment.h"
#include "composer/remote_app_action.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

CommandInterpreter::CommandInterpreter(
    const Shell &shell, Payment &payment, FalAssistant &assistant, const ComposerState &composer)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_composer(composer)
{
}

bool CommandInterpreter::isOn() const
{
    return m_payment.billing().hasGateway() && m_shell.settings.get<bool>(u"interpretWithAI"_s) == true;
}

// read() compares all of this, so a field added here is one more thing whose change voids a reply.
CommandInterpreter::Situation CommandInterpreter::situation() const
{
    const GenerationRequest &request = m_composer.request();
    return {m_composer.text(), m_composer.mode(), m_shell.state.selection(), m_composer.projectID(), request.referenceIDs,
        request.referenceBindings};
}

CommandContext CommandInterpreter::context() const
{
    constexpr qsizetype mostProjects = 60;
    const auto &projects = m_shell.store.tables().projects;
    const Project *current = m_composer.projectID() ? projects.record(*m_composer.projectID()) : nullptr;
    CommandContext context{
        .selectionCount = m_shell.state.selection().size(), .currentProject = current ? current->name : u"Inbox"_s};
    for (const Project *project : projects.rows()) {
        // Archived projects take up none of the 60 places: of 70 projects with 20 archived, all
        // other 50 are named. The current project is passed separately and is known even if this
        // list leaves it out.
        if (!project->archived && context.projects.size() < mostProjects)
            context.projects.append(project->name);
    }
    return context;
}

QCoro::Task<CommandInterpreter::Reading> CommandInterpreter::read()
{
    // A copy, because the user can go on typing and selecting while the coroutine waits.
    const Situation asked = situation();
    const FalAssistant::Question question{.message = asked.text,
        .command = context(),
        .title = u"Interpret Command with AI"_s,
        .detail = asked.text,
        .projectID = asked.projectID};
    const FalAssistant::Reply reply = co_await m_whileAlive(m_assistant.ask(question));
    // Checked before decoding, so a late reply is reported as such even if it is unreadable. Past
    // this point the noted selection is also the present one.
    if (situation() != asked) {
        throw PeloraError(u"Context changed during interpretation. No action was executed. Re-enter your instruction."_s);
    }
    const auto action = decodeJson<RemoteAppAction>(reply.text.toUtf8());
    const PeloraIntent intent = action.intent();
    if (std::holds_alternative<Intent::GenerateMedia>(intent)) {
        throw PeloraError(u"This describes media generation. Switch to Generate to submit it to your selected models."_s);
    }
    // A reply that names no credits counts as 0.
    co_return Reading{action.summary(), intent, asked.selection, reply.credits.value_or(0)};
}
