#pragma once

#include <QByteArray>
#include <QJsonObject>
#include <QList>
#include <QString>

#include <functional>

// One file that a model of the stand-in services has made, or what a language model has answered.
struct ModelOutput {
    QByteArray bytes;
    QByteArray contentType; // "image/png", "video/mp4", "audio/mpeg"
    QString label = {};     // names one part of a sound: "vocals"; the "mask" of a picture tells what was found in it
    bool blocked = false;   // the safety check has blocked this output

    static ModelOutput answer(const QString &text) { return {.bytes = text.toUtf8(), .contentType = "text/plain"}; }
    bool isAnswer() const { return contentType == "text/plain"; }
};

// For tests: as many tiny pictures as are asked for, each of one colour.
QList<ModelOutput> plainPictures(const QString &model, const QJsonObject &input);

// For the demo: what this model makes, in small. Landscapes of the shape that is asked for, a slow flight into one, a tune,
// or the answer of the language model.
QList<ModelOutput> pleasantOutputs(const QString &model, const QJsonObject &input);

// The same, but what is made of a picture shows it: larger, cut out, changed or moving. `uploaded` gets the file behind an
// address.
std::function<QList<ModelOutput>(const QString &model, const QJsonObject &input)> pleasantOutputsOf(
    std::function<QByteArray(const QString &address)> uploaded);
