#include "tests/support/loopback_server.h"

#include <httplib.h>

#include <csignal>

// The library is not instrumented, so the thread sanitizer cannot see the guards of its function-local statics.
// Only the test server's threads run its code.
extern "C" const char* __tsan_default_suppressions() { return "race:libcpp-httplib.so"; }

namespace {
std::unique_ptr<httplib::Server> MakeSelfSignedServer() {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("127.0.0.1"), -1, -1,
                               0);
    // Naming itself as the issuer is what makes the certificate self-signed.
    X509_set_issuer_name(certificate.get(), name);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_set_pubkey(certificate.get(), key.get());
    // The signature covers all the fields set above, so it has to come last.
    X509_sign(certificate.get(), key.get(), EVP_sha256());
    return std::make_unique<httplib::SSLServer>(certificate.get(), key.get());
}

// Content is null for a GET, whose body stays empty. A repeated query key keeps one value, and a
// repeated header the last one met.
LoopbackServer::Request Record(const httplib::Request& sent, const httplib::ContentReader* content) {
    LoopbackServer::Request request{sent.method, sent.path, sent.target, {}, {sent.params.begin(), sent.params.end()},
                                    {}};
    for (auto& [name, value] : sent.headers) {
        std::string lowerCase = name;
        for (char& letter : lowerCase) letter = char(std::tolower(letter));
        request.headers[lowerCase] = value;
    }
    const auto append = [&](const char* bytes, size_t count) {
        request.body.append(bytes, count);
        return true;
    };
    // A field "a" holding 1 and a file "x.txt" sent as "log" holding hi become "a[]=1", a line
    // break and "log[x.txt]=hi".
    const auto beginPart = [&](const httplib::MultipartFormData& part) {
        request.body += (request.body.empty() ? "" : "\n") + part.name + "[" + part.filename + "]=";
        return true;
    };
    if (content) sent.is_multipart_form_data() ? (*content)(beginPart, append) : (*content)(append);
    return request;
}

void Write(const LoopbackServer::Reply& reply, httplib::Response& response) {
    response.status = reply.status;
    for (auto& [name, value] : reply.headers) response.set_header(name, value);
    // The library would compress a text once more.
    const std::string type = "application/octet-stream";
    if (reply.fault == LoopbackServer::Fault::None) return response.set_content(reply.body, type);
    // A body of 10 bytes is announced in full; CutShort sends 5 of them, HangUp none.
    const size_t sent = reply.fault == LoopbackServer::Fault::CutShort ? reply.body.size() / 2 : 0;
    // At least one byte is promised, because with a length of 0 the library would not ask the
    // provider and the reply would end normally.
    response.set_content_provider(std::max<size_t>(reply.body.size(), 1), type,
                                  [part = reply.body.substr(0, sent)](size_t, size_t, httplib::DataSink& sink) {
                                      sink.write(part.data(), part.size());
                                      return false;
                                  });
}
}  // namespace

struct LoopbackServer::Inner {
    Scheme scheme;
    int port = 0;
    std::unique_ptr<httplib::Server> server;
    std::thread thread;

    std::mutex lock;
    std::condition_variable changed;
    std::map<std::string, std::function<Reply(const Request&)>> answers;
    std::vector<Request> requests;
    bool isHolding = false, isStopping = false;

    void Change(const std::function<void()>& change) {
        std::lock_guard held(lock);
        change();
        changed.notify_all();
    }

    // Runs on the server's threads. The request is recorded before the wait and its answer chosen
    // after it, so a test can hold, wait for the request, change the answer and release.
    void Serve(const Request& request, httplib::Response& response) {
        std::unique_lock held(lock);
        requests.push_back(request);
        changed.notify_all();
        changed.wait(held, [&] { return !isHolding || isStopping; });
        Reply reply{.status = 404};
        // A longer prefix sorts after its own beginning, so walking backwards meets "/a/b" before
        // "/a" for the path "/a/b/c".
        const auto answer = std::find_if(answers.rbegin(), answers.rend(),
                                         [&](auto& entry) { return request.path.starts_with(entry.first); });
        // The function is called with the lock held, so it must not call the server's own methods
        // that take it.
        if (answer != answers.rend()) reply = answer->second(request);
        // The wait gives up the lock, so a slow reply does not delay others, and stopping cuts it
        // short.
        changed.wait_for(held, std::chrono::duration<double>(reply.delaySeconds), [&] { return isStopping; });
        if (isStopping) reply = {.fault = Fault::HangUp};
        Write(reply, response);
    }

