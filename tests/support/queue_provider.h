#pragma once

#include "providers/provider_http.h"
#include "support/http_server.h"

#include <QHash>
#include <QMutex>

// The provider of hosted models, on this computer: it stores uploads, queues jobs, charges for them and hands out what they
// made. For tests and the demo.
class QueueProvider {
public:
    enum class Step { Initiate, Upload, Submit, Status, Result, Download, Cancel, Prices };

    struct Output {
        QByteArray bytes;
        QByteArray contentType; // "image/png", "video/mp4", "audio/mpeg"
    };
    // What a model makes of its input.
    using Model = std::function<QList<Output>(const QString &id, const QJsonObject &input)>;

    struct Job {
        QString model;
        QJsonObject input;
        QList<Output> outputs;
        int polls = 0;
        bool cancelled = false;
    };

    explicit QueueProvider(Model model = pictures);

    ProviderHosts hosts() const;
    static QString key() { return QStringLiteral("the-users-key"); }

    // Sees every answer before it is sent, on another thread, and may spoil it.
    void onAnswer(std::function<void(Step, HttpAnswer &)> spoil);

    QList<Job> jobs() const; // in the order they were submitted
    double spent() const;    // in dollars; cancelled jobs are free
    QByteArray uploaded(const QString &address) const;
    bool keyLeaked() const; // to a server that must not have it

    static constexpr double price = 0.25; // of a job
    static QList<Output> pictures(const QString &id, const QJsonObject &input);

private:
    HttpAnswer answer(Step step, const HttpSeen &request, const std::function<HttpAnswer()> &make);
    HttpAnswer answerQueue(const HttpSeen &request);
    HttpAnswer submit(const HttpSeen &request);
    HttpAnswer resultOf(const QString &id, const Job &job) const;
    HttpAnswer answerFiles(const HttpSeen &request);
    QString fileAddress(const QString &path) const;

    const Model m_model;
    mutable QRecursiveMutex m_mutex;
    std::function<void(Step, HttpAnswer &)> m_spoil;
    QList<Job> m_jobs;
    QHash<QString, QByteArray> m_uploads;

    HttpServer m_files;
    HttpServer m_queue;
    HttpServer m_storage;
    HttpServer m_api;
};
