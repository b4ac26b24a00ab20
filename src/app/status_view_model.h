#pragma once

#include "shell/services.h"

#include <QtQml/qqmlregistration.h>

class GalleryModel;
class SheetBrowserViewModel;
class WorkFromItem;

// What the strip below the gallery tells: what is shown or selected, and what is running.
class StatusViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString fileName READ fileName NOTIFY changed) // names the item that is shown full size, if any
    Q_PROPERTY(bool usableAsReference READ isUsableAsReference NOTIFY changed)
    Q_PROPERTY(QString count READ count NOTIFY changed)          // how many items are selected, or else shown
    Q_PROPERTY(bool comparable READ isComparable NOTIFY changed) // the selected items
    Q_PROPERTY(bool importing READ importing NOTIFY workChanged)
    Q_PROPERTY(QString work READ work NOTIFY workChanged) // tells what work is running

public:
    StatusViewModel(Services &services, const GalleryModel &items, WorkFromItem &work, SheetBrowserViewModel &sheets);

    QString fileName() const;
    bool isUsableAsReference() const;
    QString count() const;
    bool isComparable() const;
    bool importing() const { return m_services.store.importing(); }
    QString work() const;

    Q_INVOKABLE void useAsReference();
    Q_INVOKABLE void compare();
    Q_INVOKABLE void revealFile();

Q_SIGNALS:
    void changed();
    void workChanged();

private:
    const Asset *shown() const;

    Services &m_services;
    const GalleryModel &m_items;
    WorkFromItem &m_work;
    SheetBrowserViewModel &m_sheets;
};
