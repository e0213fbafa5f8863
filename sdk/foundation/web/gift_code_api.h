// The gift-code check. It has no endpoint yet, so every check ends in the error path.
#pragma once

#include "sdk/foundation/web/base_api.h"

namespace Myapi {

/// What every reply of the web API holds.
struct ApiResultOb {
    std::string message;
    int status = 0;
};

struct GiftCodeRewardOb {
    int amount = 0, type = 0;
};

struct GiftCodeOb : ApiResultOb {
    std::vector<GiftCodeRewardOb> rewards;

    static GiftCodeOb FromJson(const JsonValue& reply);
};

class GiftCodeAPI : public SingleTonApi<GiftCodeAPI, GiftCodeOb> {
  public:
    void check(const std::string& code, ResultCallback callback);

  protected:
    void OnError(int64_t idRequest, const std::string&) override { Answer(idRequest, std::nullopt); }
    void Process(int64_t idRequest, const GiftCodeOb& result) override { Answer(idRequest, result); }
};

}  // namespace Myapi
