#pragma once

#include "actions/generate_kind.h"
#include "actions/panel_drafts.h"
#include "model/asset.h"
#include "model/generation_details.h"

// What the user has chosen in the panel of one kind, for one item.
struct GenerateChoices {
    GenerateChoices() = default;
    explicit GenerateChoices(const PanelDrafts::Draft &draft);
    PanelDrafts::Draft draft() const;

    QString model; // the id of its row; empty: the preferred one
    QString text;
    QString notes;                         // of the marked areas, when the text was filled with them
    QList<PromptImprovement> improvements; // the rewrites of the text
    bool confine = true;                   // the edit changes only the marked areas
    qint64 count = 1;                      // of variations
    QString shape;                         // the size of the clip; empty: that of the image
    Variance difference = Variance::noticeable;
    QMap<QString, QString> options; // also those of models that were chosen before

    bool hasText() const { return !QStringView(text).trimmed().isEmpty(); }
    bool operator==(const GenerateChoices &) const = default;

    // The order for it. Credits pay only for a clip whose length is named.
    GenerationRequest request(
        GenerateKind kind, const Asset &item, const FalModel &model, const QList<MarkupBox> &boxes, bool creditsPay) const;

    // With what the text begins when the user has written none: the description of what is varied, without what an earlier
    // variation was told, or the notes of the marked areas. Those it then follows, until the user changes it or removes the
    // areas.
    static QString descriptionOf(const QString &prompt, const GenerationDetails &details);
    static QString notesOf(const QList<MarkupBox> &boxes);
    void followNotes(const QList<MarkupBox> &boxes);
};

// The request starts from this item, and gets its shape as nearly as the model can make it.
void startFrom(GenerationRequest &request, const Asset &item, const ModelOption &model);

// Whether the user can choose this size for a clip. The model may not make the shape that was chosen for another.
bool offersShape(const FalModel &model, const QString &size);
