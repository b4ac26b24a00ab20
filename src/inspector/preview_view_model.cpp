/*
 * Works out what the head of the inspector shows and watches whether the item's file exists.
 * update() compares the fresh item and making with those held, signals a difference, and then asks
 * for a look at the disk. That look runs on a worker in the coroutine look(), whose answer reaches
 * the view through setMissing().
 */
#include "inspector/preview_view_model.h"

#include "base/task.h"
#include "media/file_news.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"
#include "shell/file_chooser.h"
#include "store/clip_lookups.h"

#include <QFileInfo>
#include <QGuiApplication>

PreviewViewModel::PreviewViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    shell.alerts.follow(*this);
    connect(&inspected, &Inspected::changed, this, &PreviewViewModel::update);
    connect(&shell.catalog, &FalCatalog::changed, this, &PreviewViewModel::update);
    connect(&shell.store, &LibraryStore::originalRestored, this, [this](const QUuid &id) {
        if (id == m_item.id)
            setMissing(false);
    });
    // Whoever deletes or brings back a file does that in another window.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this] { lookForFile(); });
    connect(&FileNews::shared(), &FileNews::diskBack, this, &PreviewViewModel::lookForFile);
}

void PreviewViewModel::update()
{
    const MediaItem item = MediaItem::of(m_shell, m_inspected.assetID());
    const Making making = findMaking();
    // The answer for the last item says nothing about this one, so the new item counts as present
    // until its own look is done.
    if (item.id != m_item.id)
        setMissing(false);
    if (item != m_item || making != m_making) {
        m_item = item;
        m_making = making;
        Q_EMIT changed();
    }
    // Looks even when nothing changed here, since the file may have gone without any change to the
    // item.
    lookForFile();
}

// An item with a generation tells of its model and cost, unless it was imported. Without a
// generation, the sound laid under a clip is told of instead, if there is one. In the other cases
// the result is empty.
PreviewViewModel::Making PreviewViewModel::findMaking() const
{
    const Asset *asset = m_inspected.asset();
    if (!asset)
        return {};
    const bool dollars = m_inspected.ownKeyAllowed();
    if (const Generation *generation = m_inspected.generation()) {
        if (generation->isImported())
            return {};
        const QString model = m_shell.catalog.displayName(generation->model);
        const QString cost = generation->costBrief(dollars);
        return {model, cost, u"What this %1 cost to make. Paid with %2."_s.arg(m_inspected.noun(), generation->paidWith(dollars)),
            u"Made with %1, cost %2"_s.arg(model, cost)};
    }
    const auto sound = soundMaking(m_shell.store.tables(), *asset, m_shell.catalog, dollars);
    if (!sound)
        return {};
    return {u"Sound: "_s + sound->model, sound->cost,
        u"This clip was made on this computer, free, by laying a sound under another clip. The sound cost %1 to "
        "make, and is counted once, on the sound, in the Cost Report."_s.arg(sound->cost),
        u"Sound made with %1, cost %2"_s.arg(sound->model, sound->cost)};
}

void PreviewViewModel::lookForFile()
{
    // While a look is under way this only asks it for another round; otherwise it starts one.
    m_lookAgain = m_looking;
    if (!m_looking)
        look();
}

// A disk may take seconds to answer, so only one look is under way at a time, however fast items pass.
QCoro::Task<> PreviewViewModel::look()
{
    m_looking = true;
    do {
        m_lookAgain = false;
        // Copies go to the worker, because m_item may change while the disk is answering.
        const QUuid id = m_item.id;
        const QString path = m_item.url.toLocalFile();
        // An item that names a file outside of its workspace has no path.
        const QFuture<bool> looking = onWorker([id, path] { return id.isNull() || QFileInfo::exists(path); });
        const bool found = co_await m_whileAlive(looking);
        // An answer for an item that has passed, or one that was overtaken by a newer request, is
        // dropped. The jump goes to the loop's condition: update() asks for a look after it
        // changes m_item, so m_lookAgain is set by then. If the user goes from A to B to C during
        // A's look, the next round looks for C alone.
        if (id != m_item.id || m_lookAgain)
            continue;
        // Told only when a missing file has turned up, not after each look that finds one, so it
        // has to come before the flag is cleared.
        if (m_missing && found)
            FileNews::shared().tell(path);
        setMissing(!found);
    } while (m_lookAgain);
    m_looking = false;
}

void PreviewViewModel::setMissing(bool missing)
{
    if (std::exchange(m_missing, missing) != missing)
        Q_EMIT missingChanged();
}

void PreviewViewModel::relinkOriginal()
{
    // The library and the item are noted when the chooser opens. Passing to another item meanwhile
    // doesn't change which one is relinked, and a weak pointer doesn't keep a closed library
    // alive.
    const std::weak_ptr<Library> library = m_shell.store.library();
    const auto relink = [this, library, id = m_item.id](const QString &file) {
        if (library.lock() != m_shell.store.library())
            return m_shell.alerts.tell(u"Another workspace has been opened meanwhile. Nothing was changed."_s);
        run(m_relinking.relinkOriginal(id, file));
    };
    m_shell.files.chooseFile(
        {.title = u"Choose the missing original. Pelora checks that it is the same file and copies it back into "
                  "the workspace."_s,
            .acceptLabel = u"Relink Original"_s},
        relink);
}
