#include "base/files.h"
#include "base/http.h"
#include "support/http_server.h"

#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;
using Cut = HttpAnswer::Cut;
using Kind = HttpFailure::Kind;

namespace {

HttpRequest post(const QUrl &url)
{
    return {.method = "POST", .url = url, .headers = {{"Content-Type", "application/json"}}, .body = R"({"a":1})"};
}

// The failure of a request, or none when a reply arrived.
std::optional<HttpFailure> failureOf(QFuture<HttpReply> future)
{
    try {
        future.waitForFinished();
        return std::nullopt;
    } catch (const HttpFailure &failure) {
        return failure;
    }
}

QByteArray someBytes(qsizetype size)
{
    QByteArray bytes(size, '\0');
    for (qsizetype i = 0; i < size; ++i)
        bytes[i] = char(i * 31 + (i >> 9));
    return bytes;
}

class Http : public testing::Test {
protected:
    HttpSession session;
};

} // namespace

TEST_F(Http, APostIsSeenOnceWhateverGoesWrong)
{
    struct Case {
        const char *name;
        HttpAnswer answer;
        std::optional<Kind> failure;
    };
    const Case cases[] = {
        {"fine", {.body = "{}"}, {}},
        {"500", {.status = 500}, {}},
        {"503 asking to come again", {.status = 503, .headers = {{"Retry-After", "0"}}}, {}},
        {"401 asking for a password", {.status = 401, .headers = {{"WWW-Authenticate", "Basic realm=\"x\""}}, .body = "no"}, {}},
        {"redirected", {.status = 302, .headers = {{"Location", "/elsewhere"}}}, {}},
        {"asked to repeat it elsewhere", {.status = 307, .headers = {{"Location", "/elsewhere"}}}, Kind::Broken},
        {"cut off before the status line", {.cut = Cut::BeforeStatus}, Kind::Broken},
        {"cut off after the status line", {.cut = Cut::AfterStatus}, Kind::Broken},
        {"cut off in the body", {.body = "{\"request_id\":1}", .cut = Cut::InBody}, Kind::Broken},
        {"late", {.late = 10min}, Kind::TimedOut},
        {"silent in the body", {.body = "{\"request_id\":1}", .cut = Cut::InBody, .silent = true}, Kind::TimedOut},
        {"twice", {.body = "{}", .twice = true}, {}},
        {"wrong", {.nonsense = "What?\r\n\r\n"}, Kind::Broken},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.name);
        for (const QByteArray &body : {QByteArray("{}"), QByteArray()}) {
            HttpServer server([&](const HttpSeen &) { return c.answer; });
            HttpRequest request = post(server.url(u"/submit"_s));
            request.body = body;
            if (c.failure == Kind::TimedOut)
                request.idle = 2s; // longer than a busy computer takes to send it
            const auto future = session.send(request);
            const auto failure = failureOf(future);
            std::this_thread::sleep_for(50ms); // for a second one to arrive
            EXPECT_EQ(server.seen().size(), 1);
            ASSERT_EQ(failure.has_value(), c.failure.has_value());
            if (failure) {
                EXPECT_EQ(failure->kind, *c.failure);
                EXPECT_TRUE(failure->mayHaveArrived);
            } else {
                EXPECT_EQ(future.result().status, c.answer.status);
                EXPECT_EQ(future.result().body, c.answer.body);
            }
        }
    }
}

TEST_F(Http, ARequestThatNeverLeftIsToldApart)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer(); });
    server.goAway();
    const auto failure = failureOf(session.send(post(server.url())));
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->kind, Kind::Offline);
    EXPECT_FALSE(failure->mayHaveArrived);
    EXPECT_EQ(failure->message(), u"127.0.0.1 can’t be reached. Check your internet connection."_s);
    server.comeBack();
    EXPECT_FALSE(failureOf(session.send(post(server.url()))));
}

TEST_F(Http, AServerThatDiesWithTheRequestMayHaveActed)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer{.late = 1min}; });
    const auto future = session.send(post(server.url()));
    while (server.seen().isEmpty())
        std::this_thread::sleep_for(1ms);
    server.goAway();
    const auto failure = failureOf(future);
    ASSERT_TRUE(failure);
    EXPECT_TRUE(failure->mayHaveArrived);
}

