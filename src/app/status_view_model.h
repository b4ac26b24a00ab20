#pragma once

#include "shell/item_actions.h"
#include "shell/shell.h"
#include "ui/value_list.h"

#include <QtQml/qqmlregistration.h>

class GalleryModel;

// What the strip below the gallery tells: what is shown or selected, what can be done with it, and what is running.
class StatusViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString fileName READ fileName NOTIFY changed)     // names the item that is shown full size, if any
    Q_PROPERTY(QString count READ count NOTIFY changed)           // how many items are selected, or else shown
    Q_PROPERTY(QAbstractItemModel *actions READ actions CONSTANT) // ActionButton; for these items
    Q_PROPERTY(bool copying READ copying NOTIFY workChanged)      // files come in or go out
    Q_PROPERTY(QString work READ work NOTIFY workChanged)         // tells what work is running

public:
    StatusViewModel(const Shell &shell, const GalleryModel &items);

    QString fileName() const;
    QString count() const;
    QAbstractItemModel *actions() { return &m_actions; }
    bool copying() const { return m_shell.store.importing() || m_shell.store.exporting(); }
    QString work() const;

    Q_INVOKABLE QList<Choice> press(const ActionButton &button); // returns the choices that it opens, if any

Q_SIGNALS:
    void changed();
    void workChanged();

private:
    void update();
    const Asset *shown() const;

    const Shell &m_shell;
    const GalleryModel &m_items;
    qsizetype m_selected = 0;
    bool m_exporting = false;
    ValueList<ActionButton> m_actions;
};
