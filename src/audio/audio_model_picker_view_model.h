#pragma once

#include "model/audio_kind.h"
#include "picker/model_picker_view_model.h"
#include "ui/view_model.h"

// The panel in which the user chooses the model that makes a sound. `AudioModelPicker` shows it. Sounds are paid with credits
// where there are any, whatever Pay With says.
class AudioModelPickerViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Whoever makes sounds has one.")
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT) // ModelPickerItem
    Q_PROPERTY(int firstChosen READ firstChosen NOTIFY changed)
    Q_PROPERTY(QString note READ note NOTIFY changed) // may be empty
    Q_PROPERTY(bool open MEMBER m_open WRITE setOpen)

public:
    explicit AudioModelPickerViewModel(Payment &payment);

    void setChosen(AudioKind kind, const QString &modelID); // offers the models of that kind

    QString title() const;
    QAbstractItemModel *rows() { return &m_items; }
    int firstChosen() const;
    QString note() const;

    void setOpen(bool open); // then it asks for the prices that aren't known, or are old
    Q_INVOKABLE void choose(const QString &id);

Q_SIGNALS:
    void changed();
    void chosen(const FalModel &model);

private:
    void refresh();
    void update();
    ModelPickerItem item(const FalModel &model) const;
    bool paysWithCredits() const;
    std::optional<QString> price(const FalModel &model) const;

    Payment &m_payment;
    AudioKind m_kind = AudioKind::voice;
    QString m_modelID;
    bool m_open = false;
    ValueList<ModelPickerItem> m_items;
};
