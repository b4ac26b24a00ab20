/*
 * Makes the shared objects, bundles most of them in `shell` for the features, and leads failures
 * of the settings and the store to the alerts. The thumbnails, workspaces, undo and backup stay
 * out of that bundle.
 */
#include "shell/services.h"

// Members are made in the order of their declaration, whatever the order of this list. A new one
// must be declared below those it takes.
Services::Services(const QString &settingsFolder)
    : settings(settingsFolder)
    , thumbnails(store)
    , workspaces(store, settings)
    , catalog(settings)
    , curation(store)
    , projects(store)
    , savedReferences(store)
    , savedSheets(store)
    , savedSequences(store)
    , undo(store)
    , state(store, settings)
    , import(store)
    , clipboard(store, import)
    , unfinishedPrompt(store)
    , backup(store, thumbnails)
    , alerts(announcer)
    , commands(store)
    , itemActions(store, state, alerts)
    , pages(state)
    , sheets(store)
    , shell{.settings = settings,
          .http = http,
          .catalog = catalog,
          .store = store,
          .curation = curation,
          .projects = projects,
          .savedReferences = savedReferences,
          .savedSheets = savedSheets,
          .savedSequences = savedSequences,
          .import = import,
          .clipboard = clipboard,
          .unfinishedPrompt = unfinishedPrompt,
          .state = state,
          .announcer = announcer,
          .alerts = alerts,
          .bus = bus,
          .files = files,
          .commands = commands,
          .itemActions = itemActions,
          .projectActions = projectActions,
          .pages = pages,
          .settingsTabs = settingsTabs,
          .sheets = sheets}
{
    // Connected only here, when both ends exist. A failure signalled while the members are being
    // made doesn't reach the alerts this way.
    QObject::connect(&settings, &Settings::failed, &alerts, &Alerts::tell);
    QObject::connect(&store, &LibraryStore::failed, &alerts, &Alerts::tell);
    QObject::connect(&store, &LibraryStore::workspaceChanged, &alerts, &Alerts::leaveWorkspace);
}

Services::~Services() = default;
