/*
 * Real requests go to a small server on this machine, which answers each path as the test told it
 * to and records what arrived. A transfer makes progress as the scene runs its frames, so a test
 * sends, steps frames until the transfer has ended, and then looks at the response and at the
 * server's record. The patience, the simulated reachability and the clock are shared by the whole
 * process, so the fixture sets or restores them around each test. The last test checks the
 * encodings alone, without a server.
 */
#include "engine/platform/http.h"

#include <gtest/gtest.h>

#include "engine/base/encoding.h"
#include "engine/base/files.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "tests/support/loopback_server.h"
#include "tests/support/world.h"

namespace {
using Fault = LoopbackServer::Fault;

struct HttpTest : testing::Test {
    HttpTest() { device.UseSteppedClock(0); }
    ~HttpTest() override {
        ResetWorld();
        Http::SetPatience(2);
        Http::SimulateReachability({});
    }

    // Runs frames until the answer is there. Even a request that is refused, such as one without
    // an address, must still be running right after Send: its failure arrives in a frame like any
    // other answer.
    static HttpResponse Fetch(HttpRequest request) {
        const HttpTransfer transfer = Http::Send(std::move(request), nullptr);
        EXPECT_TRUE(transfer.IsRunning());
        while (transfer.IsRunning()) scene.Frame(0.02);
        return transfer.Response();
    }

