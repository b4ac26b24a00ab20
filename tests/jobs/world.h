#pragma once

#include "base/json.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <thread>

// One workspace and both services.
struct World {
    explicit World(const QStringList &program, const QueueProvider::Model &model = plainPictures)
        : program(program)
        , queue(model)
        , gateway(model)
    {
        queue.onAnswer([this](QueueProvider::Step, HttpAnswer &answer) { answering(answer); });
        gateway.onAnswer([this](StandInGateway::Step step, HttpAnswer &answer) {
            if (step != StandInGateway::Step::Account && step != StandInGateway::Step::Packs)
                answering(answer);
        });
    }

    // The request has been carried out, and its reply is lost like all that follow.
    void answering(HttpAnswer &answer)
    {
        if (!losing || answersLeft-- > 0)
            return;
        while (killing && process == 0)
            std::this_thread::yield();
        if (killing && answersLeft == -1)
            ::kill(process, SIGKILL);
        answer.cut = HttpAnswer::Cut::BeforeStatus;
    }

    // Starts the application with the way to all this, who pays, and what is to happen to it. Returns what it prints last, in a
    // line of its own; nothing when it was killed.
    QJsonObject live(bool credits, const QStringList &fault = {})
    {
        QProcess studio;
        const ProviderHosts hosts = queue.hosts();
        const QStringList world{folder.path(), hosts.queue.toString(), hosts.storage.toString(), hosts.api.toString(),
            gateway.address(), credits ? "credits" : "ownKey"};
        studio.start(program.first(), program.mid(1) + world + fault);
        process = int(studio.processId());
        studio.waitForFinished(-1);
        // A worker's warning may come even later, so those are read apart.
        const QByteArray said = studio.readAllStandardOutput().trimmed();
        if (studio.exitStatus() == QProcess::CrashExit && studio.exitCode() == SIGKILL)
            return {};
        const auto report = decodeJsonIfValid<QJsonObject>(said.mid(said.lastIndexOf('\n') + 1));
        if (!report)
            throw PeloraError("The application broke down: " + QString::fromUtf8(said + '\n' + studio.readAllStandardError()));
        return *report;
    }

    // Requests that cost money, or will.
    int bought() const
    {
        return int(std::ranges::count(queue.jobs(), false, &QueueProvider::Job::cancelled)
            + std::ranges::count_if(gateway.operations(), [](const auto &operation) { return operation.state != u"failed"; }));
    }

    const QStringList program; // with its first arguments
    std::atomic<bool> losing = false, killing = false;
    std::atomic<int> answersLeft = 0, process = 0;
    QTemporaryDir folder;
    QueueProvider queue;
    StandInGateway gateway;
};
