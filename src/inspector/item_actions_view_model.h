#pragma once

#include "inspector/inspected.h"
#include "shell/commands.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

class Video;

// What a feature offers to do with the inspected item.
struct ItemLink {
    Q_GADGET
    QML_VALUE_TYPE(itemLink)
    Q_PROPERTY(QString title MEMBER id)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(bool enabled MEMBER enabled)

public:
    QString id; // its title
    QString symbol;
    QString tip;
    bool enabled = true;
    bool operator==(const ItemLink &) const = default;
};

// What can be done with the inspected item: frames are saved here, all else is offered by its feature (`addForInspected`).
class ItemActionsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed) // not for items in the Trash
    Q_PROPERTY(bool clip READ isClip NOTIFY changed)
    Q_PROPERTY(bool saving READ isSaving NOTIFY changed) // a frame of this clip
    Q_PROPERTY(QString note READ note NOTIFY changed)    // where the frame went
    Q_PROPERTY(QString lineageTip READ lineageTip NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *tools READ tools CONSTANT) // ItemLink
    Q_PROPERTY(QAbstractItemModel *links READ links CONSTANT) // ItemLink

public:
    ItemActionsViewModel(const Shell &shell, Inspected &inspected, Video &video);

    bool isOffered() const;
    bool isClip() const;
    bool isSaving() const { return m_saving.contains(m_inspected.assetID()); }
    QString note() const { return m_notes.value(m_inspected.assetID()); }
    QString lineageTip() const;
    QAbstractItemModel *tools() { return &m_tools; }
    QAbstractItemModel *links() { return &m_links; }

    Q_INVOKABLE QList<Choice> frames(); // which frame to save
    // Does what the link with this title offers, or returns the choices that it opens.
    Q_INVOKABLE QList<Choice> follow(const QString &title);

Q_SIGNALS:
    void changed();

private:
    void update();
    QList<Choice> offers(Commands::Offer offer) const;
    void saveFrame(bool last);
    static QCoro::Task<> saveFrame(QPointer<ItemActionsViewModel> self, QUuid clipID, bool last);

    const Shell &m_shell;
    Inspected &m_inspected;
    Video &m_video;
    ValueList<ItemLink> m_tools;
    ValueList<ItemLink> m_links;
    QSet<QUuid> m_saving;          // the clips of which a frame is being saved
    QHash<QUuid, QString> m_notes; // by clip
};
