#pragma once

#include <QByteArray>
#include <QJsonObject>
#include <QList>

// One file that a model of the stand-in services has made.
struct ModelOutput {
    QByteArray bytes;
    QByteArray contentType; // "image/png", "video/mp4", "audio/mpeg"
    QString label = {};     // names one part of a sound: "vocals"
    bool blocked = false;   // the safety check has blocked this output
};

// For tests: as many tiny pictures as are asked for, each of one colour.
QList<ModelOutput> plainPictures(const QString &model, const QJsonObject &input);

// For the demo: what this model makes, in small. Landscapes of the shape that is asked for, a slow flight into one, or a tune.
QList<ModelOutput> pleasantOutputs(const QString &model, const QJsonObject &input);
