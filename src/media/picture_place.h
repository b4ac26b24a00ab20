#pragma once

#include <QImage>

#include <stop_token>

// Where a view shows a picture. It is drawn for that place, pixel by pixel, so that the window has nothing left to do but put it
// there.
struct PicturePlace {
    enum Fill {
        Cropped, // fills the place
        Fitted,  // whole, on squares where it can be seen through
        Mounted, // whole, before a dark, blurred copy that fills the place
    };
    Fill fill = Cropped;
    QSize size;      // in pixels
    qreal scale = 1; // pixels of a point
    // The radii of the place's corners, in points. A fitted picture has square corners.
    qreal topRadius = 0;
    qreal bottomRadius = 0;

    bool operator==(const PicturePlace &) const = default;
};

// The file's picture for a place; a fitted one is as large as it is shown. Null when the file can't be read. It may wait for
// pelora-media, which a stop ends; then it throws Cancelled.
QImage drawFor(const PicturePlace &place, const QString &file, const std::stop_token &stop = {});
