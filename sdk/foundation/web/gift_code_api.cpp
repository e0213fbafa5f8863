/*
 * Copies a JSON reply into a result, and files the callback of a check under the current time
 * before it posts the request.
 */
#include "sdk/foundation/web/gift_code_api.h"

#include "sdk/foundation/device/game_helper.h"

namespace Myapi {

GiftCodeOb GiftCodeOb::FromJson(const JsonValue& reply) {
    // The first inner braces fill the ApiResultOb base, the second leave the rewards empty.
    GiftCodeOb result{{reply["message"].Text(), reply["status"].Int()}, {}};
    for (const JsonValue& reward : reply["rewards"].Items())
        result.rewards.push_back({reward["amount"].Int(), reward["type"].Int()});
    return result;
}

void GiftCodeAPI::check(const std::string&, ResultCallback callback) {
    PostRequest(addQueueCallback(GameHelper::CurrentTimeMilisReal(), std::move(callback)), "", {});
}

}  // namespace Myapi
