#include "providers/read_model.h"

QCoro::Task<ModelReading> readModel(FalListing listing, ProviderSession session, std::stop_token stop)
{
    ModelReading reading;
    try {
        reading.model = co_await FalCatalog::load(listing, session, stop);
    } catch (const std::exception &) {
        reading.failure = messageOf(std::current_exception());
    }
    co_return reading;
}
