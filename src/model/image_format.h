#pragma once

#include <QList>
#include <QString>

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
};
