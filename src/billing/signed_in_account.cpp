#include "billing/signed_in_account.h"

#include "billing/payment.h"

std::optional<QString> signedInAccount(Payment &payment)
{
    const std::optional<AccountInfo> &info = payment.account().info();
    if (!info || !info->email)
        return std::nullopt;
    return payment.gateway().baseURL() + u' ' + *info->email;
}
