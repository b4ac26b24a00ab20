#pragma once

#include "gallery/gallery_texts.h"
#include "references/saved_reference_lines.h"
#include "shell/shell.h"
#include "store/saved_references.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QCollatorSortKey>

// Finds saved references, and attaches, edits, moves and deletes them.
class SavedReferenceBrowserViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has them.")
    Q_PROPERTY(QAbstractItemModel *lines READ lines CONSTANT)
    Q_PROPERTY(bool listing MEMBER m_listing WRITE setListing NOTIFY listingChanged) // the browser is in sight
    Q_PROPERTY(int columns MEMBER m_columns WRITE setColumns NOTIFY columnsChanged)
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY searchChanged)
    Q_PROPERTY(bool nothingFound MEMBER m_nothingFound NOTIFY refreshed)
    Q_PROPERTY(QVariant focused READ focused NOTIFY refreshed) // the id of the reference that the keyboard operates

public:
    // Which references are listed: the global ones, or those of a project.
    struct Scope {
        bool ofProject = false;
        std::optional<QUuid> projectID; // none: the window shows no project
        bool withGlobal = false;        // those of a project, and the global ones
        bool operator==(const Scope &) const = default;
    };

    SavedReferenceBrowserViewModel(const Shell &shell, std::function<void(const QUuid &referenceID)> attach);

    QAbstractItemModel *lines() { return &m_lines; }
    void setScope(const Scope &scope);
    const QString &search() const { return m_search; } // as it is typed
    void setSearch(const QString &search);
    void setListing(bool listing);
    void setColumns(int columns);

    Q_INVOKABLE void attach(const QUuid &referenceID) { m_attach(referenceID); }
    Q_INVOKABLE void edit(const QUuid &referenceID);
    Q_INVOKABLE void remove(const QUuid &referenceID); // asks first
    Q_INVOKABLE void add();                            // begins a new one, for the scope that is listed
    Q_INVOKABLE QList<Choice> menu(const QUuid &referenceID);

    QVariant focused() const { return m_focused; }
    Q_INVOKABLE void focus(const QUuid &referenceID);
    Q_INVOKABLE QList<Choice> focusedMenu(); // also brings the reference into sight
    Q_INVOKABLE bool press(int key);         // false for a key that the browser doesn't use

Q_SIGNALS:
    void listingChanged();
    void columnsChanged();
    void searchChanged();
    void refreshed();
    void reached(int line); // this line should be in sight now

private:
    struct Entry {
        QUuid id;
        std::optional<QUuid> projectID;
        int kind;
        QCollatorSortKey order;
        int text; // its row in m_texts
    };
    void prepare();
    using Records = SavedReferenceLines::Records;
    void refresh(Records records = Records::changed);
    bool isListed(const Entry &entry) const;
    SavedReferenceItem describe(const QUuid &referenceID) const;
    QList<Choice> places(const SavedReference &reference);
    const SavedReference *reference(const QUuid &id) const { return m_shell.store.tables().savedReferences.record(id); }
    qsizetype focusedLine() const; // -1 without any references
    void step(qsizetype line, qsizetype column);

    const Shell &m_shell;
    const std::function<void(const QUuid &referenceID)> m_attach;
    std::vector<Entry> m_entries;              // all references by kind, in the order of their names
    GalleryTexts m_texts;                      // what is searched of them
    std::optional<quint64> m_preparedRevision; // none: nothing is prepared yet
    Scope m_scope;
    QString m_search;
    bool m_listing = false;
    int m_columns = 1;
    bool m_nothingFound = false;
    QUuid m_focused;
    SavedReferenceLines m_lines;
};
