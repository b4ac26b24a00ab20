/*
 * Keeps what the user types apart from what the library holds, and merges the two for display. A
 * setter writes into m_typed through typed(), which stamps it with the library and the item, and
 * showTexts() then signals the texts that changed. Notes are saved when the m_saving timer runs
 * out, a name by commitName(). When the item is left, leave() moves the typed texts to m_left and
 * queues saveLeft(); notes that fail there wait in m_unsaved for takeBack() or finish().
 */
#include "inspector/overview_view_model.h"

#include "gallery/item_controls.h"
#include "inspector/file_texts.h"
#include "shell/alerts.h"
#include "store/curation.h"
#include "store/projects.h"

#include <QCoreApplication>

#include <algorithm>

using namespace std::chrono_literals;

OverviewViewModel::OverviewViewModel(const Shell &shell, Inspected &inspected, ItemControls &controls)
    : m_shell(shell)
    , m_inspected(inspected)
    , m_controls(controls)
{
    shell.alerts.follow(*this);
    m_saving.setSingleShot(true);
    // Each change of the notes starts the timer again, so a save comes only after half a second
    // without typing.
    m_saving.setInterval(500ms);
    connect(&m_saving, &QTimer::timeout, this, &OverviewViewModel::commitNotes);
    connect(&inspected, &Inspected::leaving, this, &OverviewViewModel::leave);
    connect(&inspected, &Inspected::switched, this, &OverviewViewModel::takeBack);
    connect(&inspected, &Inspected::changed, this, &OverviewViewModel::update);
    connect(this, &ViewModel::busyChanged, this, &OverviewViewModel::showTexts); // a file has its new name now, or keeps the old
    connect(qApp, &QCoreApplication::aboutToQuit, this, &OverviewViewModel::finish);
}

// Has to be called while the item that was typed for is still the inspected one, since the stamp
// decides where the text is saved later. leave() empties m_typed, so the stamp of one item doesn't
// carry over to the next.
OverviewViewModel::Typed &OverviewViewModel::typed()
{
    m_typed.library = m_shell.store.library();
    m_typed.assetID = m_inspected.assetID();
    return m_typed;
}

void OverviewViewModel::setName(const QString &name)
{
    // A text field that hands back the text it was just given must not count as typing, or the
    // shown name would hide a rename made elsewhere.
    if (name == m_name || !m_inspected.asset())
        return;
    typed().name = name;
    showTexts();
}

void OverviewViewModel::setNotes(const QString &notes)
{
    if (notes == m_notes || !m_inspected.asset())
        return;
    typed().notes = notes;
    m_saving.start();
    showTexts();
}

void OverviewViewModel::commitName()
{
    saveName(m_typed);
    showTexts();
}

void OverviewViewModel::forgetName()
{
    m_typed.name.reset();
    showTexts();
}

void OverviewViewModel::commitNotes()
{
    saveNotes(m_typed);
    showTexts();
}

// Takes the typed name out whatever comes of it, so a name is tried once. " a.png " is saved as
// "a.png", while a name of spaces alone becomes empty and changes nothing. The empty case also has
// to come first because typed.library is null when nothing was typed.
void OverviewViewModel::saveName(Typed &typed)
{
    const QString name = std::exchange(typed.name, std::nullopt).value_or(QString()).trimmed();
    const Asset *asset = name.isEmpty() ? nullptr : typed.library->tables().assets.record(typed.assetID);
    if (!asset || asset->filename() == name)
        return;
    // Set before the rename starts, because showTexts() reads it as soon as busy() is true.
    m_renaming = {typed.assetID, name};
    run(m_shell.projects.renameItem(typed.assetID, name, typed.library));
}

// What can't be saved now stays typed.
void OverviewViewModel::saveNotes(Typed &typed)
{
    if (!typed.notes)
        return;
    // Emptied notes are stored as no notes at all, not as an empty string.
    const std::optional<QString> notes = typed.notes->isEmpty() ? std::nullopt : typed.notes;
    if (attempt([&] { m_shell.curation.setNotes(typed.assetID, notes, typed.library.get()); }))
        typed.notes.reset();
}

