#pragma once

#include "intake/folder_watcher.h"
#include "shell/part.h"
#include "shell/shell.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// One watched folder, as the settings show it.
struct WatchedFolderRow {
    Q_GADGET
    QML_VALUE_TYPE(watchedFolderRow)
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString path MEMBER path)
    Q_PROPERTY(QString destination MEMBER destination)
    Q_PROPERTY(QString problem MEMBER problem)

public:
    QUuid id;
    QString name;
    QString path;
    QString destination; // the project that its files go to
    QString problem;     // empty while all is well
    bool operator==(const WatchedFolderRow &) const = default;
};

// The settings for the folders whose new files come into the library by themselves.
class WatchedFoldersViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one.")
    Q_PROPERTY(QList<WatchedFolderRow> rows READ rows NOTIFY changed)
    Q_PROPERTY(QString lastImport READ lastImport NOTIFY changed)
    Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed)

public:
    explicit WatchedFoldersViewModel(const Shell &shell);

    const QList<WatchedFolderRow> &rows() const { return m_rows; }
    QString lastImport() const; // empty until something has come
    bool canAdd() const { return m_shell.store.library() != nullptr; }

    Q_INVOKABLE void add(); // asks for the folder
    Q_INVOKABLE void remove(const QUuid &id) { m_watcher.remove(id); }
    Q_INVOKABLE QList<Choice> destinations(const QUuid &id); // the menu that sets where a folder's files go

    FolderWatcher &watcher() { return m_watcher; }

Q_SIGNALS:
    void changed();

private:
    void update();

    const Shell &m_shell;
    FolderWatcher m_watcher;
    QList<WatchedFolderRow> m_rows;
};
