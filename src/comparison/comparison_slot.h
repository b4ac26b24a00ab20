#pragma once

#include <QList>
#include <QSizeF>
#include <QUuid>
#include <QtQml/qqmlregistration.h>

#include <optional>

// What a contact sheet has to know of a job.
struct ComparedJob {
    QUuid id;
    bool completed = false;
    int expected = 1;     // how many outputs were asked for
    QList<QUuid> outputs; // in their order, also those that the sheet doesn't show
};

// One cell of a contact sheet: an output of a job, finished or not, or an item that was added.
struct ComparisonSlot {
    QUuid jobID; // null for an added item
    int outputIndex = 0;
    QUuid assetID; // null while the output doesn't exist
    bool operator==(const ComparisonSlot &) const = default;

    // The cells of a sheet that shows these items. Outputs stand where their jobs do, whatever comes first.
    static QList<ComparisonSlot> make(const QList<ComparedJob> &jobs, const QList<QUuid> &ids);
};

// How the cards of a contact sheet stand side by side.
struct ComparisonGrid {
    Q_GADGET
    QML_VALUE_TYPE(comparisonGrid)
    Q_PROPERTY(int columns MEMBER columns)
    Q_PROPERTY(double cardWidth MEMBER cardWidth)
    Q_PROPERTY(double previewHeight MEMBER previewHeight)

public:
    static constexpr double gap = 16; // between the cards, and around them

    ComparisonGrid() = default;
    // `narrowest` is the smallest of all shapes, or 0 if none is known. The tallest item decides how high every preview is.
    ComparisonGrid(double width, int cards, double narrowest);

    int columns = 1;
    double cardWidth = 0;
    double previewHeight = 0;
};
