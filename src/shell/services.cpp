#include "shell/services.h"

Services::Services(const QString &settingsFolder)
    : settings(settingsFolder)
    , thumbnails(store)
    , workspaces(store, settings)
    , catalog(settings)
    , curation(store)
    , projects(store)
    , savedReferences(store)
    , savedSheets(store)
    , undo(store)
    , state(store, settings)
    , import(store)
    , clipboard(store, import)
    , unfinishedPrompt(store)
    , backup(store, thumbnails)
    , commands(store)
    , itemActions(store, state, alerts)
    , pages(state)
    , sheets(store)
    , shell{settings, http, catalog, store, curation, projects, savedReferences, savedSheets, import, clipboard, unfinishedPrompt,
          state, alerts, bus, files, commands, itemActions, pages, settingsTabs, sheets}
{
    QObject::connect(&settings, &Settings::failed, &alerts, &Alerts::tell);
    QObject::connect(&store, &LibraryStore::failed, &alerts, &Alerts::tell);
}

Services::~Services() = default;
