#pragma once

#include "shell/shell.h"
#include "ui/choice.h"
#include "ui/view_model.h"

class GalleryModel;
struct Asset;

// What can be done with an item wherever it is shown: give it a heart, stars or a status, and play its sound.
class ItemControls : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    ItemControls(const Shell &shell, const GalleryModel &items);

    Q_INVOKABLE void toggleFavorite(const QUuid &id);
    Q_INVOKABLE void rate(const QUuid &id, int stars); // giving the rating that the item already has clears it
    // Menus for several items
    QList<Choice> ratings(const Asset &clicked, const QList<QUuid> &ids);
    QList<Choice> statuses(const QList<QUuid> &ids);

    // Pauses the sound if it plays. Else it plays it, full size among the items that the gallery shows.
    Q_INVOKABLE void playSound(const QUuid &id);

private:
    const Shell &m_shell;
    const GalleryModel &m_items;
};
