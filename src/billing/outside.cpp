#include "billing/outside.h"

Outside Outside::real()
{
    return {.keyring = [] { return keyringStore(QStringLiteral("app.pelora.providers")); },
        .gateway = QStringLiteral(PELORA_GATEWAY)};
}
