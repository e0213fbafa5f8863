// Any text as any remote value, and as conversion data: the parsers refuse it or store it, and thresholds stay numbers.
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/platform/http.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/stand_ins/stand_ins.h"
#include "tests/support/fuzz_home.h"

namespace {

/// Gives the text for one key, chosen by its place among those that the parsers ask for.
struct OneValue : RemoteConfigService {
    std::string text;
    size_t place = 0;
    mutable std::vector<std::string> keys;

    std::string GetValue(const std::string& key) const override {
        if (text.empty()) keys.push_back(key);
        return !text.empty() && key == keys[place % keys.size()] ? text : "";
    }
} remote;

/// Fuzzers run three folders below the project's root.
std::string FindData(const char* folder) { return std::filesystem::absolute("../../..") / folder; }

/// The JSON parsers are far behind the first byte that random input gets right.
std::string Framed(uint8_t frame, const std::string& text) {
    constexpr const char* frames[] = {
        "@",
        R"({"ver":@,"id":@,"status":@,"version":@,"day":@,"games":[]})",
        R"({"ver":1,"id":1,"status":1,"version":5,"games":@,"link":"@","media_source":"@","campaign":"@"})",
        (R"({"ver":1,"id":1,"games":[{"pkg":"@","name":"@","appid":"","icon":"@","link":"","des":"@","gameId":"@",)"
         R"("playAbleAds":"","isStatic":0,"linkStore":"@"}]})"),
    };
    std::string framed;
    for (char letter : std::string_view(frames[frame % std::size(frames)]))
        framed += letter == '@' ? text : std::string(1, letter);
    return framed;
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    Files::SetDataFolders({FindData("data"), FindData("build/made")});
    static const FuzzHome home;
    StandIns::Install();
    Http::SimulateReachability(Reachability::None);
    analyticsServices.remoteConfig = &remote;
    Instantiate("sdk.yaml", scene.Root());
    FIRhelper::Instance->remote.parserConfig();  // collects the keys
    std::atexit([] { scene.Clear(); });
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 3) return 0;
    remote.place = data[0];
    remote.text = Framed(data[1], std::string(reinterpret_cast<const char*>(data + 2), size - 2));
    settings.DeleteAll();
    FIRhelper::Instance->remote.parserConfig();
    FIRhelper::logEventAdsPaidAdmob("p", "banner", "admob", "unit", 5000000, 0, "USD");
    if (!std::isfinite(settings.GetFloat("mem_tcpa_ltv_top")) || !std::isfinite(AdRevenue::ValueDailyAdRevenew))
        __builtin_trap();

    AppsFlyerHelperScript::Instance->onConversionDataSuccess(remote.text);
    AppsFlyerHelperScript::Instance->OnDeepLink({DeepLink::Found, true, {{"deep_link_value", remote.text}}});
    if (LoggedErrors() > 0) __builtin_trap();
    return 0;
}
