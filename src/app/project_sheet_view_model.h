#pragma once

#include "shell/shell.h"
#include "store/library_store.h"
#include "ui/view_model.h"

class ComposerState;

// The sheet in which the user names a project: a new one, or one that gets another name.
class ProjectSheetViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool open READ isOpen NOTIFY openChanged)
    Q_PROPERTY(QString title READ title NOTIFY openChanged)
    Q_PROPERTY(QString message READ message NOTIFY openChanged)
    Q_PROPERTY(QString action READ action NOTIFY openChanged)
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)
    Q_PROPERTY(bool complete READ isComplete NOTIFY nameChanged)

public:
    ProjectSheetViewModel(const Shell &shell, ComposerState &composer);

    void openForNew();
    void openForRenaming(const QUuid &projectID);
    Q_INVOKABLE void submit(); // creates or renames the project; the sheet stays open when that fails
    Q_INVOKABLE void cancel(); // keeps the name of a new project for the next time

    bool isOpen() const { return m_open; }
    QString title() const;
    QString message() const;
    QString action() const;
    const QString &name() const { return m_renamed ? m_otherName : m_newName; }
    void setName(const QString &name);
    bool isComplete() const { return !name().trimmed().isEmpty(); }

Q_SIGNALS:
    void openChanged();
    void nameChanged();

private:
    void setOpen(bool open);

    const Shell &m_shell;
    ComposerState &m_composer;
    bool m_open = false;
    std::optional<QUuid> m_renamed; // the project that is renamed; none for a new project
    QString m_newName;
    QString m_otherName;
};
