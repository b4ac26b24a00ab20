#pragma once

#include "references/mentions.h"

#include <QAbstractListModel>

class QFont;

// The rows of an @ menu.
class MentionRows : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT

public:
    Q_INVOKABLE void offer(const Mentions *mentions);  // what can be mentioned now
    Q_INVOKABLE qreal widest(const QFont &font) const; // the width of all titles, with the pictures before them
    Q_INVOKABLE bool canChoose(int row) const { return at(row).enabled(); }
    Q_INVOKABLE int next(int row, int step) const; // the next one to choose in this direction, or else the row itself
    Q_INVOKABLE Mention at(int row) const { return m_rows.value(row); }

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_rows.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override
    {
        return {{Row, "row"}, {Title, "title"}, {Entry, "entry"}, {Heading, "heading"}};
    }

private:
    enum Role { Row = Qt::UserRole, Title, Entry, Heading };

    QList<Mention> m_rows;
};
