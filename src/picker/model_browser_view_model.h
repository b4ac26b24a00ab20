#pragma once

#include "providers/fal_catalog.h"
#include "ui/choice_chip.h"
#include "ui/value_list.h"

#include <QtQml/qqmlregistration.h>

#include <stop_token>

class Payment;

// A model in the provider's list.
struct ModelBrowserItem {
    Q_GADGET
    QML_VALUE_TYPE(modelBrowserItem)
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString summary MEMBER summary)
    Q_PROPERTY(QString problem MEMBER problem)
    Q_PROPERTY(bool builtIn MEMBER builtIn)
    Q_PROPERTY(bool added MEMBER added)
    Q_PROPERTY(bool adding MEMBER adding)

public:
    QString id;
    QString name;
    QString summary;
    QString problem; // why it could not be added
    bool builtIn = false;
    bool added = false;
    bool adding = false;
    bool operator==(const ModelBrowserItem &) const = default;
};

// "Browse Models": searches the provider's list, and adds models to the user's own.
class ModelBrowserViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("`ModelControls` has one.")
    Q_PROPERTY(bool open READ isOpen WRITE setOpen NOTIFY openChanged)
    Q_PROPERTY(QString introduction READ introduction NOTIFY openChanged)
    Q_PROPERTY(QList<ChipChoice> categories READ categories CONSTANT)
    Q_PROPERTY(QString category READ category WRITE setCategory NOTIFY changed)
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT) // ModelBrowserItem
    Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed) // one at a time

public:
    ModelBrowserViewModel(FalCatalog &catalog, Payment &payment);
    ~ModelBrowserViewModel() override;

    bool isOpen() const { return m_open; }
    void setOpen(bool open);

    QString introduction() const;
    static QList<ChipChoice> categories();
    const QString &category() const { return m_category; }
    void setCategory(const QString &category);
    const QString &query() const { return m_query; }
    void setQuery(const QString &query);

    QAbstractItemModel *rows() { return &m_items; }
    bool isLoading() const { return m_loading; }
    const QString &message() const { return m_message; }
    bool canAdd() const { return m_adding.isEmpty(); }

    Q_INVOKABLE void add(const QString &id);
    Q_INVOKABLE void remove(const QString &id) { m_catalog.remove(id); }

Q_SIGNALS:
    void openChanged();
    void changed();

private:
    void update();
    void startSearch();
    QCoro::Task<> search(std::stop_token stop);
    QCoro::Task<> load(FalListing listing);

    FalCatalog &m_catalog;
    Payment &m_payment;
    bool m_open = false;
    QString m_category;
    QString m_query;
    QList<FalListing> m_listings;
    ValueList<ModelBrowserItem> m_items;
    bool m_loading = false;
    QString m_message;
    QString m_adding; // the model that is being added
    QHash<QString, QString> m_problems;
    std::stop_source m_search;
    Lifetime m_whileAlive;
};
