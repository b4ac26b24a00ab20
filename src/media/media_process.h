#pragma once

#include "base/error.h"
#include "media/operations.h"

#include <QDataStream>
#include <QIODevice>

#include <stop_token>

// Foreign files are read by processes of their own, pelora-media: a decoder that crashes, hangs or takes all memory costs that
// file, and never the application.
namespace MediaProcess {

// Sends a request and waits for the answer. Throws PeloraError if the file ended it, and Cancelled after a stop.
QByteArray ask(const QByteArray &request, const std::stop_token &stop);

// The sentence for a file that makes its decoder fail.
QString unreadable();

// Whole messages over a socket. False or none when the other side is gone.
bool send(int socket, const QByteArray &message);
std::optional<QByteArray> receive(int socket);

template<auto operation>
consteval int numberOf()
{
    int number = 0;
    int found = -1;
    const auto compare = [&](auto each) {
        if constexpr (std::is_same_v<decltype(each), decltype(operation)>)
            found = each == operation ? number : found;
        ++number;
    };
    std::apply([&](auto... each) { (compare(each), ...); }, Operations::all);
    return found;
}

// Carries out an operation. What it throws arrives as PeloraError with the same sentence.
template<auto operation, class... Arguments>
auto run(const std::stop_token &stop, const Arguments &...arguments)
{
    QByteArray request;
    QDataStream out(&request, QIODevice::WriteOnly);
    out << numberOf<operation>();
    (out << ... << arguments);
    QDataStream in(ask(request, stop));
    QString failure;
    in >> failure;
    if (!failure.isEmpty())
        throw PeloraError(failure);
    std::invoke_result_t<decltype(operation), Arguments...> result;
    in >> result;
    return result;
}

} // namespace MediaProcess
