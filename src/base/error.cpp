#include "base/error.h"

#include "base/lifetime.h"

QString messageOf(std::exception_ptr error)
{
    try {
        std::rethrow_exception(error);
    } catch (const PeloraError &e) {
        return e.message();
    } catch (const Cancelled &) {
        return {};
    } catch (const Lifetime::Gone &) {
        return {};
    } catch (const std::exception &e) {
        return QString::fromLocal8Bit(e.what());
    } catch (...) {
        return u"Something unexpected went wrong."_s;
    }
}
