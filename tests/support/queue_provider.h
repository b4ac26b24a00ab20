#pragma once

#include "providers/provider_http.h"
#include "support/http_server.h"
#include "support/model_outputs.h"

#include <QHash>
#include <QMutex>

// The provider of hosted models, on this computer: it lists its models, stores uploads, queues jobs, charges for them and hands
// out what they made. For tests and the demo.
class QueueProvider {
public:
    enum class Step { Initiate, Upload, Submit, Status, Result, Download, Cancel, Prices, Models, Document };

    using Output = ModelOutput;
    // What a model makes of its input.
    using Model = std::function<QList<Output>(const QString &id, const QJsonObject &input)>;

    struct Job {
        QString model;
        QJsonObject input;
        QList<Output> outputs;
        std::optional<HttpAnswer> failure; // what its result says instead of outputs, each time again
        double units = 1;                  // what is billed, in the unit of the list price
        QByteArray key;                    // only its account knows the job
        int polls = 0;                     // it is queued at the first, runs at the second and has finished at the third
        int fetches = 0;                   // how often its result was asked for
        bool finished = false;
        bool cancelled = false; // it made nothing, and is free
        bool forgotten = false;

        bool isQueued() const { return polls < 2 && !finished; }
    };

    explicit QueueProvider(Model model = plainPictures);

    ProviderHosts hosts() const;
    static QString key() { return u"the-users-key"_s; }
    static QString otherKey() { return u"the-key-of-another-account"_s; }

    // Sees every answer before it is sent, on another thread, and may spoil it.
    void onAnswer(std::function<void(Step, HttpAnswer &)> spoil);

    // While held, jobs run on and on, or wait in the queue.
    void hold(bool held);
    void holdInQueue(bool held);
    // Ends the jobs that are running, so that a cancel comes too late for them.
    void finishAll();
    // Requests from now on are refused, at Step::Submit or Step::Result, until the reason is empty.
    void refuse(Step step, const QString &reason);
    // Models break on all requests from now on: this is what their results say.
    void breakModels(const std::optional<HttpAnswer> &failure);
    // An error in the provider's form. A text in `detail` is about the account or the request, a list is the model's own.
    static HttpAnswer error(int status, const QJsonValue &detail, const QString &type = {});

    // Models that run when a cancel comes stop, and their jobs are free. When they ignore it they finish, and are paid for.
    void ignoreCancels(bool ignored);
    // After an hour the provider knows finished jobs no more, after a week their files are gone, too.
    void forgetJobs();
    void forgetFiles();

    // When a result says what is billed for it, and how much that is for jobs from now on; else it is what was ordered.
    enum class Billing { AtOnce, Late, Never };
    void bill(Billing billing, std::optional<double> units = {});

    QList<Job> jobs() const; // the jobs in the order they were submitted
    double spent() const;    // in dollars; cancelled jobs and those whose model broke are free
    QByteArray uploaded(const QString &address) const;
    bool keyLeaked() const; // whether the key reached a server that must not have it

    static constexpr double price = 0.25;              // what one image, or a second of a clip, costs in dollars
    static constexpr double answerPrice = price / 512; // of a language model

private:
    HttpAnswer answer(Step step, const HttpSeen &request, const std::function<HttpAnswer()> &make);
    HttpAnswer answerQueue(const HttpSeen &request);
    HttpAnswer submit(const HttpSeen &request);
    HttpAnswer statusOf(Job &job) const;
    HttpAnswer cancel(Job &job) const;
    HttpAnswer answerApi(const HttpSeen &request);
    HttpAnswer prices(const HttpSeen &request) const;
    HttpAnswer resultOf(const QString &id, Job &job) const;
    HttpAnswer answerFiles(const HttpSeen &request);
    QString fileAddress(const QString &path) const;

    const Model m_model;
    mutable QRecursiveMutex m_mutex;
    std::function<void(Step, HttpAnswer &)> m_spoil;
    bool m_held = false;
    bool m_heldInQueue = false;
    bool m_cancelsIgnored = false;
    bool m_filesForgotten = false;
    Billing m_billing = Billing::AtOnce;
    std::optional<double> m_units;
    std::optional<HttpAnswer> m_refusal;
    std::optional<HttpAnswer> m_failure;
    QList<Job> m_jobs;
    QHash<QString, QByteArray> m_uploads;

    HttpServer m_files;
    HttpServer m_queue;
    HttpServer m_storage;
    HttpServer m_api;
};
