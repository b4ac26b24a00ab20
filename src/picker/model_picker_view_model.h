#pragma once

#include "picker/chosen_models.h"
#include "picker/model_picker_row.h"
#include "ui/choice.h"
#include "ui/choice_chip.h"
#include "ui/value_list.h"

#include <QtQml/qqmlregistration.h>

#include <stop_token>

class ModelPickerPricing;
class Payment;

// A model as the picker shows it.
struct ModelPickerItem {
    Q_GADGET
    QML_VALUE_TYPE(modelPickerItem)
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString badge MEMBER badge)
    Q_PROPERTY(QString price MEMBER price)
    Q_PROPERTY(QString note MEMBER note)
    Q_PROPERTY(bool failed MEMBER failed)
    Q_PROPERTY(QStringList constraints MEMBER constraints)
    Q_PROPERTY(QString hint MEMBER hint)
    Q_PROPERTY(QString spoken MEMBER spoken)
    Q_PROPERTY(bool marked MEMBER marked)
    Q_PROPERTY(bool adding MEMBER adding)
    Q_PROPERTY(bool available MEMBER available)
    Q_PROPERTY(bool removable MEMBER removable)
    Q_PROPERTY(QString removeTip READ removeTip)

public:
    QString id;
    QString name;
    QString badge;
    QString price; // or why there is none
    QString note;
    bool failed = false; // the note tells why the model could not be added
    QStringList constraints;
    QString hint;
    QString spoken;
    bool marked = false;
    bool adding = false; // it isn't in the catalog yet, and on its way there
    bool available = true;
    bool removable = false;
    bool operator==(const ModelPickerItem &) const = default;

    QString removeTip() const { return u"Remove %1 from your models"_s.arg(name); }
};

// The panel in which the user chooses the model that a prompt goes to, or several to compare.
class ModelPickerViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("`ModelControls` has one.")
    Q_PROPERTY(bool open READ isOpen WRITE setOpen NOTIFY openChanged)
    Q_PROPERTY(QList<ChipChoice> payers READ payers NOTIFY changed) // empty when there is nothing to choose
    Q_PROPERTY(QString payer READ payer WRITE setPayer NOTIFY changed)
    Q_PROPERTY(QString payerNote READ payerNote NOTIFY changed)
    Q_PROPERTY(bool comparing READ isComparing WRITE setComparing NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> categories READ categories CONSTANT)
    Q_PROPERTY(QString category READ category WRITE setCategory NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)     // ModelPickerItem
    Q_PROPERTY(int firstChosen READ firstChosen NOTIFY changed) // the index of a row
    Q_PROPERTY(QString summary READ summary NOTIFY changed)

public:
    ModelPickerViewModel(FalCatalog &catalog, ChosenModels &models, Payment &payment, const ModelPickerPricing &pricing);
    ~ModelPickerViewModel() override;

    bool isOpen() const { return m_open; }
    void setOpen(bool open);
    void openAt(const QString &category);

    void setHasReferences(bool has); // the request has images, so models that take text alone can't be chosen

    QList<ChipChoice> payers() const;
    QString payer() const;
    void setPayer(const QString &payer);
    QString payerNote() const;

    bool isComparing() const { return m_comparing; }
    void setComparing(bool comparing);
    static QList<ChipChoice> categories();
    const QString &category() const { return m_category; }
    void setCategory(const QString &category);
    QAbstractItemModel *rows() { return &m_items; }
    int firstChosen() const;
    QString summary() const;

    Q_INVOKABLE void choose(const QString &id);
    Q_INVOKABLE void remove(const QString &id);
    Q_INVOKABLE QList<Choice> menu(const QString &id);

Q_SIGNALS:
    void openChanged();
    void changed();

private:
    // What changes only with the catalog.
    struct Row {
        ModelPickerRow row;
        std::optional<ComparisonModel> model; // none while it isn't in the catalog
        QStringList constraints;
    };

    void readCatalog();
    void update();
    ModelPickerItem item(const Row &row) const;
    const Row *find(const QString &id) const;
    std::optional<QString> kind() const;
    void addRecommended();
    QCoro::Task<> addAll(QList<ModelPickerRow> rows, std::stop_token stop);
    QCoro::Task<> addChosen(ModelPickerRow row);

    FalCatalog &m_catalog;
    ChosenModels &m_models;
    Payment &m_payment;
    const ModelPickerPricing &m_pricing;
    bool m_open = false;
    bool m_hasReferences = false;
    bool m_comparing = false;
    QString m_category = categories().first().value;
    QList<Row> m_rows;
    ValueList<ModelPickerItem> m_items;
    QHash<QString, QString> m_adding; // the kinds of models that the user has chosen, and that are being added
    QHash<QString, QString> m_failed; // why a chosen model could not be added
    std::stop_source m_recommended;   // ends the adding of the recommended models
    Lifetime m_whileAlive;
};