TEST_F(Http, SendsWhatItIsGivenAndNothingElse)
{
    HttpServer server([](const HttpSeen &) {
        return HttpAnswer{.status = 404, .headers = {{"Set-Cookie", "a=b"}, {"X-Note", "kept"}}, .body = "gone"};
    });
    HttpRequest request = post(server.url(u"/a%20b?c=d%2Fe"_s));
    request.method = "PUT";
    request.body = someBytes(3'000'000);
    session.send(request).waitForFinished();
    const HttpReply reply = session.send({.url = server.url()}).result();
    EXPECT_EQ(reply.status, 404);
    EXPECT_EQ(reply.reason(), u"not found"_s);
    EXPECT_EQ(reply.header("x-note"), "kept");
    EXPECT_EQ(reply.body, "gone");

    const auto seen = server.seen();
    ASSERT_EQ(seen.size(), 2);
    EXPECT_EQ(seen[0].method, "PUT");
    EXPECT_EQ(seen[0].path, u"/a b"_s);
    EXPECT_EQ(seen[0].query.queryItemValue(u"c"_s, QUrl::FullyDecoded), u"d/e"_s);
    EXPECT_EQ(seen[0].headers.value("content-type"), "application/json");
    EXPECT_EQ(seen[0].body, request.body);
    EXPECT_FALSE(seen[1].headers.contains("cookie"));
    EXPECT_FALSE(seen[1].headers.contains("authorization"));
}

TEST_F(Http, FollowsRedirectsButNeverWithAKey)
{
    HttpServer other([](const HttpSeen &) { return HttpAnswer{.body = "there"}; });
    HttpServer server([&](const HttpSeen &) {
        return HttpAnswer{.status = 302, .headers = {{"Location", other.url(u"/file"_s).toEncoded()}}};
    });
    EXPECT_EQ(session.send({.url = server.url()}).result().body, "there");

    HttpRequest keyed{.url = server.url(), .headers = {{"authorization", "Key secret"}}};
    EXPECT_EQ(failureOf(session.send(keyed))->kind, Kind::Refused) << "must say where the key may go";
    keyed.allows = [](const QUrl &) { return true; };
    EXPECT_EQ(session.send(keyed).result().status, 302);

    HttpRequest bound{.url = server.url()};
    bound.allows = [&](const QUrl &url) { return url.port() == server.url().port(); };
    EXPECT_EQ(failureOf(session.send(bound))->kind, Kind::Refused);
    EXPECT_EQ(other.seen().size(), 1);
}

TEST_F(Http, RefusesUnsafeAddressesAndHeaders)
{
    HttpRequest split{.url = QUrl(u"http://127.0.0.1:1/"_s)};
    split.headers = {{"X-Name", "a\r\nAuthorization: Key other"}};
    EXPECT_EQ(failureOf(session.send(split))->kind, Kind::Refused);
    for (const char *address : {"http://example.com/", "file:///etc/hostname", "ftp://127.0.0.1/", ""}) {
        const auto failure = failureOf(session.send({.url = QUrl(QString::fromLatin1(address))}));
        ASSERT_TRUE(failure) << address;
        EXPECT_EQ(failure->kind, Kind::Refused) << address;
    }
}

TEST_F(Http, AStopRequestAbortsAtOnce)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer{.late = 1min}; });
    std::stop_source stop;
    HttpRequest request{.url = server.url()};
    QFuture<HttpReply> future = session.send(request, stop.get_token());
    while (server.seen().isEmpty())
        std::this_thread::sleep_for(1ms);
    stop.request_stop();
    EXPECT_THROW(future.waitForFinished(), Cancelled);
    EXPECT_THROW(session.send(request, stop.get_token()).waitForFinished(), Cancelled);
    EXPECT_EQ(server.seen().size(), 1) << "stopped before it began";
}

TEST_F(Http, TheEndOfTheSessionCancels)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer{.late = 1min}; });
    auto brief = std::make_unique<HttpSession>();
    QFuture<HttpReply> message = brief->send(post(server.url()));
    QFuture<HttpReply> another = brief->send({.url = server.url()});
    brief.reset();
    EXPECT_THROW(message.waitForFinished(), Cancelled);
    EXPECT_THROW(another.waitForFinished(), Cancelled);
}

TEST_F(Http, ATotalLimitEndsARequestThatNeverRests)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer{.late = 1min}; });
    HttpRequest request{.url = server.url()};
    request.total = 50ms;
    EXPECT_EQ(failureOf(session.send(request))->kind, Kind::TimedOut);
}

