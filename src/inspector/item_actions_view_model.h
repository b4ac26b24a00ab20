#pragma once

#include "inspector/inspected.h"
#include "media/timeline.h"
#include "shell/item_actions.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

class Video;

// What can be done with the inspected item: all that features offer for it, and the frames that are saved here.
class ItemActionsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed)    // not for items in the Trash
    Q_PROPERTY(bool saving READ isSaving NOTIFY changed)      // a frame of this clip
    Q_PROPERTY(QString note READ note NOTIFY changed)         // where the frame went
    Q_PROPERTY(QAbstractItemModel *tools READ tools CONSTANT) // ActionButton
    Q_PROPERTY(QAbstractItemModel *links READ links CONSTANT) // ActionButton
    Q_PROPERTY(ActionPanels *panels READ panels CONSTANT)

public:
    ItemActionsViewModel(const Shell &shell, Inspected &inspected, Video &video);

    bool isOffered() const;
    bool isSaving() const { return m_saving.contains(m_inspected.assetID()); }
    QString note() const { return m_notes.value(m_inspected.assetID()); }
    QAbstractItemModel *tools() { return &m_tools; }
    QAbstractItemModel *links() { return &m_links; }
    ActionPanels *panels() const { return &m_shell.itemActions.panels(); }

    Q_INVOKABLE QList<Choice> press(const ActionButton &button); // returns the choices that it opens, if any

Q_SIGNALS:
    void changed();

private:
    void update();
    QList<ActionButton> buttons(ActionPlace place) const;
    void saveFrame(const QUuid &clipID, ClipFrame which);
    QCoro::Task<> extractFrame(QUuid clipID, ClipFrame which);

    const Shell &m_shell;
    Inspected &m_inspected;
    Video &m_video;
    ValueList<ActionButton> m_tools;
    ValueList<ActionButton> m_links;
    QSet<QUuid> m_saving;          // the clips of which a frame is being saved
    QHash<QUuid, QString> m_notes; // by clip
};
