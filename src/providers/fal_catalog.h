#pragma once

#include "base/lifetime.h"
#include "model/fal_model.h"
#include "providers/provider_http.h"

#include <QHash>
#include <QObject>

#include <atomic>
#include <memory>

class Settings;

// One row of a list of hosted models. It only names the model; FalCatalog::load() reads what the model takes.
struct FalListing {
    QString id; // the provider's endpoint
    QString name;
    QString category; // one of FalCatalog::categories()
    QString summary;
    QString badge; // "Top rated", "Tool" …; mostly empty
    bool operator==(const FalListing &) const = default;
};

// The models that the user can choose: the built-in ones, then those that the user added, oldest first.
// Reading is safe on every thread; changes belong to the main thread.
class FalCatalog : public QObject {
    Q_OBJECT

public:
    explicit FalCatalog(Settings &settings, QObject *parent = nullptr);

    std::optional<FalModel> model(const QString &id) const;
    QList<FalModel> models() const;
    // What people read for a model, also for one that is no longer offered.
    QString displayName(const QString &id) const;

    void add(const FalModel &model); // replaces an added model with the same id, never a built-in one
    void remove(const QString &id);
    // Reads a listed model and adds it, unless the user has it already.
    QCoro::Task<> provide(FalListing listing, ProviderSession session, std::stop_token stop = {});
    // Reads added models again that an older version of the application has read. Never fails: it tries again at the next start.
    QCoro::Task<> rereadIfStale(ProviderSession session);

    // What the provider has published of a listed model. Whoever wants to keep it adds it.
    static QCoro::Task<FalModel> load(FalListing listing, ProviderSession session, std::stop_token stop = {});
    // The provider's own list of its models.
    static QCoro::Task<QList<FalListing>> search(
        QString category, QString query, int limit, ProviderSession session, std::stop_token stop = {});

    struct Category {
        QString id;
        QString title;
    };
    static const QList<Category> &categories();
    static const QList<FalListing> &recommended(const QString &category); // includes tools, whose badge is "Tool"
    static const FalListing &upscaler();
    static const FalListing &backgroundRemover();
    static const QList<FalListing> &upscaleTools();
    static const QList<FalListing> &cutOutTools();
    static const FalListing &describedCutOut(); // the one of them that keeps what a text describes
    static const FalListing &cameraTool();
    // Any of these tools. They have panels of their own, and aren't there to answer prompts.
    static std::optional<FalListing> tool(const QString &id);

Q_SIGNALS:
    void changed(); // whatever shows models follows this

private:
    struct Models {
        explicit Models(const QList<FalModel> &added);
        const FalModel *find(const QString &id) const;

        QList<FalModel> all;
        QHash<QString, qsizetype> places; // the index of each model in `all`, by id
    };

    QList<FalModel> added() const;
    void replace(const QString &id, const QList<FalModel> &replacement);

    Settings &m_settings;
    std::atomic<std::shared_ptr<const Models>> m_models;
    Lifetime m_whileAlive;
};
