// Typed clients of the maker's web API, which match replies to requests by an id.
#pragma once

#include <map>
#include <optional>

#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/web/api_manager.h"

namespace Myapi {

class BaseApi : public Trackable {
  public:
    virtual void onLoadOk(int64_t idRequest, const std::string& data) = 0;
    virtual void onLoadErr(int64_t idRequest, const std::string& error) = 0;

    void GetRequest(int64_t idRequest, const std::string& url, RequestOptions options = {}) {
        if (HasManager(idRequest)) ApiManager::Instance->getRequest(url, ReplyTo(idRequest), options);
    }
    /// The content is that of one of ApiManager's posts: nothing, a text, bytes, or fields and files.
    template <class... Content>
    void PostRequest(int64_t idRequest, const std::string& url, RequestOptions options, const Content&... content) {
        if (HasManager(idRequest)) ApiManager::Instance->postRequest(url, content..., ReplyTo(idRequest), options);
    }

  private:
    bool HasManager(int64_t idRequest) {
        if (!ApiManager::Instance) onLoadErr(idRequest, "There is no ApiManager");
        return bool(ApiManager::Instance);
    }
    ApiManager::Callback ReplyTo(int64_t idRequest) {
        return [self = Ref<BaseApi>(this), idRequest](bool ok, const std::string& text) {
            if (self) ok ? self->onLoadOk(idRequest, text) : self->onLoadErr(idRequest, text);
        };
    }
};

/// A client with one instance. TResult has `static TResult FromJson(const JsonValue&)`.
template <class TApi, class TResult>
class SingleTonApi : public BaseApi {
  public:
    /// With nullopt after an error.
    using ResultCallback = std::function<void(const std::optional<TResult>&)>;

    static TApi& Instance() {
        if (!_instance && ApiManager::Instance) _instance = ApiManager::Instance->checkApi<TApi>();
        if (!_instance) {
            static TApi own;
            _instance = &own;
        }
        return *_instance;
    }

    /// The id under which the callback waits: the proposed one, or the next free one above it.
    int64_t addQueueCallback(int64_t idRequest, ResultCallback callback) {
        if (!callback) return idRequest;
        idCurrMax = idCurrMax < 0 ? idRequest : std::max(idRequest, idCurrMax + 1);
        callBacks[idCurrMax] = std::move(callback);
        return idCurrMax;
    }

    void onLoadOk(int64_t idRequest, const std::string& data) override {
        const JsonValue reply = JsonDecoder::DecodeText(data);
        if (!reply.IsObject()) return OnError(idRequest, "The reply is no JSON object");
        Process(idRequest, TResult::FromJson(reply));
    }
    void onLoadErr(int64_t idRequest, const std::string& error) override { OnError(idRequest, error); }

  protected:
    virtual void OnError(int64_t /*idRequest*/, const std::string& /*error*/) {}
    virtual void Process(int64_t /*idRequest*/, const TResult&) {}

    /// Calls and forgets the callback that waits under this id, if there is one.
    void Answer(int64_t idRequest, const std::optional<TResult>& result) {
        if (auto waiting = callBacks.extract(idRequest)) waiting.mapped()(result);
    }

  private:
    inline static Ref<TApi> _instance;
    int64_t idCurrMax = -1;
    std::map<int64_t, ResultCallback> callBacks;
};

}  // namespace Myapi
