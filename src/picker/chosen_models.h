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
    QList<ComparisonModel> chosenModels() const;                       // the same, as models
    QList<FalModel> catalogModels() const;                             // the same, as the catalog knows them
    // The first chosen model, which a request names. Once none is chosen any more it is the last that was.
    const ComparisonModel &first() const { return m_first; }
    bool takeReferences() const; // a request can be sent to them with images, as far as anybody knows yet

    // A model may be chosen that is still on its way into the catalog. Until it is there, those before stay the chosen ones, but
    // get no request: the user wants another.
    bool isWaiting() const { return !m_coming.isEmpty(); }
    QSet<QString> wanted() const; // the keys of those that are chosen, or will be then
    QStringList wantedNames() const;
    void giveUp(const QString &key, const QString &reason); // that model can't be had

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
    void gaveUp(const QString &reason);

private:
    void followCatalog();
    void want(const QSet<QString> &keys);
    void setSelected(const QSet<QString> &keys);
    QSet<QString> held(const QSet<QString> &keys) const;
    QSet<QString> known(const QSet<QString> &keys) const;

    const FalCatalog &m_catalog;
    QList<ComparisonModel> m_models;
    QSet<QString> m_selected;
    QSet<QString> m_coming; // what has been chosen, and isn't in the catalog yet
    QSet<QString> m_beside; // what has been chosen together with that
    ComparisonModel m_first;
};
