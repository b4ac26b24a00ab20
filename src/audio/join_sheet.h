#pragma once

#include "media/timeline.h"
#include "model/asset.h"
#include "shell/tool_sheet.h"
#include "ui/value_list.h"

#include <stop_token>

class BillingState;
struct Changes;

// One item of a join, as its list shows it.
struct JoinRow {
    Q_GADGET
    QML_VALUE_TYPE(joinRow)
    Q_PROPERTY(QVariant id READ variantID) // QML knows no UUID
    Q_PROPERTY(int place MEMBER place)
    Q_PROPERTY(bool last MEMBER last)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString length MEMBER length)
    Q_PROPERTY(QString continues MEMBER continues)
    Q_PROPERTY(QString mediaType MEMBER mediaType)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(bool playing MEMBER playing)

public:
    QUuid id;
    int place = 1; // in the join, from 1
    bool last = false;
    QString name;
    QString length;    // "12.0 s"; empty until it is known
    QString continues; // which item it carries on, if it does
    QString mediaType;
    QUrl thumbnail;
    bool playing = false;

    QVariant variantID() const { return id; }
    bool operator==(const JoinRow &) const = default;
};

// A sheet in which clips or sounds are put in order, to be joined. What leaves the library leaves the list, too.
class JoinSheet : public ToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Clips and sounds have their own.")
    Q_PROPERTY(QAbstractItemModel *items READ items CONSTANT) // JoinRow
    Q_PROPERTY(int fewest READ fewest CONSTANT)
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(QString summary READ summary NOTIFY changed)
    Q_PROPERTY(bool possible READ isPossible NOTIFY changed)

public:
    QAbstractItemModel *items() { return &m_rows; }
    int fewest() const { return m_fewest; } // how many items the user must leave in the list
    int count() const { return int(m_ids.size()); }
    QString summary() const; // "3 sounds · about 12.0 seconds"
    bool isPossible() const { return count() > 1 && !busy() && isOpen(); }

    Q_INVOKABLE void moveEarlier(const QUuid &id) { exchange(int(m_ids.indexOf(id)) - 1); }
    Q_INVOKABLE void moveLater(const QUuid &id) { exchange(int(m_ids.indexOf(id))); }
    Q_INVOKABLE virtual void leaveOut(const QUuid &id);
    Q_INVOKABLE virtual void join() = 0;

Q_SIGNALS:
    void changed();

protected:
    JoinSheet(const Shell &shell, const BillingState &billing, MediaType type, int fewest);
    ~JoinSheet() override;

    const QList<QUuid> &ids() const { return m_ids; }
    void append(const QList<QUuid> &ids);
    std::optional<double> length(const QUuid &id) const; // in seconds; none until it is known
    const QList<JoinRow> &rows() const { return m_rows.values(); }
    QList<double> lengths() const;    // of the whole list, with 0 for those that aren't known
    virtual double total() const = 0; // how long the joined item will be
    virtual void describe(JoinRow &row, const Asset &asset) const = 0;
    void update(); // call it when the rows have other texts

    const BillingState &m_billing;

private:
    void exchange(int first);
    void follow(const Changes &changes);
    QCoro::Task<> measure(QUuid id, QFuture<MediaFacts> probing);

    const MediaType m_type;
    const int m_fewest;
    QList<QUuid> m_ids;
    QHash<QUuid, double> m_lengths;
    ValueList<JoinRow> m_rows;
    std::stop_source m_stop;
};
