// Requests to the maker's servers. Each runs on its own, and calls back once in a later frame.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/platform/http.h"
#include "engine/scene/component.h"

namespace Myapi {

class BaseApi;

struct RequestOptions {
    float timeout = -1;       // seconds; 0 or less leaves the engine's limit
    bool isgetCache = false;  // while offline, a cached reply answers
    bool isCache = false;     // the reply is cached
};

class ApiManager : public Component {
  public:
    inline static Ref<ApiManager> Instance;

    static const std::string& baseAppUrl();
    static constexpr const char* API_GIFT_CODE = "checkgiftcode?";

    /// With true and the reply, or false and the error.
    using Callback = std::function<void(bool ok, const std::string& text)>;

    void getRequest(const std::string& url, Callback callback, RequestOptions options = {});
    /// An empty form.
    void postRequest(const std::string& url, Callback callback, RequestOptions options = {});
    /// The whole text percent-encoded, as a form body.
    void postRequest(const std::string& url, const std::string& data, Callback callback, RequestOptions options = {});
    /// The bytes as they are, as JSON.
    void postRequest(const std::string& url, const std::vector<uint8_t>& data, Callback callback,
                     RequestOptions options = {});
    /// A form of texts and of files by path; multipart when there are files.
    void postRequest(const std::string& url, const HttpFields& fields, const HttpFields& files, Callback callback,
                     RequestOptions options = {});

    /// The date header of the page at `time_address`, as milliseconds from 1970 to that time on the local clock.
    /// (false, -1) on failure.
    void getTimeOnline(std::function<void(bool ok, int64_t milliseconds)> callback);

    /// Of the reply that a callback is being told of; 0 when no server answered.
    int replyStatus = 0;

    /// Empty when there is none.
    static std::string getCache(const std::string& url);
    /// Addresses and texts of five characters or fewer are not kept.
    static void saveCache(const std::string& url, const std::string& text);

    /// Clients that SingleTonApi::Instance finds instead of making its own.
    std::vector<BaseApi*> listApi;
    template <class T>
    T* checkApi() const {
        for (BaseApi* api : listApi)
            if (auto found = dynamic_cast<T*>(api)) return found;
        return nullptr;
    }

    void Awake() override;

  private:
    void Send(HttpRequest request, Callback callback, RequestOptions options);
};

}  // namespace Myapi
