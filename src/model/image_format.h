#pragma once

#include "model/fal_model.h"

// One of the output sizes that the application offers.
struct ImageFormat {
    QString size; // "1536x864"
    QString name;
    QString ratio; // "16:9"
    bool supportsOpenAI = false;
    bool operator==(const ImageFormat &) const = default;

    // All formats, in order of preference.
    static const QList<ImageFormat> &all();
    static const ImageFormat *find(const QString &size); // null for any other size
    // The one nearest in shape to a picture of that size among those that all the models take, or null.
    static const ImageFormat *closest(qint64 width, qint64 height, const QList<ModelOption> &models);
};

// The width of "1536x1024", or of "3:2", as a share of its height; none for "auto" and the like.
std::optional<double> shapeOf(const QString &size, QChar between = u'x');
