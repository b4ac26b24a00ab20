#pragma once

#include "store/gallery_filter.h"
#include "ui/choice.h"
#include "ui/choice_chip.h"

class WorkspaceState;

// One row of the filter panel.
struct FilterChips {
    Q_GADGET
    QML_VALUE_TYPE(filterChips)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QList<ChipChoice> choices READ below)

public:
    QString title;
    QList<ChipChoice> choices; // the first choice lets every item pass

    QList<ChipChoice> below() const { return choices; }
};

// What the window says and offers of the gallery's filters and order.
class FilterViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QList<FilterChips> rows READ rows CONSTANT)
    Q_PROPERTY(QStringList selections READ selections NOTIFY changed) // the chosen value of each row
    Q_PROPERTY(bool favoritesOnly READ favoritesOnly WRITE setFavoritesOnly NOTIFY changed)
    Q_PROPERTY(QList<Choice> active READ active NOTIFY changed) // the filters in force; choosing one clears it
    Q_PROPERTY(QString sortTitle READ sortTitle NOTIFY changed)
    Q_PROPERTY(bool sorted READ isSorted NOTIFY changed)

public:
    explicit FilterViewModel(WorkspaceState &state);

    static QList<FilterChips> rows();
    QStringList selections() const;
    Q_INVOKABLE void choose(int row, const QString &value);
    bool favoritesOnly() const;
    void setFavoritesOnly(bool only);
    Q_INVOKABLE void reset();

    const QList<Choice> &active() const { return m_active; }
    Q_INVOKABLE void clearAll(); // clears all filters and returns to the gallery

    QString sortTitle() const;
    bool isSorted() const; // whether the order isn't the usual one
    Q_INVOKABLE QList<Choice> sorts();
    void setCreditsKnown(bool known); // without a gateway no order is named after them

Q_SIGNALS:
    void changed();

private:
    template<class Change>
    void change(Change change);
    void update();
    QString titleOf(GallerySort sort) const;

    WorkspaceState &m_state;
    QList<Choice> m_active;
    bool m_creditsKnown = true;
};