    LoopbackServer server;
};

TEST_F(HttpTest, APostArrivesAsSentAndIsAnsweredInTheNextSteppedFrame) {
    // The server takes 0.05 seconds and only one frame of 0.02 is run, so that frame has to wait
    // for the answer. A patience of 60 keeps a slow machine from cutting the wait short.
    Http::SetPatience(60);
    server.Answer("/push", {.body = "thanks", .headers = {{"X-Mood", "Good"}}, .delaySeconds = 0.05});
    // The length is given because of the zero byte, at which a string made from the literal alone
    // would end.
    const std::string body("a\0b\n", 4);
    std::vector<HttpResponse> responses;
    Http::Send({server.Url("/push?a=1"), body, {{"Content-Type", "application/json"}}, {{"X-API-KEY", "k"}}}, nullptr,
               [&](auto& response) { responses.push_back(response); });
    scene.Frame(0.02);
    ASSERT_EQ(responses.size(), 1u);
    EXPECT_TRUE(responses[0].ok);
    EXPECT_EQ(responses[0].body, "thanks");
    // Sent as X-Mood but found in lower case, as are the request headers below.
    EXPECT_EQ(responses[0].headers["x-mood"], "Good");
    auto request = server.Requests().at(0);
    EXPECT_EQ(request.method + " " + request.target, "POST /push?a=1");
    EXPECT_EQ(request.body, body);
    EXPECT_EQ(request.headers["content-type"], "application/json");
    EXPECT_EQ(request.headers["x-api-key"], "k");
}

TEST_F(HttpTest, BadServersAreFailuresAndLeaveNoFile) {
    const std::string path = testing::TempDir() + "http_download";
    const LoopbackServer::Reply replies[] = {
        {.status = 500},
        {.body = "abcd", .fault = Fault::HangUp},
        {.body = "abcd", .fault = Fault::CutShort},
        {.body = std::string(101, 'x')},
        {.delaySeconds = 60},
        {.status = 302, .headers = {{"Location", "file:///etc/passwd"}}},
        {.status = 302, .headers = {{"Location", "/again"}}},
    };
    for (auto& reply : replies) {
        SCOPED_TRACE(&reply - replies);
        server.Answer("/", reply);
        // Only the slow reply may run into the time limit. The others get 30 seconds, so that they
        // fail for their own reason.
        const double limit = reply.delaySeconds > 0 ? 0.1 : 30;
        // The limit of 100 bytes is one less than the longest reply, which must fail for that
        // alone.
        const auto response =
            Fetch({.url = server.Url("/"), .timeoutSeconds = limit, .maxResponseBytes = 100, .saveTo = path});
        EXPECT_FALSE(response.ok);
        EXPECT_NE(response.error, "");
        // Nothing may be left at the path, not even the part that arrived before the failure.
        EXPECT_FALSE(Files::Read(path));
    }
    server.Stop();
    EXPECT_FALSE(Fetch({server.Url("/")}).ok);
    server.Start();
    server.Answer("/", {.body = "abc"});
    EXPECT_EQ(Fetch({.url = server.Url("/"), .saveTo = path}).sha256, Sha256Hex("abc"));
    EXPECT_EQ(Files::Read(path), "abc");
    // The path is a file by now, so no folder can exist below it and saving has to fail.
    EXPECT_FALSE(Fetch({.url = server.Url("/"), .saveTo = path + "/no/folder"}).ok);
}

TEST_F(HttpTest, AServerMayCompressAndABrokenCompressionIsAFailure) {
    // The length is given since the packed bytes contain zeros.
    const std::string packed(
        "\x1f\x8b\x08\0\0\0\0\0\x02\x03\xcb\x48\xcd\xc9\xc9\xd7\x51\x28\xcf\x2f\xca\x49\x01\0\x3a\x72\xab\xff\x0c\0\0"
        "\0",
        32);
    server.Answer("/", {.body = packed, .headers = {{"Content-Encoding", "gzip"}}});
    EXPECT_EQ(Fetch({server.Url("/")}).body, "hello, world");
    // Plain text that claims to be gzip is a failure; it is not handed on as it came.
    server.Answer("/", {.body = "hello", .headers = {{"Content-Encoding", "gzip"}}});
    EXPECT_FALSE(Fetch({server.Url("/")}).ok);
}

TEST_F(HttpTest, UnsafeRequestsNeverLeave) {
    const HttpFields key = {{"X-API-KEY", "k"}};
    EXPECT_EQ(Fetch({""}).error, "No address is set");
    EXPECT_EQ(Fetch({"file:///etc/passwd"}).error, "The address is not http or https");
    for (auto url : {"http://host.invalid/", "http://127.0.0.1@host.invalid/", "http://127.0.0.1.invalid/"}) {
        EXPECT_EQ(Fetch({.url = url, .secretHeaders = key}).error, "A private request needs https");
        EXPECT_EQ(Fetch({.url = url, .isPrivate = true}).error, "A private request needs https");
    }
    // The line break inside the value would begin a second header, C.
    EXPECT_FALSE(Fetch({.url = server.Url("/"), .headers = {{"A", "b\r\nC: d"}}}).ok);
    EXPECT_NE(Http::NetworkReachability(server.Url()), Reachability::None);
    Http::SimulateReachability(Reachability::None);
    EXPECT_FALSE(Fetch({server.Url("/")}).ok);
    // The server was up all along, so an empty record shows that the refused requests were stopped
    // before they were sent.
    EXPECT_TRUE(server.Requests().empty());
}

TEST_F(HttpTest, ARedirectKeepsThePostButNeverCarriesAKey) {
    server.Answer("/old", {.status = 302, .headers = {{"Location", "/new"}}});
    server.Answer("/new", {});
    // With a key the redirect is not followed at all and counts as a failure. Without one it is
    // followed, and the body goes along although many clients drop it at a 302.
    EXPECT_FALSE(Fetch({.url = server.Url("/old"), .body = "x", .secretHeaders = {{"X-API-KEY", "k"}}}).ok);
    EXPECT_TRUE(server.Requests("/new").empty());
    EXPECT_TRUE(Fetch({server.Url("/old"), "x"}).ok);
    EXPECT_EQ(server.Requests("/new").at(0).body, "x");
}

TEST_F(HttpTest, AnUnknownCertificateIsRefused) {
    LoopbackServer impostor(LoopbackServer::Scheme::SelfSignedHttps);
    impostor.Answer("/", {});
    EXPECT_NE(Fetch({impostor.Url("/")}).error.find("certificate"), std::string::npos);
    // The handshake has to fail before the request is sent, so the server has nothing on record.
    EXPECT_TRUE(impostor.Requests().empty());
}

TEST_F(HttpTest, FramesGoOnBesideASilentServerAndADestroyedOwnerIsNotCalled) {
    // With so short a patience a frame goes on without the answer and does not wait for the silent
    // server.
    Http::SetPatience(0.01);
    server.Answer("/", {});
    server.Hold();
    auto owner = std::make_unique<Trackable>();
    const HttpTransfer orphan = Http::Send({server.Url("/")}, owner.get(), [](auto&) { FAIL(); });
    const HttpTransfer kept = Http::Send({server.Url("/")}, nullptr);
    // Both requests must have reached the server before the owner goes, or the test would not
    // cover an answer that is still due.
    ASSERT_TRUE(server.WaitForRequests(2));
    scene.Frame(0.02);
    EXPECT_TRUE(orphan.IsRunning());
    // The callback fails the test if it is called, so the owner must be gone before the server is
    // let go.
    owner.reset();
    server.Release();
    while (kept.IsRunning() || orphan.IsRunning()) scene.Frame(0.02);
    EXPECT_TRUE(kept.Response().ok);
}

TEST(Encoding, MatchesThePublishedVectors) {
    EXPECT_EQ(Sha256Hex("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Base64("") + Base64("fo") + Base64("foobar"), "Zm8=Zm9vYmFy");
    // A space becomes %20 and not a plus, and é becomes its two UTF-8 bytes. In the other
    // direction a plus stays a plus, and an escape that is cut short stays as it is.
    EXPECT_EQ(Http::FormEncoded({{"a b", "é&=+~"}, {"c", ""}}), "a%20b=%C3%A9%26%3D%2B~&c=");
    EXPECT_EQ(UrlUnescape("%C3%A9+%2"), "é+%2");
}
}  // namespace
