#pragma once

#include "shell/commands.h"
#include "shell/shell.h"
#include "ui/view_model.h"

class ReferenceAttachments;
class ReusedSettings;
class WorkFromItem;
struct SavedReference;

// What the menu of an item offers to do with it as a reference.
class ItemReferences : public ViewModel {
    Q_OBJECT

public:
    ItemReferences(const Shell &shell, WorkFromItem &work, ReferenceAttachments &attachments, ReusedSettings &reusedSettings);

    QList<Choice> edits(const Asset &asset) const; // of the saved references that hold the item, one choice for each

private:
    QList<Choice> links(const Asset &asset);
    QList<Choice> use(const ItemTargets &items);
    QList<Choice> edit(const ItemTargets &items);
    QList<Choice> save(const ItemTargets &items);
    QList<Choice> add(const ItemTargets &items);
    bool canJoin(const ItemTargets &items) const;
    QString titleOf(const SavedReference &reference) const;

    const Shell &m_shell;
    WorkFromItem &m_work;
    ReferenceAttachments &m_attachments;
    ReusedSettings &m_reusedSettings;
};
