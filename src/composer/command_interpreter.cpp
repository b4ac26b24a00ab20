#include "composer/command_interpreter.h"

#include "base/settings.h"
#include "billing/payment.h"
#include "composer/remote_app_action.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

CommandInterpreter::CommandInterpreter(const Shell &shell, Payment &payment, const ComposerState &composer)
    : m_shell(shell)
    , m_payment(payment)
    , m_composer(composer)
{
}

bool CommandInterpreter::isOn() const
{
    return m_payment.billing().hasGateway() && m_shell.settings.get<bool>(u"interpretWithAI"_s) == true;
}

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
        if (!project->archived && context.projects.size() < mostProjects)
            context.projects.append(project->name);
    }
    return context;
}

QCoro::Task<CreditsOperation> CommandInterpreter::ask(QString text)
{
    const CommandContext now = context();
    co_await m_whileAlive(m_payment.billing().keysReady());
    const CreditsClient client = m_payment.gateway().client();
    const CreditsOperation begun = co_await m_whileAlive(client.interpret(text, now, m_requestID));
    co_return co_await m_whileAlive(client.wait(begun, 600));
}

QCoro::Task<CommandInterpreter::Reading> CommandInterpreter::read()
{
    const Situation asked = situation();
    if (m_unanswered != asked)
        m_requestID = QUuid::createUuid();
    m_unanswered = asked;
    CreditsOperation operation;
    try {
        operation = co_await ask(asked.text);
    } catch (const RemoteJobEnded &) {
        m_unanswered.reset();
        throw;
    }
    m_unanswered.reset();
    Q_EMIT m_payment.gateway().peloraCreditsChanged();

    if (situation() != asked) {
        throw PeloraError(u"Context changed during interpretation. No action was executed. Re-enter your instruction."_s);
    }
    if (!operation.result || !operation.result->action)
        throw PeloraError(u"No action returned by interpreter."_s);
    const auto action = fromJson<RemoteAppAction>(*operation.result->action);
    const PeloraIntent intent = action.intent();
    if (std::holds_alternative<Intent::GenerateMedia>(intent)) {
        throw PeloraError(u"This describes media generation. Switch to Generate to submit it to your selected models."_s);
    }
    co_return Reading{action.summary(), intent, asked.selection, operation.charged};
}
