#include "app/application.h"
#include "support/own_folders.h"
#include "support/queue_provider.h"
#include "support/sample_library.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

#include <QCoreApplication>
#include <QDir>

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

// Both services, on this computer. They end with the application.
static Outside demoServices()
{
    struct Servers : QObject {
        using QObject::QObject;
        QueueProvider provider{pleasantOutputsOf([this](const QString &address) { return provider.uploaded(address); })};
        StandInGateway gateway{pleasantOutputsOf([this](const QString &address) { return gateway.uploaded(address); })};
    };
    auto *servers = new Servers(QCoreApplication::instance());
    Outside outside = standIns(servers->provider.hosts(), servers->gateway.address());
    outside.pollEvery = std::chrono::seconds(1);
    // Buying needs no browser, and a sign-in link no mailbox.
    outside.browse = [gateway = &servers->gateway](const QUrl &page) {
        gateway->pay(page);
        return true;
    };
    servers->gateway.onAnswer([gateway = &servers->gateway](StandInGateway::Step step, HttpAnswer &) {
        if (step == StandInGateway::Step::Mail)
            std::fprintf(stderr, "The sign-in link: %s\n", qPrintable(gateway->mailedLink()));
    });
    outside.demo = true;
    return outside;
}

// In a process of its own: after a first application object, Qt shows a screen reader no windows of the next one.
static bool makeLibrary(int argc, char **argv, const QString &workspace)
{
    std::fprintf(stderr, "Making a sample library …\n");
    const pid_t maker = fork();
    if (maker == 0) {
        {
            const QCoreApplication forItsWorkers(argc, argv);
            makeSampleLibrary(workspace);
        }
        std::_Exit(0); // the folders are still needed
    }
    int status = -1;
    waitpid(maker, &status, 0);
    return status == 0;
}

int main(int argc, char **argv)
{
    OwnFolders folders(OwnFolders::SessionBus::Users);
    const QString workspace = QDir::home().filePath(u"Pictures/Pelora"_s);
    if (!makeLibrary(argc, argv, workspace))
        return 1;
    qputenv("PELORA_WORKSPACE", workspace.toUtf8());
    return runApplication(argc, argv, demoServices);
}
