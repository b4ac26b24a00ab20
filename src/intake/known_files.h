#pragma once

#include "store/library_store.h"

// What a file has to differ from to be new: the contents of all items outside the Trash, wherever they are in the workspace.
class KnownFiles : public QObject {
    Q_OBJECT

public:
    explicit KnownFiles(LibraryStore &store);

    bool contains(const QString &checksum);

    // A copy of what is known at one moment, which workers may use.
    struct List {
        QSet<QString> checksums;
        QSet<qint64> sizes;

        bool contains(const QString &path, const std::stop_token &stop) const; // reads the file only if its size is a known one
    };
    std::shared_ptr<const List> list();

private:
    void follow(const Changes &changes);

    LibraryStore &m_store;
    std::shared_ptr<const List> m_list; // null when the list has to be made anew
    QSet<QString> m_added;              // checksums that came after the list was made
};
