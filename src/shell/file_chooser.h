#pragma once

#include <QObject>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

#include <functional>

// What the desktop's dialog says and where it starts.
struct FileQuestion {
    Q_GADGET
    QML_VALUE_TYPE(fileQuestion)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString acceptLabel MEMBER acceptLabel)
    Q_PROPERTY(QStringList nameFilters MEMBER nameFilters)
    Q_PROPERTY(QUrl start MEMBER start)
    Q_PROPERTY(QString suffix MEMBER suffix)

public:
    QString title;
    QString acceptLabel;
    QStringList nameFilters; // "Pictures (*.png *.jpg)"
    QUrl start;              // a folder, or the file that is proposed to save under; empty: where the dialog was last
    QString suffix;          // of a file to save, if the user types none
    bool operator==(const FileQuestion &) const = default;
};

// "*.png *.PNG …": what a name filter holds for these extensions.
QString filePatterns(const QStringList &extensions);

// Asks the user for files, a folder, or a name to save under. `then` gets local paths, and isn't called when the user cancels.
// While one dialog is open, other questions only bring that to the front: its answer belongs to whoever opened it.
class FileChooser : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(Asking asking READ asking NOTIFY changed)
    Q_PROPERTY(FileQuestion question READ question NOTIFY changed)

public:
    enum Asking { Nothing, ForFile, ForFiles, ForFolder, ForName };
    Q_ENUM(Asking)

    void chooseFile(const FileQuestion &question, const std::function<void(const QString &)> &then);
    void chooseFiles(const FileQuestion &question, std::function<void(const QStringList &)> then);
    void chooseFolder(const FileQuestion &question, const std::function<void(const QString &)> &then);
    void chooseName(const FileQuestion &question, const std::function<void(const QString &)> &then);

    Asking asking() const { return m_asking; }
    const FileQuestion &question() const { return m_question; }
    Q_INVOKABLE void answer(const QList<QUrl> &chosen); // an empty list means that the user has cancelled

Q_SIGNALS:
    void changed();

private:
    void ask(Asking asking, const FileQuestion &question, std::function<void(const QStringList &)> then);

    Asking m_asking = Nothing;
    FileQuestion m_question;
    std::function<void(const QStringList &)> m_then;
};
