#pragma once

#include "model/generation_job.h"

class Library;
class LibraryStore;

// What a job that didn't complete has cost. Every sentence about its money comes from here, so that none promises more than is
// known.
struct JobCharge {
    enum Kind { none, possible, paid };
    Kind kind;
    QString note;       // under the reason of a failure, on the card and in the inspector
    QString sentence;   // after "The edit did not finish: …"
    QString brief;      // in the place of an amount
    QString again = {}; // what to ask before a new request that would buy what may have been bought already; else empty
};

// What a job that credits pay for keeps in the place of a remote handle, which they don't need.
struct CreditsTries {
    std::optional<RemoteState> ownKey; // how an earlier try stands, `sending` or `ended`, that the own key may have paid for
    std::optional<bool> otherAccount;  // an earlier try may have been charged to another account
    std::optional<QString> account;    // with which this one was sent; see noteAccount()
};
template<>
inline constexpr auto describe<CreditsTries> = table("CreditsTries", field("ownKey", &CreditsTries::ownKey),
    field("otherAccount", &CreditsTries::otherAccount), field("account", &CreditsTries::account));
CreditsTries creditsTries(const Library &library, const GenerationJob &job);

JobCharge jobCharge(const LibraryStore &store, const GenerationJob &job);

// Why a job has failed, and what that costs, in whole sentences.
QString failureText(const LibraryStore &store, const GenerationJob &job);