    // The caller must hold the lock.
    std::vector<Request> Matching(const std::string& pathPrefix) const {
        std::vector<Request> found;
        for (auto& request : requests)
            if (request.path.starts_with(pathPrefix)) found.push_back(request);
        return found;
    }
};

LoopbackServer::LoopbackServer(Scheme scheme) : inner(std::make_unique<Inner>()) {
    // Writing to a connection that the client has closed would otherwise end the whole test
    // program.
    std::signal(SIGPIPE, SIG_IGN);
    inner->scheme = scheme;
    Start();
}

LoopbackServer::~LoopbackServer() { Stop(); }

void LoopbackServer::Start() {
    if (inner->server) return;
    // Left set, the flag would make the new server hang up on every request.
    inner->Change([&] { inner->isStopping = false; });
    inner->server = inner->scheme == Scheme::Http ? std::make_unique<httplib::Server>() : MakeSelfSignedServer();
    httplib::Server& server = *inner->server;
    server.set_keep_alive_max_count(1);  // an idle connection would delay Stop
    // Not the library's SO_REUSEPORT, with which two tests could be given one port.
    server.set_socket_options([](socket_t socket) {
        const int on = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    });
    server.Get(".*", [this](auto& sent, auto& response) { inner->Serve(Record(sent, nullptr), response); });
    server.Post(
        ".*", [this](const httplib::Request& sent, httplib::Response& response, const httplib::ContentReader& content) {
            inner->Serve(Record(sent, &content), response);
        });
    if (inner->port == 0) {
        inner->port = server.bind_to_any_port("127.0.0.1");
    } else if (!server.bind_to_port("127.0.0.1", inner->port)) {
        inner->port = -1;
    }
    if (inner->port < 0) throw std::runtime_error("the test server found no port");
    // The port is bound already. The wait below matters because the library ignores a stop that
    // comes before it is running, and Stop would then join forever.
    inner->thread = std::thread([&server] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
}

void LoopbackServer::Stop() {
    if (!inner->thread.joinable()) return;
    // Wakes handlers that are held or delayed; the join would wait for them otherwise. The server
    // is destroyed only after its thread has ended.
    inner->Change([&] { inner->isStopping = true; });
    inner->server->stop();
    inner->thread.join();
    inner->server.reset();
}

std::string LoopbackServer::Url(const std::string& path) const {
    return (inner->scheme == Scheme::Http ? "http" : "https") + ("://127.0.0.1:" + std::to_string(inner->port)) + path;
}

void LoopbackServer::Answer(const std::string& pathPrefix, Reply reply) {
    AnswerWith(pathPrefix, [reply](const Request&) { return reply; });
}

void LoopbackServer::AnswerWith(const std::string& pathPrefix, std::function<Reply(const Request&)> reply) {
    inner->Change([&] { inner->answers[pathPrefix] = std::move(reply); });
}

void LoopbackServer::Hold() {
    inner->Change([&] { inner->isHolding = true; });
}

void LoopbackServer::Release() {
    inner->Change([&] { inner->isHolding = false; });
}

void LoopbackServer::ForgetRequests() {
    inner->Change([&] { inner->requests.clear(); });
}

std::vector<LoopbackServer::Request> LoopbackServer::Requests(const std::string& pathPrefix) const {
    std::lock_guard held(inner->lock);
    return inner->Matching(pathPrefix);
}

bool LoopbackServer::WaitForRequests(size_t count, const std::string& pathPrefix) const {
    std::unique_lock held(inner->lock);
    // Counts again after each change, and returns the last comparison when the time is up.
    return inner->changed.wait_for(held, std::chrono::seconds(10),
                                   [&] { return inner->Matching(pathPrefix).size() >= count; });
}
