#pragma once

#include "app/services.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QUrl>

// Asks the user where a copy of the workspace should go, and tells how far it is.
class BackupPanel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool possible READ isPossible NOTIFY possibleChanged)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged) // to 1; 0 while the workspace is measured

public:
    explicit BackupPanel(Services &services);

    bool isPossible() const;
    Choice command(); // for menus
    Q_INVOKABLE void backUpPanel() { Q_EMIT folderAsked(); }
    Q_INVOKABLE void backUp(const QUrl &destination); // busy until it ends

    double progress() const { return m_services.backup.progress(); }
    Q_INVOKABLE void cancel() { m_services.backup.cancel(); }

Q_SIGNALS:
    void possibleChanged();
    void progressChanged();
    void folderAsked(); // answered by backUp()

private:
    Services &m_services;
};
