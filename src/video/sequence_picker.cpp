/*
 * Runs one selection at a time for whoever opens the sheet. open() stores the offer and its
 * callback, the base class keeps the picks in order, and add() or cancel() ends in finish(), which
 * closes the sheet before it calls back. The texts are worked out from the offer and the current
 * picks, with the offer's own wording first. close() leaves the offer in place, so these texts
 * hold while the sheet goes out of sight.
 */
#include "video/sequence_picker.h"

#include "model/sequence.h"
#include "providers/fal_catalog.h"
#include "shell/sheets.h"
#include "shell/shell.h"

#include <algorithm>

SequencePicker::SequencePicker(const Shell &shell, const GalleryModel &items)
    : ItemPicker(shell, items)
{
    shell.sheets.add({"Video/SequencePickerView", this});
    // Uses close() and not cancel(), so the opener's callback is dropped instead of being called
    // with an empty list.
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &SequencePicker::close);
}

void SequencePicker::open(const Offer &offer, const Done &done)
{
    forget();
    m_offer = offer;
    m_done = done;
    m_open = true;
    setRange({offer.kind, offer.projectID, offer.excluded});
    setPicked({});
    setSearch({});
    listSomewhere();
}

QString SequencePicker::title() const
{
    return !m_offer.title.isEmpty() ? m_offer.title : m_offer.kind == MediaType::audio ? u"Add Sound"_s : u"Add "_s + things();
}

QString SequencePicker::message() const
{
    // Pictures have no standard message, so theirs is empty unless the offer brings one.
    if (!m_offer.message.isEmpty() || m_offer.kind == MediaType::image)
        return m_offer.message;
    return m_offer.kind == MediaType::video
        ? u"Choose clips in the order they should play. They are added after the clips already in the sequence."_s
        : u"Choose sounds to lay under the clips. Each starts where the last one ends; drag it along the sequence to move it."_s;
}

QString SequencePicker::status() const
{
    return canAdd() ? u"%1 chosen"_s.arg(picked().size()) : u"Click to choose."_s;
}

QString SequencePicker::actionTitle() const
{
    if (!m_offer.actionTitle.isEmpty())
        return m_offer.actionTitle;
    return canAdd() ? u"Add %1"_s.arg(picked().size()) : u"Add"_s;
}

QString SequencePicker::reason() const
{
    if (!search().isEmpty())
        return u"Nothing matches."_s;
    return isEverywhere() ? u"There are no %1 in this workspace yet."_s.arg(things().toLower())
                          : u"There are none in this project. Choose All %1 to look everywhere."_s.arg(things());
}

QStringList SequencePicker::details(const Asset &item) const
{
    const Generation *made = m_shell.store.tables().generationIndex.first(item.id);
    QStringList parts;
    if (made && !made->isImported())
        parts.append(m_shell.catalog.displayName(made->model));
    else if (item.sourceTypeRaw == rawText(AssetSourceType::imported))
        parts.append(u"Imported"_s);
    if (item.duration)
        parts.append(playedClock(*item.duration));
    return parts;
}

void SequencePicker::pick(const QUuid &id)
{
    // With a single choice, another item replaces the earlier one. An item that is already picked
    // leaves the list as it is for the base class.
    if (m_offer.single && !picked().contains(id))
        setPicked({});
    ItemPicker::pick(id);
}

void SequencePicker::add()
{
    if (!canAdd())
        return;
    QList<QUuid> ids = picked();
    // If all the picked items are gone by now, the opener gets an empty list, just as after
    // Cancel.
    ids.removeIf([this](const QUuid &id) { return !m_shell.store.tables().assets.record(id); });
    finish(ids);
}

void SequencePicker::cancel()
{
    finish({});
}

void SequencePicker::finish(const QList<QUuid> &ids)
{
    // Taken out first because close() clears m_done. The callback runs last, so it can open the
    // sheet again without having that closed.
    const Done done = std::exchange(m_done, {});
    close();
    if (done) // a second click comes too late
        done(ids);
}

void SequencePicker::close()
{
    stop();
    m_done = {};
    m_open = false;
    Q_EMIT changed();
}

void SequencePicker::faded()
{
    // The sheet may have been opened again before the old one was out of sight; forgetting would
    // then hit the new selection.
    if (!m_open)
        forget();
}
