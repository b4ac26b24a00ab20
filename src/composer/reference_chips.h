/*
 * A list model for QML whose rows are copies of what the request and the library said last. The
 * public side reads those copies or builds a menu; the private side makes them anew and edits the
 * request. Store and state are held by reference and have to outlive the model.
 */
#pragma once

#include "composer/composer_state.h"
#include "markup/markup_editor_view_model.h"
#include "store/library_store.h"
#include "ui/choice.h"

#include <QAbstractListModel>
#include <QUrl>

// The images attached to the prompt, in the order in which models get them. One that has left the library is passed over.
class ReferenceChips : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has them.")

public:
    // Begins at Qt::UserRole to keep clear of Qt's own roles. A new role needs a case in data()
    // and a name in roleNames().
    enum Role { AssetID = Qt::UserRole, Thumbnail, Title, Detail, Marked };

    ReferenceChips(const Shell &shell, ComposerState &state);

    // A list has no rows below its rows.
    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_chips.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    Q_INVOKABLE QList<Choice> menu(const QUuid &assetID);

private:
    struct Chip {
        QUuid assetID;
        QUrl thumbnail;
        QString title;
        QString detail;
        bool marked = false;
        // refresh() compares whole chips to find the rows to announce, so a new field takes part
        // by itself.
        bool operator==(const Chip &) const = default;
    };
    QList<Chip> chips() const;
    void refresh();
    QList<Choice> markChoices(const QUuid &assetID);
    void markUp(const QUuid &assetID);
    void move(const QUuid &assetID, int places);
    void remove(const QUuid &assetID);

    const LibraryStore &m_store;
    ComposerState &m_state;
    // What the views have been told; changed between the begin and end calls of the model, or
    // followed by dataChanged.
    QList<Chip> m_chips;
    MarkupEditorViewModel m_editor;
};
