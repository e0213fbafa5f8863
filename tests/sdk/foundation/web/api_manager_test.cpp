/*
 * Sends requests through ApiManager and GiftCodeAPI to a local test server and compares what went
 * over the wire with what the callbacks were told. Sending only starts a request, and the answers
 * arrive during Wait, so the tests send first, then wait, then compare. The callbacks append to
 * one shared list, which makes the order of the replies part of what is checked.
 */
#include "sdk/foundation/web/gift_code_api.h"
#include "tests/support/web_test.h"

namespace Myapi {
namespace {
struct ApiManagerTest : WebTest {
    Texts replies;
    // A failure is recorded without its text, so an error page and a timeout look the same in the
    // list.
    const ApiManager::Callback note = [this](bool ok, const std::string& text) {
        replies.push_back(ok ? text : "failed");
    };
};

TEST_F(ApiManagerTest, EachKindOfRequestHasItsOwnWireForm) {
    ApiManager& api = *ApiManager::Instance;
    server.Answer("/", {.body = "fine"});
    Files::Write(home + "/shot.png", "pixels");
    api.getRequest(server.Url("/get"), note);
    api.postRequest(server.Url("/empty"), note);
    api.postRequest(server.Url("/text"), R"({"a":"é b"})", note);
    api.postRequest(server.Url("/bytes"), std::vector<uint8_t>{'{', '}'}, note);
    api.postRequest(server.Url("/fields"), {{"b", "1&"}, {"a", "2"}}, {}, note);
    api.postRequest(server.Url("/files"), {{"who", "me"}}, {{"photo", home + "/shot.png"}}, note);
    // The server answers any path with "fine", so this failure can only come from the file that
    // does not exist. It too is reported during Wait and not from inside the call, as the empty
    // list below shows.
    api.postRequest(server.Url("/lost"), {}, {{"photo", home + "/missing.png"}}, note);
    api.getRequest(server.Url("/unheard"), {});
    EXPECT_TRUE(replies.empty());
    Wait(0.02);
    EXPECT_EQ(replies, (Texts{"fine", "fine", "fine", "fine", "fine", "fine", "failed"}));

    const std::string form = "application/x-www-form-urlencoded";
    const Texts expected[] = {
        {"/get", "GET", "", ""},
        {"/empty", "POST", form, ""},
        {"/text", "POST", form, "%7B%22a%22%3A%22%C3%A9%20b%22%7D"},
        {"/bytes", "POST", "application/json", "{}"},
        {"/fields", "POST", form, "b=1%26&a=2"},
        {"/files", "POST", "multipart/form-data", "who[]=me\nphoto[shot.png]=pixels"},
        {"/unheard", "GET", "", ""},
    };
    for (const Texts& wire : expected) {
        auto request = server.Requests(wire[0]).at(0);
        // Cuts off parameters such as the multipart boundary, which differs between requests.
        // Without a semicolon find gives npos and the whole type is kept.
        const std::string type = request.headers["content-type"];
        EXPECT_EQ((Texts{request.path, request.method, type.substr(0, type.find(';')), request.body}), wire);
    }
}

TEST_F(ApiManagerTest, OnlyAGoodReplyIsCachedAndItAnswersWhileOffline) {
    ApiManager& api = *ApiManager::Instance;
    const RequestOptions cached{.isgetCache = true, .isCache = true};
    server.Answer("/long", {.body = "longer"});
    server.Answer("/short", {.body = "short"});
    server.Answer("/error", {.status = 500, .body = "an error page"});
    server.Answer("/slow", {.body = "too late", .delaySeconds = 60});
    for (auto path : {"/long", "/short", "/error"}) api.getRequest(server.Url(path), note, cached);
    api.getRequest(server.Url("/slow"), note, {.timeout = 0.05f});
    Wait(0.02);
    EXPECT_EQ(std::exchange(replies, {}), (Texts{"longer", "short", "failed", "failed"}));

    Http::SimulateReachability(Reachability::None);
    for (auto path : {"/long", "/short", "/error"}) api.getRequest(server.Url(path), note, cached);
    Wait(0.18);
    // The reply "short" was delivered while online but was not cached: its 5 characters are too
    // few, while the 6 of "longer" suffice. The cached answer also comes later than the two
    // failures, between 0.18 and 0.22 seconds.
    EXPECT_EQ(replies, (Texts{"failed", "failed"}));
    Wait(0.04);
    EXPECT_EQ(replies.back(), "longer");
}

TEST_F(ApiManagerTest, TheOnlineTimeIsTheDateHeaderOnTheLocalClock) {
    // POSIX counts the offset westward, so XXX-2 is a zone two hours ahead of UTC. Noon GMT then
    // reads as 14:00, which is 7,200,000 ms past beginning. A date that cannot be parsed gives -1.
    setenv("TZ", "XXX-2", 1);
    tzset();
    Services::time_address = server.Url("/");
    std::vector<int64_t> times;
    for (auto date : {"Sat, 26 Dec 2026 12:00:00 GMT", "soon"}) {
        server.Answer("/", {.headers = {{"Date", date}}});
        ApiManager::Instance->getTimeOnline(
            [&](bool ok, int64_t time) { times.push_back(ok ? time - beginning : time); });
        Wait(0.02);
    }
    EXPECT_EQ(times, (std::vector<int64_t>{2 * 3600'000, -1}));
}

TEST_F(ApiManagerTest, AClientMatchesRepliesToItsCallbacksOnce) {
    GiftCodeAPI client;
    ApiManager::Instance->listApi.push_back(&client);
    EXPECT_EQ(&GiftCodeAPI::Instance(), &client);
    const auto noteGift = [&](const std::optional<GiftCodeOb>& gift) {
        replies.push_back(gift ? gift->message + std::to_string(gift->rewards.at(0).amount) : "nothing");
    };
    EXPECT_EQ(client.addQueueCallback(7, noteGift), 7);
    EXPECT_EQ(client.addQueueCallback(7, noteGift), 8);
    EXPECT_EQ(client.addQueueCallback(3, {}), 3);
    server.Answer("/gift", {.body = R"({"message":"coins ","status":1,"rewards":[{"amount":50,"type":0}]})"});
    server.Answer("/page", {.body = "<html>"});
    Services::api_address = server.Url();
    client.GetRequest(8, ApiManager::baseAppUrl() + "/gift");
    client.PostRequest(7, server.Url("/page"), {}, std::string("text"));
    // The callback under 8 was used up by the first reply, so this one adds nothing to the list:
    // four requests, three entries. The id 8 itself came from asking for 7 while it was taken.
    client.GetRequest(8, server.Url("/gift"));
    client.check("code", noteGift);
    Wait(0.02);
    EXPECT_EQ(replies, (Texts{"coins 50", "nothing", "nothing"}));
}
}  // namespace
}  // namespace Myapi
