#pragma once

#include "shell/shell.h"
#include "store/library_store.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>

// What the card of one item on a contact sheet shows.
struct ComparedAsset {
    Q_GADGET
    QML_VALUE_TYPE(comparedAsset)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QUrl url MEMBER url)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(QString type MEMBER type)
    Q_PROPERTY(bool clip READ isClip)
    Q_PROPERTY(bool favorite MEMBER favorite)
    Q_PROPERTY(int rating MEMBER rating)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(QString pixels MEMBER pixels)
    Q_PROPERTY(bool generated MEMBER generated)
    Q_PROPERTY(QString prompt MEMBER prompt)
    Q_PROPERTY(QString payer MEMBER payer)
    Q_PROPERTY(QString cost MEMBER cost)
    Q_PROPERTY(QString costNote MEMBER costNote)

public:
    ComparedAsset() = default;
    ComparedAsset(const Shell &shell, const Asset &asset, bool ownKeyAllowed);

    bool isClip() const { return type == rawText(MediaType::video); }
    bool operator==(const ComparedAsset &) const = default;

    QString title; // the camera angle, or else the model
    QUrl url;
    QUrl thumbnail;
    QString type; // "image", "video" or "audio"
    bool favorite = false;
    int rating = 0;
    QString status;
    QString pixels;         // "1024 × 768"; empty for a sound
    double shape = 0;       // width by height, or 0 if that isn't known
    bool generated = false; // else nothing is known of how it was made, and the prompt is the name of its file
    QString prompt;
    QString payer;
    QString cost;
    QString costNote;
};
