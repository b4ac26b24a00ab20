/*
 * Runs a card browser on a library in a folder of the test's own and reads back the cards that it
 * lists. The constructor opens the workspace, sets the mode and then looks at all places; from
 * there a test changes rows in the store or the filter in the shared state, and reads the outcome
 * from the browser's line model.
 */
#pragma once

#include "gallery/card_browser.h"
#include "shell/services.h"
#include "store/store_test.h"

// A page of cards in a new workspace, which lists what lies anywhere.
template<class Browser>
class CardBrowserTest : public testing::Test {
protected:
    // The browser is built before a workspace is open, so it has to pick up workspace, mode and
    // filter from later changes.
    template<class... Arguments>
    explicit CardBrowserTest(WorkspaceMode::Kind mode, const Arguments &...arguments)
        : browser(services.shell, arguments...)
    {
        waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
        services.state.setMode({mode});
        look(Place::all);
    }

    // Value is deduced from the member pointer alone, so the argument may be anything that
    // converts to the field's type.
    template<class Record, class Value>
    void set(const Record *row, Value Record::*member, std::type_identity_t<Value> value)
    {
        store.requireLibrary().edit([&](Edit &edit) { edit.set(row, member, value); });
    }
    const Asset *asset(const QUuid &id) const { return store.tables().assets.record(id); }

    // Replaces the whole filter: whatever else was set goes back to its default.
    void look(const Place &place, const QString &search = {}) { services.state.setFilter({.location = place, .search = search}); }
    QList<SavedCard> cards()
    {
        QList<SavedCard> cards;
        for (int line = 0; line < browser.lines()->rowCount(); ++line)
            cards += browser.lines()->index(line, 0).data(Qt::UserRole).template value<QList<SavedCard>>();
        return cards;
    }
    std::string titles()
    {
        QStringList titles;
        for (const SavedCard &card : cards())
            titles.append(card.title);
        return titles.join(u' ').toStdString();
    }
    std::string titlesAt(const Place &place, const QString &search = {})
    {
        look(place, search);
        return titles();
    }
    // Agrees to what the window asks, if the button says this.
    void agree(const QString &title)
    {
        EXPECT_EQ(services.alerts.question().answers.last().title, title);
        services.alerts.answer(1);
    }

    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    Browser browser;
};