// An edit that removes the item also leaves it here. The library is still telling everybody of that edit and can take no other,
// so what was typed is saved a moment later.
void OverviewViewModel::leave()
{
    // The timer would otherwise run out while the next item is shown.
    m_saving.stop();
    const Typed left = std::exchange(m_typed, {});
    if (!left.name && !left.notes)
        return;
    m_left.append(left);
    QMetaObject::invokeMethod(this, &OverviewViewModel::saveLeft, Qt::QueuedConnection);
}

void OverviewViewModel::saveLeft()
{
    // The list is taken out before anything is saved, so texts that are left meanwhile go into a
    // fresh list and wait for their own call. A second queued call may find it empty, which does
    // no harm.
    for (Typed &typed : std::exchange(m_left, {})) {
        saveNotes(typed);
        saveName(typed);
        // saveName() has emptied the name by now, so only notes are kept for another try.
        if (typed.notes)
            m_unsaved.append(typed);
    }
}

// Notes that couldn't be saved when their item was left are still there when it is shown again.
void OverviewViewModel::takeBack()
{
    const auto unsaved = std::ranges::find_if(m_unsaved, [this](const Typed &typed) {
        return typed.assetID == m_inspected.assetID() && typed.library == m_shell.store.library();
    });
    if (unsaved == m_unsaved.end())
        return;
    // Replaces m_typed whole, which relies on leave() having emptied it. The entry moves out of
    // m_unsaved so that the notes are held in one place, and the timer gives them another try in
    // half a second.
    m_typed = *unsaved;
    m_unsaved.erase(unsaved);
    m_saving.start();
}

void OverviewViewModel::finish()
{
    leave();
    // Notes that failed earlier get a last try. saveLeft() is called directly, as the call that
    // leave() queued would come too late for the wait below.
    m_left += std::exchange(m_unsaved, {});
    saveLeft();
    // A rename is still under way while busy() is true and needs events to end, so they are
    // handled here until it does.
    while (busy())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// The typed text wins, then the name that a running rename will give, then what the library holds.
// After "b.png" is committed for "a.png", m_typed has no name any more, but "b.png" stays in view
// until the rename ends; then the item's own file name shows, whichever it is.
void OverviewViewModel::showTexts()
{
    const Asset *asset = m_inspected.asset();
    const bool renaming = busy() && m_renaming.first == m_inspected.assetID();
    const QString name = m_typed.name.value_or(renaming ? m_renaming.second : asset ? asset->filename() : QString());
    const QString notes = m_typed.notes.value_or(asset ? asset->notes.value_or(QString()) : QString());
    // The new text is in place before the signal goes out, so whoever reads it in answer gets the
    // new one.
    if (std::exchange(m_name, name) != name)
        Q_EMIT nameChanged();
    if (std::exchange(m_notes, notes) != notes)
        Q_EMIT notesChanged();
}

void OverviewViewModel::update()
{
    showTexts();
    QList<DetailLine> facts;
    if (const Asset *asset = m_inspected.asset()) {
        if (asset->type() != MediaType::audio && asset->width > 0 && asset->height > 0)
            facts.append({u"Dimensions"_s, u"%1 × %2"_s.arg(asset->width).arg(asset->height)});
        facts.append({u"Type"_s, kindOfFile(*asset), asset->mimeType});
        if (asset->duration)
            facts.append({u"Duration"_s, lengthText(*asset->duration)});
        const Project *project = m_shell.store.tables().projects.record(asset->projectID.value_or(QUuid()));
        facts.append({u"Project"_s, project ? project->name : u"—"_s});
    }
    m_facts.set(facts);
    Q_EMIT changed();
}

QString OverviewViewModel::status() const
{
    const Asset *asset = m_inspected.asset();
    // A status text that isn't known reads as a draft, and so does having no item.
    const auto known = asset ? fromRawText<AssetStatus>(asset->statusRaw) : std::nullopt;
    return label(known.value_or(AssetStatus::draft));
}

QList<Choice> OverviewViewModel::statuses() const
{
    QList<Choice> choices = m_controls.statuses({m_inspected.assetID()});
    for (Choice &choice : choices)
        choice.selected = choice.title == status();
    return choices;
}

void OverviewViewModel::toggleFavorite()
{
    m_controls.toggleFavorite(m_inspected.assetID());
}

void OverviewViewModel::rate(int stars)
{
    m_controls.rate(m_inspected.assetID(), stars);
}
