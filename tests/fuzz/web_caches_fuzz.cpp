// Any address has a usable cache file; any cached picture, promotion list or click memory is read without harm.
#include "engine/graphics/bitmap.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/promo/cross_promotion.h"
#include "sdk/analytics/promo/more_game_ob.h"
#include "sdk/foundation/web/api_manager.h"
#include "sdk/foundation/web/image_loader.h"
#include "tests/support/fuzz_home.h"

static void CheckCache(const std::string& url) {
    // A slash in the name would lead to another folder.
    if (ImageLoader::url2nameData(url, DataKind::Image).find('/') != std::string::npos) __builtin_trap();
    Myapi::ApiManager::saveCache(url, "a reply");
    // Addresses of up to five letters may go without a stored reply, but saving them must still do
    // no harm.
    if (url.size() > 5 && Myapi::ApiManager::getCache(url) != "a reply") __builtin_trap();
    std::filesystem::remove_all(Files::Home() + "/caches");
}

// Random bytes hardly begin like a picture, so the text also follows two fixed bytes and the front
// of a real PNG. The remainder is smaller than the PNG's size, so that one is always cut short; an
// empty text cuts it to nothing.
static void CheckPictures(const std::string& text) {
    static const std::string png = Bitmap(9, 9).EncodePng();
    Bitmap::Decode(text);
    Bitmap::Decode("\xff\xd8" + text);
    Bitmap::Decode(png.substr(0, text.size() % png.size()) + text);
}

static void CheckPromotion(const std::string& text) {
    // The text stands in five fields at once, so any separator inside it would show when the
    // record is read back.
    MoreGameOb written{text, text, text, 1, 0, text, text}, read;
    if (!read.fromString(written.ToString()) || read != written) __builtin_trap();
    read.fromString(text);

    for (auto key : {"mem_game_promo_click", "mem_game_ntpromo_click", "mem_game_will_promo"})
        settings.SetText(key, text);
    // In the second list a sound game comes first, so the text is met in the middle of the array.
    for (auto& list : {text, R"({"games":[{"pkg":"a","ad_h":"b"},)" + text + "]}"}) {
        settings.SetText("cf_game_promo", list);
        // A new object for each list keeps the games of the first from helping the second.
        CrossPromotion promotion;
        promotion.getGamePromo();
        promotion.nextPromo4Native();
        CrossPromotion::getListGamePromo(3);
        CrossPromotion::checkOvertimePromoClick();
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const FuzzHome home;
    const std::string text(reinterpret_cast<const char*>(data), size);
    CheckCache(text);
    CheckPictures(text);
    CheckPromotion(text);
    return 0;
}
