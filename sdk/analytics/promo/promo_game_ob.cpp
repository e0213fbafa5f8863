/*
 * Converts promoted games between JSON and records, and keeps their list in one setting. Load and
 * Store use the same keys, so a change to a key has to be made in both GameFromJson and Store.
 */
#include "sdk/analytics/promo/promo_game_ob.h"

#include "engine/base/json_writer.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"

void PromoGameOb::setImg(std::string addresses) {
    icons = std::move(addresses);
    // Splits the member, as the parameter has been moved from. "a,b" gives two frames, while the
    // whole text is kept for Store.
    const auto parts = Split(icons, ',');
    listImgs = {parts.begin(), parts.end()};
}

namespace PromoList {
namespace {
Setting<std::string> storedList{"cf_game_promo", ""};
}

PromoGameOb GameFromJson(const JsonValue& game) {
    PromoGameOb record;
    record.name = game["name"].Text();
    record.pkg = game["pkg"].Text();
    record.appid = game["appid"].Text();
    record.setImg(game["icon"].Text());
    record.link = game["link"].Text();
    record.des = game["des"].Text();
    record.imgH = game["ad_h"].Text();
    record.imgV = game["ad_v"].Text();
    return record;
}

std::vector<PromoGameOb> Load() {
    const JsonValue list = JsonDecoder::DecodeText(storedList.Get());
    std::vector<PromoGameOb> games;
    for (const JsonValue& game : list["games"].Items())
        if (game.IsObject()) games.push_back(GameFromJson(game));
    return games;
}

void Store(std::span<const PromoGameOb> games) {
    std::vector<JsonWriter> entries;
    for (const PromoGameOb& game : games) {
        // The reference holds only until the next emplace_back, which may move the entries.
        JsonWriter& entry = entries.emplace_back();
        entry.Add("name", game.name).Add("pkg", game.pkg).Add("appid", game.appid);
        entry.Add("icon", game.getImgs()).Add("link", game.link);
        // An address of three characters or fewer is left out and reads back as empty.
        if (game.imgH.size() > 3) entry.Add("ad_h", game.imgH);
        if (game.imgV.size() > 3) entry.Add("ad_v", game.imgV);
        entry.Add("des", game.des);
    }
    storedList = JsonWriter().Add("games", entries).Text();
}

}  // namespace PromoList
