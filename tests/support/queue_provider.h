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
        QString refusal; // what its result says instead of outputs
        int polls = 0;   // it is queued at the first, runs at the second and has finished at the third
        bool finished = false;
        bool cancelled = false;
    };

    explicit QueueProvider(Model model = plainPictures);

    ProviderHosts hosts() const;
    static QString key() { return u"the-users-key"_s; }

    // Sees every answer before it is sent, on another thread, and may spoil it.
    void onAnswer(std::function<void(Step, HttpAnswer &)> spoil);

    // While held, jobs run on and on.
    void hold(bool held);
    // Ends the jobs that are running, so that a cancel comes too late for them.
    void finishAll();
    // Requests from now on are refused, at Step::Submit or Step::Result, until the reason is empty.
    void refuse(Step step, const QString &reason);

    QList<Job> jobs() const; // the jobs in the order they were submitted
    double spent() const;    // in dollars; cancelled and refused jobs are free
    QByteArray uploaded(const QString &address) const;
    bool keyLeaked() const; // whether the key reached a server that must not have it

    static constexpr double price = 0.25; // what a job for one image costs, in dollars

private:
    HttpAnswer answer(Step step, const HttpSeen &request, const std::function<HttpAnswer()> &make);
    HttpAnswer answerQueue(const HttpSeen &request);
    HttpAnswer submit(const HttpSeen &request);
    HttpAnswer statusOf(Job &job) const;
    HttpAnswer answerApi(const HttpSeen &request);
    HttpAnswer prices(const HttpSeen &request) const;
    HttpAnswer resultOf(const QString &id, const Job &job) const;
    HttpAnswer answerFiles(const HttpSeen &request);
    QString fileAddress(const QString &path) const;

    const Model m_model;
    mutable QRecursiveMutex m_mutex;
    std::function<void(Step, HttpAnswer &)> m_spoil;
    bool m_held = false;
    QMap<Step, QString> m_refusals;
    QList<Job> m_jobs;
    QHash<QString, QByteArray> m_uploads;

    HttpServer m_files;
    HttpServer m_queue;
    HttpServer m_storage;
    HttpServer m_api;
};
