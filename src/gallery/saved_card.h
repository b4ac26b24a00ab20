#pragma once

#include <QObject>
#include <QUrl>
#include <QUuid>
#include <QtQml/qqmlregistration.h>

// Something that was made of items and is kept, such as a contact sheet, at a glance.
struct SavedCard {
    Q_GADGET
    QML_VALUE_TYPE(savedCard)
    Q_PROPERTY(QString kind MEMBER kind)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString size MEMBER size)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QStringList details MEMBER details)
    Q_PROPERTY(QString date MEMBER date)
    Q_PROPERTY(bool generating MEMBER generating)
    Q_PROPERTY(bool needsAttention MEMBER needsAttention)
    Q_PROPERTY(bool trashed MEMBER trashed)
    Q_PROPERTY(QList<QUrl> pictures MEMBER pictures)
    Q_PROPERTY(QList<QString> types MEMBER types)
    Q_PROPERTY(bool inRow MEMBER inRow)

public:
    QUuid id;
    QString kind; // "CONTACT SHEET"
    QString symbol;
    QString size; // "3 outputs"
    QString title;
    QStringList details; // its project, say
    QString date;
    bool generating = false;     // jobs work on it, so it can't be deleted
    bool needsAttention = false; // none does, but one has failed or was cancelled
    bool trashed = false;
    QList<QUrl> pictures; // thumbnails; empty for an item without one
    QStringList types;    // "image", "video" or "audio" for each
    bool inRow = false;   // the pictures stand in one row, since that is their order
};
