#pragma once

#include "comparison/contact_sheet_workspace_view_model.h"
#include "comparison/sheet_browser_view_model.h"
#include "gallery/gallery.h"
#include "shell/part.h"
#include "shell/shell.h"

struct ItemTargets;

// Items side by side: the sheets that the library keeps, and the one that the window shows.
class ContactSheets : public QObject {
    Q_OBJECT

public:
    ContactSheets(const Shell &shell, const BillingState &billing, Gallery &gallery, Jobs &jobs);

private:
    std::optional<Choice> offerComparison(const ItemTargets &items);

    const Shell &m_shell;
    const BillingState &m_billing;
    Gallery &m_gallery;
    Jobs &m_jobs;
    PART(ContactSheetWorkspaceViewModel, sheet, m_shell, m_billing, m_gallery, m_jobs)
    PART(SheetBrowserViewModel, browser, m_shell)
};
