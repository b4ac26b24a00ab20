#include "inspector/file_facts_view_model.h"

#include "intake/library_clipboard.h"
#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "store/curation.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "ui/file_manager.h"

#include <QLocale>

FileFactsViewModel::FileFactsViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    shell.alerts.follow(*this);
    connect(&inspected, &Inspected::changed, this, &FileFactsViewModel::update);
    connect(&shell.store, &LibraryStore::workChanged, this, &FileFactsViewModel::exportableChanged);
}

void FileFactsViewModel::setOpen(bool open)
{
    if (std::exchange(m_open, open) != open)
        update();
}

void FileFactsViewModel::update()
{
    const Asset *asset = m_inspected.asset();
    const bool shown = m_open && asset;
    m_facts.set(shown ? findFacts() : QList<DetailLine>());
    m_path = shown ? url(m_shell.store.requireLibrary(), *asset).toLocalFile() : QString();
    Q_EMIT changed();
}

static QString sourceText(const Asset &asset, bool byModel)
{
    switch (asset.sourceType()) {
    case AssetSourceType::generated:
        return byModel ? u"Generated"_s : u"Made on this computer"_s;
    case AssetSourceType::imported:
        return u"Imported"_s;
    case AssetSourceType::clipboard:
        break;
    }
    return u"Pasted"_s;
}

QList<DetailLine> FileFactsViewModel::findFacts() const
{
    const Asset &asset = *m_inspected.asset();
    const auto date = [](Date date) { return dateText(date, u"yMMMdjm"_s); };
    QList<DetailLine> facts{{u"Created"_s, date(asset.createdAt)}};
    if (asset.importedAt) {
        facts.append({u"Imported"_s, date(*asset.importedAt)});
        facts.append({u"Original"_s, asset.originalFilename});
    }
    if (asset.checksum)
        facts.append({u"SHA-256"_s, *asset.checksum});
    facts.append({u"Source"_s, sourceText(asset, m_inspected.generation())});
    facts.append({u"Size"_s, QLocale().formattedDataSize(asset.fileSize, 1, QLocale::DataSizeSIFormat)});
    return facts;
}

void FileFactsViewModel::reveal() const
{
    if (const Asset *asset = m_inspected.asset())
        showInFiles(url(m_shell.store.requireLibrary(), *asset).toLocalFile());
}

void FileFactsViewModel::copyPicture()
{
    run(m_shell.clipboard.copyPicture(m_inspected.assetID()));
}

void FileFactsViewModel::exportItem()
{
    if (m_inspected.asset())
        Q_EMIT m_shell.bus.exportAsked({m_inspected.assetID()});
}

QList<Choice> FileFactsViewModel::places()
{
    const Asset *asset = m_inspected.asset();
    if (!asset)
        return {};
    const auto place = [&](const QString &name, std::optional<QUuid> projectID) {
        return Choice{.title = name,
            .action = [=, this, id = asset->id] { run(m_shell.projects.moveItems({id}, projectID)); },
            .enabled = asset->projectID != projectID};
    };
    return projectChoices(m_shell.store.tables(), u"Inbox"_s, Archived::listed, place);
}

void FileFactsViewModel::askTrash()
{
    const auto trash = [this, id = m_inspected.assetID()] { run(m_shell.curation.trash({id})); };
    m_shell.alerts.ask(
        {u"Move this asset to Pelora Trash?"_s, u"The file and its history are retained. You can restore it later."_s,
            {{.title = u"Cancel"_s, .action = [] {}}, {.title = u"Move to Trash"_s, .action = trash, .destructive = true}}});
}

void FileFactsViewModel::restore()
{
    run(m_shell.curation.askRestore({m_inspected.assetID()}));
}
