#pragma once

#include "inspector/inspected.h"
#include "ui/choice.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

class BillingState;
class Composer;
class Video;

// A way from the inspected item to a sheet, the prompt bar or the saved references. Following it changes nothing yet.
struct ItemLink {
    Q_GADGET
    QML_VALUE_TYPE(itemLink)
    Q_PROPERTY(int kind MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(bool enabled MEMBER enabled)

public:
    enum Kind { AddToClip, Trim, Join, UseAsReference, EditReference, SaveAsReference, ReuseSettings };
    int id = 0;
    QString title;
    QString symbol;
    QString tip;
    bool enabled = true;
    bool operator==(const ItemLink &) const = default;
};

// What can be made from the inspected item. Further actions for pictures, clips and sounds belong here.
class ItemActionsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed) // not for items in the Trash
    Q_PROPERTY(bool clip READ isClip NOTIFY changed)
    Q_PROPERTY(bool saving READ isSaving NOTIFY changed) // a frame of this clip
    Q_PROPERTY(QString note READ note NOTIFY changed)    // where the frame went
    Q_PROPERTY(QString lineageTip READ lineageTip NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *tools READ tools CONSTANT) // ItemLink; these open the sheets for clips and sounds
    Q_PROPERTY(QAbstractItemModel *links READ links CONSTANT) // ItemLink

public:
    ItemActionsViewModel(const Shell &shell, const BillingState &billing, Inspected &inspected, Composer &composer, Video &video);

    bool isOffered() const;
    bool isClip() const;
    bool isSaving() const { return m_saving.contains(m_inspected.assetID()); }
    QString note() const { return m_notes.value(m_inspected.assetID()); }
    QString lineageTip() const;
    QAbstractItemModel *tools() { return &m_tools; }
    QAbstractItemModel *links() { return &m_links; }

    Q_INVOKABLE QList<Choice> frames(); // which frame to save
    // Follows a link, or returns the choices that it opens.
    Q_INVOKABLE QList<Choice> follow(int link);

Q_SIGNALS:
    void changed();

private:
    void update();
    QList<ItemLink> findTools() const;
    QList<ItemLink> findLinks() const;
    void saveFrame(bool last);
    static QCoro::Task<> saveFrame(QPointer<ItemActionsViewModel> self, QUuid clipID, bool last);

    const Shell &m_shell;
    const BillingState &m_billing;
    Inspected &m_inspected;
    Composer &m_composer;
    Video &m_video;
    ValueList<ItemLink> m_tools;
    ValueList<ItemLink> m_links;
    QSet<QUuid> m_saving;          // the clips of which a frame is being saved
    QHash<QUuid, QString> m_notes; // by clip
};
