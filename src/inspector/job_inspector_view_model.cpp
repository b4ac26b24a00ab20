/*
 * Tells how the inspected job stands and offers what can be done about it. A change of the
 * inspection picks the job by its ID, the base class announces the change, and update() then
 * rebuilds the references and facts and emits updated(). The texts and flags are computed from the
 * job and the billing state whenever they are read, so a change in billing only needs the signal.
 */
#include "inspector/job_inspector_view_model.h"

#include "billing/account_view_model.h"
#include "composer/composer.h"
#include "gallery/gallery.h"
#include "inspector/request_facts.h"
#include "jobs/job_charge.h"
#include "providers/fal_catalog.h"
#include "shell/pages.h"

#include <QClipboard>
#include <QGuiApplication>

JobInspectorViewModel::JobInspectorViewModel(
    Inspected &inspected, BillingState &billing, Gallery &gallery, Composer &composer, Jobs &jobs)
    : m_billing(billing)
    , m_gallery(gallery)
    , m_composer(composer)
{
    connect(this, &JobViewModel::changed, this, &JobInspectorViewModel::update);
    connect(&billing, &BillingState::changed, this, &JobInspectorViewModel::updated);
    // Without an inspected job the null ID is passed on, so that the earlier job doesn't stay.
    connect(
        &inspected, &Inspected::changed, this, [this, &inspected] { show(inspected.job() ? inspected.job()->id : QUuid(), 0); });
    // Comes after the connections, so that a change announced from here on already reaches
    // update().
    setJobs(&jobs);
}

void JobInspectorViewModel::follow(const Changes &changes)
{
    JobViewModel::follow(changes);
    // The projects count too, because the "Save to" fact shows the project's name.
    if (job() && changes.tables() & (LibraryTable::assets | LibraryTable::projects)) // a reference may have gone
        update();
}

void JobInspectorViewModel::update()
{
    const Shell &shell = jobs()->shell();
    QList<DetailLine> facts;
    m_references.clear();
    if (job() && request()) {
        const Tables &tables = shell.store.tables();
        for (const QUuid &id : request()->referenceIDs) {
            // References that are gone are skipped, so this list can be shorter than the request's
            // and its places needn't match.
            if (const Asset *asset = tables.assets.record(id))
                m_references.append(LinkedItem(shell.store.requireLibrary(), *asset, {}));
        }
        // A job without a project looks up the null ID. When no record is found, as for a project
        // that is gone, the fact says "Inbox".
        const Project *project = tables.projects.record(job()->projectID.value_or(QUuid()));
        facts = requestFacts(*request(), shell.catalog);
        facts.append({u"Asked"_s, dateText(job()->createdAt, u"yMMMdjm"_s), {}});
        facts.append({u"Save to"_s, project ? project->name : u"Inbox"_s, {}});
    }
    // Also set without a job, to an empty list, which clears the rows of the one before.
    m_facts.set(facts);
    Q_EMIT updated();
}

QString JobInspectorViewModel::state() const
{
    return isActive() ? u"In progress"_s : status();
}

QString JobInspectorViewModel::title() const
{
    return isActive() ? u"Generating"_s : isStopped() ? u"Did not finish"_s : u"Finished"_s;
}

// A failure that speaks of credits itself isn't told the rule.
QString JobInspectorViewModel::moneyNote() const
{
    // A message such as "No credits were used" silences the note only if nothing was charged. With
    // any other kind of charge, charge() is still shown.
    const bool told = job() && job()->errorMessage.value_or(QString()).contains(u"no credits", Qt::CaseInsensitive);
    return told && jobCharge(jobs()->shell().store, *job()).kind == JobCharge::none ? QString() : charge();
}

QString JobInspectorViewModel::accountTitle() const
{
    if (!isStopped() || !m_billing.hasGateway())
        return {};
    // Signing in comes before buying, and is offered only if the request was to be paid with
    // credits.
    if (m_billing.mustSignInAgain() && request() && request()->provider == ProviderID::credits)
        return u"Sign In…"_s;
    // Found by the wording of the message alone: if that text changes where it is written, the
    // button goes.
    const bool lacksCredits =
        job()->errorMessage.value_or(QString()).contains(u"insufficient pelora credits", Qt::CaseInsensitive);
    return lacksCredits ? u"Buy Credits…"_s : QString();
}

bool JobInspectorViewModel::ownKeyWaits() const
{
    // Builds on accountTitle(), so the own key is offered only beside an account button, and no
    // longer once credits aren't the current way to pay.
    return !accountTitle().isEmpty() && !makesSound() && m_billing.ownKeyAllowed() && m_billing.hasFalKey()
        && m_billing.current() == Billing::credits;
}

bool JobInspectorViewModel::isEditable() const
{
    return isStopped() && request();
}

LinkedItem JobInspectorViewModel::picture() const
{
    // If A and B were asked for and A is gone, the list starts with B. Comparing with the
    // request's first ID keeps B from being shown as the first reference.
    const bool there = !m_references.isEmpty() && m_references.first().asset == request()->referenceIDs.first();
    return there ? m_references.first() : LinkedItem();
}

void JobInspectorViewModel::openAccount()
{
    jobs()->shell().settingsTabs.show(AccountViewModel::title());
}

void JobInspectorViewModel::payWithOwnKey()
{
    m_billing.setPicked(Billing::ownKey);
}

void JobInspectorViewModel::editAndRetry()
{
    if (!isEditable())
        return;
    // The new attempt goes to the same project as the failed one, which isn't dismissed here.
    m_composer.state().setProjectID(job()->projectID);
    m_composer.reusedSettings().load(*request(), u"the failed attempt"_s);
}

void JobInspectorViewModel::dismiss()
{
    if (!isStopped())
        return;
    WorkspaceState &state = jobs()->shell().state;
    if (state.mode().kind == WorkspaceMode::generation) {
        // The ID is taken before the mode changes, since leaving the job's own view can change
        // what is inspected and with it job().
        const QUuid id = job()->id;
        state.setMode(state.assetReturnMode());
        jobs()->queue().dismiss(id);
    } else {
        m_gallery.grid()->dismiss(job()->id);
    }
}

void JobInspectorViewModel::copyPrompt()
{
    QGuiApplication::clipboard()->setText(prompt());
}
