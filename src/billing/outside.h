#pragma once

#include "base/secrets.h"
#include "base/uptime.h"
#include "providers/provider_http.h"

// What the application pays through. Unless it is given, there is neither a keyring nor a gateway, so that tests and the demo
// can't reach the user's by an oversight.
struct Outside {
    std::function<std::unique_ptr<SecretStore>()> keyring = {};
    QString gateway = {};                                    // the built-in address; the setting "creditsURL" overrides it
    QStringList checkoutHosts = {};                          // where credits may be paid for; without one nothing can be bought
    QString support = {};                                    // the e-mail address for questions about held credits
    std::function<bool(const QUrl &)> browse = {};           // opens a page in the browser, and returns whether that worked
    std::function<QCoro::Task<QString>()> computerName = {}; // as its user has named it; may be empty
    ProviderHosts hosts = {};
    std::function<double()> now = uptime;                    // says how old a price is
    std::optional<std::chrono::milliseconds> pollEvery = {}; // instead of the pauses between two looks at a remote job
    bool demo = false;                                       // these are stand-ins, and the window says so

    static Outside real();
};