class Download : public Http {
protected:
    HttpRequest to(const QUrl &url) const
    {
        HttpRequest request{.url = url, .downloadFile = folder.filePath(u"clip"_s)};
        request.idle = 10s;
        return request;
    }

    QByteArray file() const
    {
        QFile file(folder.filePath(u"clip"_s));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

    // Falls silent in the first reply.
    HttpServer::Handler silentHalfway() const
    {
        return [this, requests = 0](const HttpSeen &request) mutable {
            HttpAnswer answer = fileAnswer(request, clip, "\"one\"");
            answer.cut = ++requests == 1 ? Cut::InBody : Cut::Nowhere;
            answer.silent = true;
            return answer;
        };
    }

    const QTemporaryDir folder;
    const QByteArray clip = someBytes(40'000'000);
};

TEST_F(Download, GoesOnWhereItBroke)
{
    std::atomic<int> requests = 0;
    HttpServer server([&](const HttpSeen &request) {
        HttpAnswer answer = fileAnswer(request, clip, "\"one\"");
        const int number = ++requests;
        if (number == 3)
            return HttpAnswer{.status = 503, .body = "Come back later."};
        if (number < 5)
            answer.cut = Cut::InBody;
        return answer;
    });
    HttpRequest request = to(server.url());
    std::atomic<qint64> last = 0;
    request.progress = [&](qint64 received, qint64 total) {
        last = received;
        EXPECT_EQ(total, clip.size());
    };
    const HttpReply reply = session.send(request).result();
    EXPECT_TRUE(reply.ok());
    EXPECT_TRUE(reply.body.isEmpty());
    EXPECT_EQ(last, clip.size());
    EXPECT_TRUE(file() == clip);
    qint64 asked = 0;
    for (const HttpSeen &seen : server.seen())
        asked += seen.headers.contains("range");
    EXPECT_EQ(asked, 4);
}

TEST_F(Download, StartsAgainWhenTheFileHasChanged)
{
    const QByteArray changed = clip.first(1'000'000).toHex();
    HttpServer server([&, requests = 0](const HttpSeen &request) mutable {
        if (++requests > 1)
            return fileAnswer(request, changed, "\"two\"");
        HttpAnswer answer = fileAnswer(request, clip, "\"one\"");
        answer.cut = Cut::InBody;
        return answer;
    });
    EXPECT_TRUE(session.send(to(server.url())).result().ok());
    EXPECT_TRUE(file() == changed);
}

TEST_F(Download, SurvivesAServerThatIsGoneForAWhile)
{
    HttpServer server(silentHalfway());
    HttpRequest request = to(server.url());
    std::atomic<bool> begun = false;
    request.progress = [&](qint64, qint64) { begun = true; };
    QFuture<HttpReply> future = session.send(request);
    while (!begun)
        std::this_thread::sleep_for(1ms);
    server.goAway();
    std::this_thread::sleep_for(500ms);
    server.comeBack();
    EXPECT_TRUE(future.result().ok());
    EXPECT_TRUE(file() == clip);
}

TEST_F(Download, AsksAgainWhenAConnectionFallsSilent)
{
    HttpServer server(silentHalfway());
    HttpRequest request = to(server.url());
    request.idle = 6s; // longer than a busy disk holds a download up
    EXPECT_TRUE(session.send(request).result().ok());
    EXPECT_TRUE(file() == clip);
    EXPECT_EQ(server.seen().size(), 2);
}

TEST_F(Download, GivesUpOnceItGetsNoFurther)
{
    HttpServer server([&](const HttpSeen &) {
        return HttpAnswer{.headers = {{"ETag", "W/\"weak\""}}, .body = clip, .cut = Cut::InBody};
    });
    HttpRequest request = to(server.url());
    request.idle = 500ms;
    const auto failure = failureOf(session.send(request));
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->kind, Kind::TimedOut);
    EXPECT_FALSE(QFile::exists(request.downloadFile));
}

TEST_F(Download, AnErrorIsAReplyAndNoFile)
{
    HttpServer server([&](const HttpSeen &) { return HttpAnswer{.status = 403, .body = "expired"}; });
    EXPECT_EQ(session.send(to(server.url())).result().body, "expired");
    EXPECT_FALSE(QFile::exists(folder.filePath(u"clip"_s)));
    HttpRequest nowhere = to(server.url());
    nowhere.downloadFile = folder.filePath(u"missing/clip"_s);
    EXPECT_THROW(session.send(nowhere).waitForFinished(), FileError);
}
