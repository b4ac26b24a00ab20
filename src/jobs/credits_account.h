#pragma once

#include "jobs/job_record.h"

class Payment;

// The gateway knows a repeated request only of the same account. So a job notes with which one its request was sent, in a form
// that doesn't tell whose it is: a workspace may come into other hands.

// Whether the account that is signed in now would pay for what another one may have been charged for. Also while it isn't known
// which one that is; AccountStore::refresh() tells.
bool isOfOtherAccount(Payment &payment, const JobRecord &job);
PeloraError accountUnknown();                             // for who has to know that first
void noteAccount(Payment &payment, const JobRecord &job); // just before the request is sent
