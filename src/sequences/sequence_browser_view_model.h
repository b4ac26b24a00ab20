#pragma once

#include "gallery/card_browser.h"
#include "sequences/sequence_index.h"

// The sequences and storyboards of a place, those that a search finds.
class SequenceBrowserViewModel : public CardBrowser {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    SequenceBrowserViewModel(const Shell &shell, const std::function<void()> &planStoryboard);

    QList<Choice> makers() override;

protected:
    QList<QUuid> find(const Place &place, const QString &search) override { return m_index.find(place, search); }
    std::optional<SavedCard> card(const QUuid &id) const override;
    bool follow(const Changes &changes) override;
    void forget() override { m_index.clear(); }

    void show(const QUuid &id) override;
    void setTitle(const QUuid &id, const QString &title) override;
    void moveToTrash(const QUuid &id) override;
    void takeFromTrash(const QUuid &id) override;
    void deletePermanently(const QUuid &id) override;

private:
    void create();

    SequenceIndex m_index;
    const std::function<void()> m_planStoryboard;
};
