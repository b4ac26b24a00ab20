#pragma once

#include "model/collections.h"

#include <QObject>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

class FalCatalog;
class Library;

// A contact sheet at a glance.
struct SheetCard {
    Q_GADGET
    QML_VALUE_TYPE(sheetCard)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString outputs MEMBER outputs)
    Q_PROPERTY(QString models MEMBER models)
    Q_PROPERTY(QString place MEMBER place)
    Q_PROPERTY(QString date MEMBER date)
    Q_PROPERTY(bool generating MEMBER generating)
    Q_PROPERTY(bool needsAttention MEMBER needsAttention)
    Q_PROPERTY(bool trashed MEMBER trashed)
    Q_PROPERTY(QList<QUrl> pictures MEMBER pictures)
    Q_PROPERTY(QList<QString> types MEMBER types)

public:
    QUuid id;
    QString title;
    QString outputs; // "3 outputs"
    QString models;  // the names of those that took part
    QString place;   // its project, and the outputs again
    QString date;
    bool generating = false;     // a job of its comparison waits or runs
    bool needsAttention = false; // none does, but one has failed or was cancelled
    bool trashed = false;
    QList<QUrl> pictures; // thumbnails; empty for an item without one
    QStringList types;    // "image", "video" or "audio" for each

    SheetCard() = default;
    SheetCard(const Library &library, const FalCatalog &catalog, const ContactSheet &sheet);
};
