#pragma once

#include "shell/shell.h"
#include "store/workspace_state.h"

#include <QtQml/qqmlregistration.h>

// The way from what the middle of the window shows full size: back, and to the next item.
class CentralViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool fullSize READ isFullSize NOTIFY changed)
    Q_PROPERTY(QString returnTitle READ returnTitle NOTIFY changed)
    // "2 of 8"; empty when the item isn't among those to step through.
    Q_PROPERTY(QString position READ position NOTIFY changed)
    Q_PROPERTY(bool first READ isFirst NOTIFY changed)
    Q_PROPERTY(bool last READ isLast NOTIFY changed)

public:
    explicit CentralViewModel(const Shell &shell);

    bool isFullSize() const { return m_state.mode().isFullSize(); }
    QString returnTitle() const;
    QString position() const;
    bool isFirst() const { return m_row == 0; }
    bool isLast() const { return m_row == m_state.assetSequence().size() - 1; }

    Q_INVOKABLE void step(int offset);
    Q_INVOKABLE void close();
    Q_INVOKABLE bool press(int key, int modifiers); // returns false for a key that the full-size view doesn't use

Q_SIGNALS:
    void changed();
    void keyboardAsked(); // what is shown now should get the keyboard

private:
    void update();
    bool showsAsset() const { return m_state.mode().isAsset(); }
    void showPasted(const QList<QUuid> &assetIDs);
    void leaveTrashed();

    const Alerts &m_alerts;
    const LibraryStore &m_store;
    WorkspaceState &m_state;
    WorkspaceMode m_opened; // what the user has opened there; else the gallery
    bool m_isLive = false;  // the item that is shown isn't in the Trash
    qsizetype m_row = -1;   // the item's index among those to step through
};
