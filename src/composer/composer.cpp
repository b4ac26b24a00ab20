#include "composer/composer.h"

#include "store/library_store.h"

Composer::Composer(const Shell &shell, Payment &payment, Jobs &jobs)
    : m_shell(shell)
    , m_payment(payment)
    , m_jobs(jobs)
{
    // The line above the prompt is where work tells what it has to say.
    connect(&shell.store, &LibraryStore::notice, this, [this](const QString &text) { m_state.report(text, false); });
}
