// One of the maker's other games, as the promotion shows it, and the stored list of them.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "sdk/foundation/json_decoder.h"

struct PromoGameOb {
    std::string name, pkg, appid;
    std::string imgH, imgV;  // addresses of pictures for horizontal and vertical native slots; empty for none
    std::string link, des;

    /// One address, or several separated by ",": the frames of the icon.
    void setImg(std::string addresses);
    const std::string& getImgs() const { return icons; }
    /// Empty past the end.
    std::string getImg(size_t idx) const { return idx < listImgs.size() ? listImgs[idx] : ""; }
    size_t ImageCount() const { return listImgs.size(); }

  private:
    std::string icons;
    std::vector<std::string> listImgs;
};

/// The setting "cf_game_promo", which remote configuration fills.
namespace PromoList {
/// Empty when none is stored or it is unreadable.
std::vector<PromoGameOb> Load();
void Store(std::span<const PromoGameOb> games);
/// Members that are missing, or are no texts, stay empty.
PromoGameOb GameFromJson(const JsonValue& game);
}  // namespace PromoList
