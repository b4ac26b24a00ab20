#pragma once

#include "model/comparison_model.h"

#include <QObject>
#include <QSet>

class FalCatalog;

// The models that a prompt goes to, and those that it can go to, in the catalog's order. What is called the first chosen model is
// the first in that order.
class ChosenModels : public QObject {
    Q_OBJECT

public:
    explicit ChosenModels(const FalCatalog &catalog);

    const QList<ComparisonModel> &allModels() const { return m_models; }
    const QSet<QString> &selectedModels() const { return m_selected; } // the keys of those that are chosen
    QList<ComparisonModel> availableModels() const;                    // the same, as models
    QList<FalModel> catalogModels() const;                             // the same, as the catalog knows them
    // The first chosen model, which a request names. Once none is chosen any more it is the last that was.
    const ComparisonModel &first() const { return m_first; }
    bool takeReferences() const; // a request can be sent to them with images

    void selectModel(const ComparisonModel &model, bool selected);
    void chooseOnly(const ComparisonModel &model);
    void choose(const QSet<QString> &keys); // those that the catalog has, or else the default model
    // Chooses a model that makes a clip, or a picture, from an image, unless the chosen one does. False when there is none.
    bool useModel(bool forVideo);
    static QString defaultModel();

    // The request to the first of them, within what all of them accept.
    GenerationRequest fitted(GenerationRequest request) const;

Q_SIGNALS:
    void chose();   // somebody has chosen, perhaps the same as before
    void changed(); // which models are chosen, or can be

private:
    void followCatalog();
    void select(const QSet<QString> &keys);
    void setSelected(const QSet<QString> &keys);
    QSet<QString> known(const QSet<QString> &keys) const;

    const FalCatalog &m_catalog;
    QList<ComparisonModel> m_models;
    QSet<QString> m_selected;
    ComparisonModel m_first;
};
