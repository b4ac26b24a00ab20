#pragma once

#include "shell/media_item.h"
#include "shell/shell.h"
#include "ui/view_model.h"

// What the window asks before it changes items of the library, and the quick look at one of them.
class ItemDialogsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool renaming READ isRenaming NOTIFY renamingChanged)
    Q_PROPERTY(QString name READ name NOTIFY renamingChanged) // the present name of the item that is being renamed
    Q_PROPERTY(MediaItem preview READ preview NOTIFY previewChanged)

public:
    explicit ItemDialogsViewModel(const Shell &shell);

    void askTrash(); // asks whether the selected items go to the Trash

    void askRename(const QUuid &id);
    Q_INVOKABLE void rename(const QString &name); // an empty name leaves the item as it is
    Q_INVOKABLE void cancelRename();
    bool isRenaming() const { return !m_renamed.isNull(); }
    const QString &name() const { return m_name; }

    void showPreview(const QUuid &id);
    Q_INVOKABLE void closePreview();
    const MediaItem &preview() const { return m_preview; }

Q_SIGNALS:
    void renamingChanged();
    void previewChanged();

private:
    void askRestore();

    const Shell &m_shell;
    QUuid m_renamed;
    QString m_name;
    MediaItem m_preview;
};
