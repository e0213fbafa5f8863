// One game of the more-games list, which is stored as text forms joined by ";".
#pragma once

#include <string>
#include <string_view>

struct MoreGameOb {
    std::string gameName, icon, gameId;
    int playOnClient = 0, isStatic = 0;
    std::string playAbleAds, linkStore;

    /// "name:…,icon:…,gid:…,play:0,stic:0,ads:…,link:…"; it holds no ";".
    std::string ToString() const;
    /// False for a text that is no such form. Unknown parts are ignored.
    bool fromString(std::string_view text);

    bool operator==(const MoreGameOb&) const = default;
};
