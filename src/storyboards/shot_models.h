#pragma once

#include "base/lifetime.h"
#include "picker/model_picker_row.h"
#include "shell/shell.h"
#include "store/story_shots.h"

#include <QObject>
#include <QSet>

class Payment;

// The models that draw the stills of a film and animate them. Recommended ones are read as soon as a film needs them.
class ShotModels : public QObject {
    Q_OBJECT

public:
    ShotModels(const Shell &shell, Payment &payment);

    // What there is to choose from, and what is in use: the model that the plan names, or else the preferred one.
    const QList<ModelPickerRow> &rows(ShotPart part) const { return part == ShotPart::still ? m_painters : m_cameras; }
    std::optional<ModelPickerRow> row(ShotPart part, const Storyboard &plan) const;
    // Where a plan names it, by `ModelPickerRow::modelID`.
    static QString Storyboard::*field(ShotPart part)
    {
        return part == ShotPart::still ? &Storyboard::imageModel : &Storyboard::videoModel;
    }
    // None until it has been read.
    std::optional<FalModel> model(ShotPart part, const Storyboard &plan) const;
    // The same for a still with references, which takes the editing counterpart of a model that knows only text.
    std::optional<FalModel> modelWithReferences(const Storyboard &plan) const;

    // Has the models read and priced that this film needs, from now on also when its plan changes. A panel calls it as it opens,
    // and so tries again what couldn't be read.
    void prepare(const QUuid &filmID);
    QString problem() const; // why one of them can't be used; else empty

Q_SIGNALS:
    void changed();

private:
    std::optional<ModelPickerRow> rowWithReferences(const Storyboard &plan) const;
    std::optional<FalModel> modelOf(const std::optional<ModelPickerRow> &row) const;
    void list();
    void update();
    QCoro::Task<> read(FalListing listing);

    const Shell &m_shell;
    Payment &m_payment;
    QList<ModelPickerRow> m_painters;
    QList<ModelPickerRow> m_editors; // which take references
    QList<ModelPickerRow> m_cameras;
    QUuid m_filmID;
    QStringList m_needed; // ids of models
    QSet<QString> m_reading;
    QMap<QString, QString> m_problems; // by the id of the model
    Lifetime m_whileAlive;
};
