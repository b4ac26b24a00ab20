#pragma once

#include <QHash>
#include <QMap>
#include <QObject>
#include <QUuid>

// What a panel was left with, for each item, until the application ends.
class PanelDrafts : public QObject {
    Q_OBJECT

public:
    using Draft = QMap<QString, QString>;

    Draft get(const QString &panel, const QUuid &itemID) const { return m_drafts.value({panel, itemID}); }
    void keep(const QString &panel, const QUuid &itemID, const Draft &draft)
    {
        Draft &kept = m_drafts[{panel, itemID}];
        if (std::exchange(kept, draft) != draft)
            Q_EMIT changed(panel, itemID);
    }

Q_SIGNALS:
    void changed(const QString &panel, const QUuid &itemID);

private:
    QHash<std::pair<QString, QUuid>, Draft> m_drafts;
};
