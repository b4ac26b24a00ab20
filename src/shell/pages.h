#pragma once

#include "store/library_store.h"
#include "store/workspace_state.h"
#include "ui/choice.h"

#include <QUrl>

#include <map>

// A QML file, and the view model that it gets as its property `view`.
struct Page {
    Q_GADGET
    QML_VALUE_TYPE(page)
    Q_PROPERTY(QUrl file READ url)
    Q_PROPERTY(QObject *view MEMBER view)

public:
    const char *file = ""; // with its module, without the extension: "Gallery/GalleryView"
    QObject *view = nullptr;

    bool operator==(const Page &other) const { return view == other.view && qstrcmp(file, other.file) == 0; }
    QUrl url() const { return QUrl(u"qrc:/Pelora/%1.qml"_s.arg(QLatin1String(file))); }
};

// Pages of which one is shown at a time, by a `PageStack`. All are added before that is made.
class Pages : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The windows have theirs.")
    Q_PROPERTY(QList<Page> pages READ pages CONSTANT)
    Q_PROPERTY(int current READ current NOTIFY changed) // the index of the page that is shown, or -1

public:
    virtual QList<Page> pages() const = 0;
    virtual int current() const = 0;

Q_SIGNALS:
    void changed();
};

// What is searched for on a page that doesn't share the gallery's search. It stays while other pages show, and ends with the
// workspace.
class PageSearch : public QObject {
    Q_OBJECT

public:
    explicit PageSearch(const LibraryStore &store);

    const QString &text() const { return m_text; }
    void setText(const QString &text);

Q_SIGNALS:
    void changed();

private:
    QString m_text;
};

// What the middle of the library window shows in one of its modes, and what the frame around it shows meanwhile.
struct CentralPage {
    // Leads to the page from the top of the window.
    struct Tab {
        int rank = 0; // the tab with the lowest rank stands first
        const char *symbol = "";
        QString keys = {};                  // a tab with a shortcut is in the menu, too
        std::function<bool()> offered = {}; // always, without one; a tab that is lit stays in any case
    };
    // Leads to the page from the sidebar, where it stands among the places.
    struct Row {
        int rank = 0; // among the pages there
        const char *symbol = "";
        std::function<int()> count = {}; // a figure beside it, of running jobs say; 0 isn't shown
    };
    struct Search {
        QString placeholder = {};   // without one, searching leads from the page to the gallery's results
        PageSearch *text = nullptr; // none: the text that the gallery is searched for, too
        bool offered = true;
    };

    WorkspaceMode::Kind mode;
    Page page; // modes with the same one share it
    std::optional<Tab> tab = {};
    std::function<WorkspaceMode::Kind()> under = {}; // the mode whose tab is lit, if that isn't its own
    std::optional<Row> row = {};
    Page button = {};                      // leads to it from the top of the window, with a look of its own
    QString title = {};                    // at the top of the window, instead of the place's name
    bool everywhere = false;               // it is the same in every place, so no place is lit in the sidebar
    std::function<bool()> listsPlace = {}; // for a list of what a place holds: whether that list can be shown in this place
    bool keepsSelection = true;            // when a tab or row leads to it
    Search search = {};
    Page controls = {};         // beside the search field
    QList<Choice> actions = {}; // the buttons at the end of that row
    Page strip = {};            // stands in the strip below, in place of what that tells of items
    bool inspector = true;      // may stand beside it
};

// The pages in the middle of the library window, to which features add theirs.
class CentralPages : public Pages {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has them.")
    Q_PROPERTY(QList<Page> buttons READ buttons CONSTANT)
    Q_PROPERTY(Page controls READ controls NOTIFY changed)
    Q_PROPERTY(QList<Choice> actions READ actions NOTIFY changed)
    Q_PROPERTY(Page strip READ strip NOTIFY changed)

public:
    explicit CentralPages(WorkspaceState &state);

    void add(const CentralPage &page);
    bool offers(WorkspaceMode::Kind mode) const { return m_modes.contains(mode); }
    const CentralPage &shown() const { return of(m_state.mode().kind); }
    const CentralPage &lit() const; // the page whose tab is lit, if it has one
    QList<const CentralPage *> tabs() const;
    QList<const CentralPage *> rows() const;
    void open(const CentralPage &page);
    // The way to another place, whoever leads there: with all that is there, and with new results going there, too.
    void changeLocation(const Place &location);
    void openSequence(const ClipSequence &sequence); // where it is

    QList<Page> pages() const override { return m_pages; }
    int current() const override;
    QList<Page> buttons() const;
    const Page &controls() const { return shown().controls; }
    const QList<Choice> &actions() const { return shown().actions; }
    const Page &strip() const { return shown().strip; }

Q_SIGNALS:
    void searchChanged(); // the text of a page with a search of its own has changed
    void locationChanged(const Place &location);

private:
    const CentralPage &of(WorkspaceMode::Kind mode) const; // an empty one if nobody has added it

    WorkspaceState &m_state;
    QList<Page> m_pages;
    std::map<WorkspaceMode::Kind, CentralPage> m_modes;
};

// The tabs of the settings window.
class SettingsTabs : public Pages {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The settings window has one.")
    Q_PROPERTY(QList<Choice> tabs READ tabs NOTIFY changed)

public:
    struct Tab {
        int rank = 0; // the tab with the lowest rank stands first
        QString title;
        QString symbol;
        Page page;
        bool offered = true;
    };
    void add(const Tab &tab);
    void setOffered(const QString &title, bool offered);
    Q_INVOKABLE void show(const QString &title = {}); // opens the window, at this tab or where it was

    QList<Choice> tabs();
    QList<Page> pages() const override;
    int current() const override; // the first tab while the chosen one isn't offered

Q_SIGNALS:
    void asked();

private:
    QList<Tab> m_tabs;
    QString m_chosen;
};
