#pragma once

#include "billing/billing_state.h"
#include "gallery/gallery_cells.h"
#include "model/generation_details.h"
#include "shell/shell.h"
#include "store/library_store.h"

// What the inspector is about: a job whose card has the focus or that is open, else the one selected item, or neither. What the
// sections need of the item is looked up once after each change, however many ask. A hidden column is about nothing.
class Inspected : public QObject {
    Q_OBJECT

public:
    Inspected(const Shell &shell, const BillingState &billing, GalleryCells &cells);

    const GenerationJob *job() const;
    const Asset *asset() const; // null while a job, nothing or several items are inspected
    QUuid assetID() const { return m_assetID; }
    QString noun() const { return nounOf(asset() ? asset()->type() : MediaType::image); }
    int selected() const { return m_selected; }
    const Generation *generation() const;     // how the item was made; null for one from outside
    const GenerationDetails &details() const; // what that record tells; empty without one

    bool isVisible() const; // whether the window has the column now
    void setVisible(bool visible);
    // While somebody types in the column, or has a panel open there, it stays with its item when a result arrives in the window.
    void setTyping(bool typing);

    // Whether costs may be told in dollars.
    bool ownKeyAllowed() const { return m_billing.ownKeyAllowed(); }

Q_SIGNALS:
    void visibleChanged();
    void leaving();  // another item is about to be shown: what was typed for this one must be kept now
    void switched(); // another item, or job, is shown
    void changed();  // the library has changed what is known of it; also after each switch

private:
    void update();
    bool isHeld() const;

    const Shell &m_shell;
    const BillingState &m_billing;
    GalleryCells &m_cells;
    bool m_wanted = true;
    bool m_typing = false;
    QUuid m_jobID;
    QUuid m_assetID;
    int m_selected = 0;
    mutable std::optional<GenerationDetails> m_details;
};
