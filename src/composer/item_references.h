/*
 * Offers actions on items that lead to saved references, to the composer's attachments and to
 * reused settings. Other code only constructs the object: its private methods are reached through
 * the actions that the constructor registers.
 */
#pragma once

#include "shell/item_actions.h"
#include "shell/shell.h"
#include "ui/view_model.h"

class ReferenceAttachments;
class ReusedSettings;
class WorkFromItem;
struct SavedReference;

// What can be done with an item as a reference, and with the settings that made it.
class ItemReferences : public ViewModel {
    Q_OBJECT

public:
    ItemReferences(const Shell &shell, WorkFromItem &work, ReferenceAttachments &attachments, ReusedSettings &reusedSettings);

private:
    std::optional<Choice> use(const ItemTargets &items);
    std::optional<Choice> edit(const ItemTargets &items);
    std::optional<Choice> save(const ItemTargets &items);
    std::optional<Choice> add(const ItemTargets &items);
    std::optional<Choice> reuse(const ItemTargets &items);
    bool canJoin(const ItemTargets &items) const;
    QString titleOf(const SavedReference &reference) const;

    // All four are borrowed, so they have to outlive this object and the actions it has
    // registered.
    const Shell &m_shell;
    WorkFromItem &m_work;
    ReferenceAttachments &m_attachments;
    ReusedSettings &m_reusedSettings;
};
