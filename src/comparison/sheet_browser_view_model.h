#pragma once

#include "comparison/sheet_index.h"
#include "gallery/card_browser.h"

// The saved contact sheets of a place, those that a search finds.
class SheetBrowserViewModel : public CardBrowser {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    explicit SheetBrowserViewModel(const Shell &shell);

    // The selected items, newest first, if they can be compared: there are 2 to 8, not counting those in the Trash.
    QList<QUuid> comparable() const;
    void openComparison(); // makes a sheet of them, or shows the saved sheets if they can't be compared

protected:
    QList<QUuid> find(const Place &place, const QString &search) override { return m_index.find(place, search); }
    std::optional<SavedCard> card(const QUuid &id) const override;
    bool follow(const Changes &changes) override { return !m_index.follow(changes).isEmpty(); }
    void forget() override { m_index.clear(); }

    void show(const QUuid &id) override;
    void setTitle(const QUuid &id, const QString &title) override;
    void moveToTrash(const QUuid &id) override;
    void takeFromTrash(const QUuid &id) override;
    void deletePermanently(const QUuid &id) override;

private:
    SheetIndex m_index;
};
