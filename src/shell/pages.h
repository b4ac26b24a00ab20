#pragma once

#include "store/workspace_state.h"
#include "ui/choice.h"

#include <QUrl>

// A QML file, and the view model that it gets as its property `view`.
struct Page {
    Q_GADGET
    QML_VALUE_TYPE(page)
    Q_PROPERTY(QUrl file READ url)
    Q_PROPERTY(QObject *view MEMBER view)

public:
    const char *file = ""; // with its module, without the extension: "Gallery/GalleryView"
    QObject *view = nullptr;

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

// What the middle of the library window shows in each of its modes.
class CentralPages : public Pages {
    Q_OBJECT

public:
    explicit CentralPages(const WorkspaceState &state);

    void add(const QList<WorkspaceMode::Kind> &modes, const Page &page);
    bool offers(WorkspaceMode::Kind mode) const { return m_indexes.contains(mode); }

    QList<Page> pages() const override { return m_pages; }
    int current() const override { return m_indexes.value(m_state.mode().kind, -1); }

private:
    const WorkspaceState &m_state;
    QList<Page> m_pages;
    QMap<WorkspaceMode::Kind, int> m_indexes;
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
