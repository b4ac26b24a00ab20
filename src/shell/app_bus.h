#pragma once

#include "model/request.h"

#include <QObject>
#include <QUuid>
#include <QtQml/qqmlregistration.h>

// What menus, buttons and links ask of a part of the application that they don't know. Whoever can do it listens.
class AppBus : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

Q_SIGNALS:
    void peloraImport();      // asks for files to import
    void importFolderAsked(); // asks for a folder of which everything is imported
    void peloraSearch();      // gives the keyboard to the search field
    void peloraWritePrompt(); // gives it to the composer's prompt
    void promptLeft();        // the prompt has been sent, and somebody else may have the keyboard
    // These fill the composer: with the settings that made the item, and perhaps another prompt; with an edit of the picture.
    void reuseAsked(const QUuid &assetID, const QString &prompt = {});
    void editAsked(const QUuid &assetID, const QString &instruction);
    void attachAsked(const QUuid &referenceID); // attaches a saved reference to the prompt
    // These open the sound composer: with these words, unless there are none; with the settings that made a sound.
    void audioAsked(const QString &words = {});
    void audioSettingsAsked(const GenerationRequest &request);
    void exportAsked(const QList<QUuid> &assetIDs); // opens the sheet that saves copies outside of the workspace
};
