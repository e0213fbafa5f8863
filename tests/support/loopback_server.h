// A real HTTP server on loopback that records what it is asked, and can be slow, fail, hang up and lie.
//
//     LoopbackServer server;
//     server.Answer("/push", {.status = 500});
//     ... post to server.Url("/push"), run a frame ...
//     EXPECT_EQ(server.Requests()[0].body, ...);
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

class LoopbackServer {
  public:
    struct Request {
        std::string method, path, target;            // the target is path and query as they were sent
        std::map<std::string, std::string> headers;  // names in lower case
        std::map<std::string, std::string> query;    // decoded
        std::string body;                            // of a multipart form: "name[file name]=content" lines
    };
    enum class Fault {
        None,
        HangUp,   // closes the connection after the headers
        CutShort  // promises the whole body and sends half
    };
    struct Reply {
        int status = 200;
        std::string body = {};
        std::map<std::string, std::string> headers = {};
        double delaySeconds = 0;
        Fault fault = Fault::None;
    };
    enum class Scheme { Http, SelfSignedHttps };

    explicit LoopbackServer(Scheme scheme = Scheme::Http);
    ~LoopbackServer();

    std::string Url(const std::string& path = "") const;

    /// For every path with this prefix; the longest prefix wins, and any other path gets 404.
    void Answer(const std::string& pathPrefix, Reply reply);
    /// The function runs on a thread of the server.
    void AnswerWith(const std::string& pathPrefix, std::function<Reply(const Request&)> reply);

    /// Requests are recorded but not answered until Release.
    void Hold();
    void Release();
    /// Refuses connections until Start, which listens on the same port again.
    void Stop();
    void Start();

    /// In the order of arrival.
    std::vector<Request> Requests(const std::string& pathPrefix = "") const;
    /// False when that many have not arrived within ten seconds.
    bool WaitForRequests(size_t count, const std::string& pathPrefix = "") const;
    void ForgetRequests();

  private:
    struct Inner;
    std::unique_ptr<Inner> inner;
};
