/*
 * Checks how provider requests are sent, repeated and refused, and which words a failure ends in.
 * A local HttpServer answers with a fixed status and body, and at() presents it as the provider,
 * so requests pass through the real ProviderHTTP calls. failureOf() gives the failure as text to
 * compare, empty when nothing failed, while waited() hands back the response itself. Classifying a
 * refusal and adding the key need no server, so those functions are called directly.
 */
#include "providers/provider_http.h"
#include "support/http_server.h"
#include "support/waited.h"

#include <gtest/gtest.h>

namespace {

// The last member lists the domains that count as the provider. It has to match the host in the
// server's address, because the wording for a refused key depends on it.
ProviderHosts at(const HttpServer &server)
{
    return {server.url(), server.url(), server.url(), server.url(), {u"127.0.0.1"_s}};
}

} // namespace

TEST(ProviderHttp, FailsInTheWordsOfTheProvider)
{
    struct Case {
        int status;
        const char *body;
        const char *message;
    };
    // The message inside "error" wins over "detail". A list of details is joined with "; " and
    // repeats are dropped, so three entries with two distinct texts give "Too long; Too large".
    // Entries without a "msg", an empty body or HTML fall back to a phrase for the status.
    const Case cases[] = {
        {500, R"({"error": {"message": "Out of machines"}, "detail": "other"})", "Provider error 500: Out of machines"},
        {422, R"({"detail": "The image is too small"})", "Provider error 422: The image is too small"},
        {422, R"({"detail": [{"msg": "Too long"}, {"msg": "Too large"}, {"msg": "Too large"}]})",
            "Provider error 422: Too long; Too large"},
        {422, R"({"detail": [5, {}]})", "Provider error 422: unprocessable content"},
        {400, R"({"error": "No"})", "Provider error 400: No"},
        {500, "", "Provider error 500: internal server error"},
        {302, "<html>", "Provider error 302: redirected"},
    };
    HttpSession http;
    for (const Case &c : cases) {
        HttpServer server([&](const HttpSeen &) { return HttpAnswer{.status = c.status, .body = c.body}; });
        const HttpRequest request{.url = server.url()};
        EXPECT_EQ(failureOf(ProviderHTTP::send(request, {&http, at(server)})), QString::fromUtf8(c.message));
    }
}

// To take a passing failure for the end would make people pay again.
TEST(ProviderHttp, TellsTheModelsOwnErrorFromTroubleThatPasses)
{
    // The status alone does not decide. A 500 with a JSON detail is final, but with HTML it may
    // pass; a 504 is final only when "error_type" says request_timeout. A 429 stays passing even
    // with a detail list and an error type.
    const std::tuple<int, const char *, Refusal> cases[] = {
        {422, R"({"detail": "The image is too small"})", Refusal::Final},
        {422, "", Refusal::Final},
        {400, R"({"detail": [{"msg": "Too long"}]})", Refusal::Final},
        {500, R"({"detail": "Internal Server Error"})", Refusal::Final},
        {504, R"({"detail": "Too slow", "error_type": "request_timeout"})", Refusal::Final},
        {504, R"({"detail": "Too slow"})", Refusal::Later},
        {503, R"({"detail": [{"msg": "Try again"}]})", Refusal::Later},
        {429, R"({"detail": [{"msg": "Slow down"}], "error_type": "busy"})", Refusal::Later},
        {500, "<html>", Refusal::Later},
        {404, "<html>", Refusal::Later},
        {404, R"({"detail": "Request not found"})", Refusal::Unknown},
        {400, R"({"detail": "Request is still in progress"})", Refusal::Account},
        {403, R"({"detail": "User is locked. Reason: Exhausted balance."})", Refusal::Account},
    };
    for (const auto &[status, body, meaning] : cases)
        EXPECT_EQ(refusalOf({.status = status, .body = body}), meaning) << status << body;
}

TEST(ProviderHttp, RepeatsOnlyGetsAndOnlyWhileTheServerIsBusy)
{
    // The last number is how many requests the server must see: 6 is the first try plus five
    // repeats, 1 means no repeat. POST and PUT stay at 1 even for 503, which a GET repeats.
    const std::tuple<const char *, int, int> cases[] = {{"GET", 429, 6}, {"GET", 502, 6}, {"GET", 503, 6}, {"GET", 504, 6},
        {"GET", 500, 6}, {"GET", 404, 1}, {"POST", 503, 1}, {"PUT", 503, 1}};
    HttpSession http;
    for (const auto &[method, status, sent] : cases) {
        HttpServer server([status = status](const HttpSeen &) { return HttpAnswer{.status = status}; });
        const HttpRequest request{.method = method, .url = server.url()};
        // When the tries run out, the last response is returned with its status rather than thrown
        // as an error.
        EXPECT_EQ(waited(ProviderHTTP::sendPatiently(&http, request, std::chrono::milliseconds(1))).status, status);
        EXPECT_EQ(server.seen().size(), sent) << method << status;
    }
}

TEST(ProviderHttp, TellsWhenTheKeyIsRefused)
{
    HttpServer server([&](const HttpSeen &) { return HttpAnswer{.status = 403, .body = R"({"detail": "No balance"})"}; });
    HttpSession http;
    ProviderHosts hosts = at(server);
    // Without the callback the advice stops at the balance; a callback returning true adds the
    // sentence about switching the payment method.
    EXPECT_TRUE(failureOf(ProviderHTTP::send({.url = server.url()}, {&http, hosts})).endsWith(u"balance is not empty."));
    EXPECT_EQ(failureOf(ProviderHTTP::send({.url = server.url()}, {&http, hosts, [] { return true; }})),
        u"fal.ai refused your key for this request (403: No balance). Check that the key is still valid, that it "
        "may use this model, and that your fal.ai balance is not empty. Or switch the payment method to Pelora "
        "Credits."_s);
    hosts.domains = {u"7.0.0.1"_s};
    EXPECT_EQ(failureOf(ProviderHTTP::send({.url = server.url()}, {&http, hosts})), u"Provider error 403: No balance"_s)
        << "part of a name is no domain";
}

TEST(ProviderHttp, OnlyAnObjectIsAnAnswer)
{
    HttpSession http;
    for (const char *body : {"[]", "\"text\"", "no JSON"}) {
        HttpServer server([&](const HttpSeen &) { return HttpAnswer{.body = body}; });
        EXPECT_NE(failureOf(ProviderHTTP::sendForObject({.url = server.url()}, {&http, at(server)})), QString()) << body;
    }
}

TEST(ProviderHttp, TheKeyGoesToThreeHostsOnly)
{
    // Returns true when withKey() throws. On the accepted path it also checks that the key was
    // appended as the last header.
    const auto refused = [](const char *address) {
        try {
            const HttpRequest request = ProviderHTTP::withKey({.url = QUrl(QString::fromLatin1(address))}, u"k"_s, {});
            EXPECT_EQ(request.headers.last().second, "Key k");
            return false;
        } catch (const PeloraError &error) {
            EXPECT_EQ(error.message(), u"Unexpected provider job URL."_s);
            return true;
        }
    };
    for (const char *address : {"https://queue.fal.run/a/b", "https://rest.fal.ai/storage", "https://api.fal.ai:443/v1"})
        EXPECT_FALSE(refused(address)) << address;
    for (const char *address : {"http://queue.fal.run/a", "https://fal.ai/", "https://x.queue.fal.run/",
             "https://api.fal.ai:8443/", "https://api.fal.ai@example.com/", "https://queue.fal.run.example.com/", "/v1", ""})
        EXPECT_TRUE(refused(address)) << address;
}
