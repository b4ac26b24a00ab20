/*
 * Offers the search field to QML as three properties that share one change signal, each answered
 * from the page that is shown at the moment of the call.
 */
#pragma once

#include "shell/pages.h"

// The search field, which searches what the window shows.
class SearchViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY changed)
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY changed)
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed)

public:
    SearchViewModel(WorkspaceState &state, const CentralPages &pages);

    const QString &text() const;
    void setText(const QString &text);
    QString placeholder() const;
    bool isOffered() const { return search().offered; }
    Q_INVOKABLE void begin(); // the user is about to type

Q_SIGNALS:
    void changed();

private:
    // Looked up anew on each call. A reference kept across a page change could still belong to the
    // earlier page.
    const CentralPage::Search &search() const { return m_pages.shown().search; }

    WorkspaceState &m_state;
    const CentralPages &m_pages;
};
