#pragma once

#include <QAbstractListModel>
#include <QUrl>
#include <QUuid>
#include <QtQml/qqmlregistration.h>

#include <functional>

// What a browser shows of one saved reference.
struct SavedReferenceItem {
    Q_GADGET
    QML_VALUE_TYPE(savedReferenceItem)
    Q_PROPERTY(QVariant id READ anyID) // QML knows no UUID
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString mention MEMBER mention)
    Q_PROPERTY(QString count MEMBER count)
    Q_PROPERTY(QString place MEMBER place)
    Q_PROPERTY(QString badge MEMBER badge)
    Q_PROPERTY(QList<QUrl> pictures MEMBER pictures)

public:
    QUuid id;
    QString name;
    QString mention; // "@AnnaLee"
    QString count;   // of its images
    QString place;   // its project, or "Global"
    QString badge;   // marks a global one among those of a project
    QList<QUrl> pictures;

    QVariant anyID() const { return id; }
};

// The lines of a browser of saved references: so many beside each other as fit, each kind of them under a heading. An item is
// only described when its line comes into sight.
class SavedReferenceLines : public QAbstractListModel {
    Q_OBJECT

public:
    struct Line {
        QString heading;     // empty but above the first line of a kind
        qsizetype count = 0; // of all items of that kind, beside the heading
        QList<QUuid> ids;
        bool operator==(const Line &) const = default;
    };
    using Describe = std::function<SavedReferenceItem(const QUuid &id)>;

    explicit SavedReferenceLines(Describe describe)
        : m_describe(std::move(describe))
    {
    }

    const QList<Line> &lines() const { return m_lines; }
    enum class Records { same, changed }; // if they have changed, also items that stay in their places are described again
    void set(const QList<Line> &lines, Records records);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_lines.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Heading, "heading"}, {Count, "count"}, {Items, "items"}}; }

private:
    enum Role { Heading = Qt::UserRole, Count, Items };

    const Describe m_describe;
    QList<Line> m_lines;
};
