#pragma once

#include "billing/outside.h"

// The way to stand-ins, for a `Payment` or a `Session`: a keyring in memory that holds their key and token, and short pauses.
// An empty address: a build without a gateway. That the account may pay with its own key is known after AccountStore::refresh().
Outside standIns(const ProviderHosts &hosts, const QString &gateway);
