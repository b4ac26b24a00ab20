#pragma once

#include <QHash>
#include <QMap>
#include <QUuid>

// What a panel was left with, for each item, until the application ends.
class PanelDrafts {
public:
    using Draft = QMap<QString, QString>;

    Draft get(const QString &panel, const QUuid &itemID) const { return m_drafts.value({panel, itemID}); }
    void keep(const QString &panel, const QUuid &itemID, const Draft &draft) { m_drafts.insert({panel, itemID}, draft); }

private:
    QHash<std::pair<QString, QUuid>, Draft> m_drafts;
};
