#pragma once

#include "store/workspace_state.h"

#include <QtQml/qqmlregistration.h>

// The search field, which searches what the window shows.
class SearchViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY changed)
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY changed)
    // Among the references of a project the user can also have the global ones.
    Q_PROPERTY(bool globalOffered READ globalOffered NOTIFY changed)
    Q_PROPERTY(bool includeGlobal READ includeGlobal WRITE setIncludeGlobal NOTIFY changed)

public:
    explicit SearchViewModel(WorkspaceState &state);

    const QString &text() const;
    void setText(const QString &text);
    QString placeholder() const;
    bool globalOffered() const { return m_state.mode().kind == WorkspaceMode::projectReferences; }
    bool includeGlobal() const { return m_state.includeGlobalReferences(); }
    void setIncludeGlobal(bool include) { m_state.setIncludeGlobalReferences(include); }
    Q_INVOKABLE void begin(); // the user is about to type

Q_SIGNALS:
    void changed();

private:
    WorkspaceState &m_state;
};
