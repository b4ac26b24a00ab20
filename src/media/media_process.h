#pragma once

#include "base/error.h"
#include "media/channel.h"
#include "media/operations.h"

#include <functional>
#include <memory>
#include <stop_token>

// Foreign files are read by processes of their own, pelora-media: a decoder that crashes, hangs or takes all memory costs that
// file, and never the application. No operation that has begun is ever repeated. Any thread may call these functions.
namespace MediaProcess {

// A running pelora-media. It ends with this object, whose destructor doesn't wait, and with the application.
class Helper {
public:
    Helper();
    Helper(const Helper &) = delete;
    ~Helper();

    const Channel &channel() const { return m_channel; }
    // Ends the process, so that whoever waits on the channel gets PeloraError. Any thread may call it.
    void end() const;
    // Returns when the ended process can touch no file any more: the signal that ended it, or 0.
    int waitForEnd() const;

private:
    pid_t m_id = 0;
    Channel m_channel;
};

// Starts a helper in advance, which spares the next lasting operation a fifth of a second. Each that is taken is replaced.
void keepSpare();

// The sentence for a file that makes its decoder fail.
QString unreadable();

// A file took far more of the processor's time than any real one needs. It won't do better next time.
class TookTooLong : public PeloraError {
public:
    TookTooLong()
        : PeloraError(unreadable())
    {
    }
};

// What the two templates below are made of. `read` gets the answer, and throws Channel::Gone if that is none.
void ask(const QByteArray &request, const std::function<void(const QByteArray &)> &read, const std::stop_token &stop);
std::unique_ptr<Helper> begin(const QByteArray &request);

// An operation's place in the list. It is found by type, since the addresses of functions that are written elsewhere can't be
// compared in every build.
template<auto operation, auto... each>
consteval int numberIn(Operations::List<each...>)
{
    int number = 0;
    int found = -1;
    ((found = std::is_same_v<Operations::List<each>, Operations::List<operation>> ? number : found, ++number), ...);
    return found;
}

// Carries out an operation and waits for its result. What it throws arrives as PeloraError with the same sentence; a stop ends
// the process and throws Cancelled. The arguments must have exactly the types that the operation takes.
template<auto operation, class... Arguments>
auto run(const std::stop_token &stop, const Arguments &...arguments)
{
    std::invoke_result_t<decltype(operation), Arguments...> result;
    const auto read = [&](const QByteArray &answer) { unpack(answer, result); };
    ask(packed(numberIn<operation>(Operations::all), arguments...), read, stop);
    return result;
}

// Starts an operation that lasts, `void operation(const Channel &, arguments...)`, in a helper of its own, and doesn't wait. Both
// sides then exchange what messages they like. What the operation throws comes out of the channel's receive() as PeloraError. The
// process ends when the operation does.
template<auto operation, class... Arguments>
std::unique_ptr<Helper> start(const Arguments &...arguments)
{
    return begin(packed(numberIn<operation>(Operations::all), arguments...));
}

} // namespace MediaProcess
