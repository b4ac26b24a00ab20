/*
 * Assembles what the application needs from outside, with substitutes: a keyring in memory, a
 * browser that opens nothing but reports success, and a short polling interval so that tests don't
 * wait long.
 */
#include "support/stand_ins.h"

#include "billing/gateway.h"
#include "support/memory_secrets.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"

Outside standIns(const ProviderHosts &hosts, const QString &gateway)
{
    const auto keyring = [gateway] {
        // Each call makes a fresh keyring with both keys.
        auto secrets = std::make_unique<MemorySecrets>();
        secrets->values = {{u"fal.ai"_s, QueueProvider::key()},
            {u"Pelora Credits"_s, Gateway::tokenRecord(QUrl(gateway), StandInGateway::token())}};
        return secrets;
    };
    return {.keyring = keyring,
        .gateway = gateway,
        .checkoutHosts = StandInGateway::checkoutHosts(),
        .support = u"help@pelora.example"_s,
        .browse = [](const QUrl &) { return true; },
        .hosts = hosts,
        .pollEvery = std::chrono::milliseconds(5)};
}
