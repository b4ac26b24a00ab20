#pragma once

#include "actions/generate_draft.h"
#include "base/lifetime.h"
#include "picker/setting_chip.h"
#include "ui/choice.h"

#include <stop_token>

class Payment;
struct Shell;

// With which model an item is worked on, and the settings of that. A recommended model is read, and so becomes one of the user's
// models, when it is chosen.
class GenerateModelViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of the panel has its own.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed) // there are models to choose from
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool reading READ isReading NOTIFY changed)
    Q_PROPERTY(QString note READ note NOTIFY changed)
    Q_PROPERTY(SettingChip difference READ difference NOTIFY changed) // of a variation
    Q_PROPERTY(QString differenceHint READ differenceHint NOTIFY changed)
    Q_PROPERTY(QList<SettingChip> settings READ settings NOTIFY changed)
    Q_PROPERTY(QString reframing READ reframing NOTIFY changed) // that the clip gets another shape than the image; else empty

public:
    GenerateModelViewModel(const Shell &shell, Payment &payment, GenerateDraft &draft);
    ~GenerateModelViewModel() override { m_stop.request_stop(); }

    bool isOffered() const { return !m_rows.isEmpty(); }
    QString title() const;
    bool isReading() const { return m_isReading; }
    QString note() const;
    SettingChip difference() const;
    QString differenceHint() const { return hint(m_draft.choices().difference); }
    const QList<SettingChip> &settings() const { return m_settings; }
    QString reframing() const;
    Q_INVOKABLE QList<Choice> menu();

    const std::optional<FalModel> &model() const { return m_model; } // none until it has been read
    const QString &problem() const { return m_problem; }             // why it can't be used

Q_SIGNALS:
    void changed();

private:
    void update();
    void choose(const QString &rowID);
    void read();
    QCoro::Task<> read(FalListing listing, std::stop_token stop);
    QList<SettingChip> findSettings() const;
    SettingChip shape(const Asset &image) const;
    SettingChip count() const;

    const Shell &m_shell;
    Payment &m_payment;
    GenerateDraft &m_draft;
    QList<ModelPickerRow> m_rows;
    std::optional<ModelPickerRow> m_row; // the chosen one
    std::optional<FalModel> m_model;
    QList<SettingChip> m_settings;

    QString m_read; // the id of the row that was chosen when this began to read
    std::stop_source m_stop;
    bool m_isReading = false;
    QString m_problem;
    QString m_unsuited; // the id of the chosen row, if its model can't do this after all
    Lifetime m_whileAlive;
};
