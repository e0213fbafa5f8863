/*
 * Keeps the list of games in a setting, as their text forms joined by ";", and fetches what they
 * show. Load replaces the list in memory, Save writes it back, and Download works on whatever the
 * list holds at that moment.
 */
#include "sdk/analytics/promo/more_games.h"

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/web/down_load_util.h"

namespace MoreGames {
namespace {
Setting<std::string> stored{"my_more_game_data_mem", ""};
Setting<std::string> buttonPicture{"my_more_game_btmore_mem", ""};
}  // namespace

void Load() {
    LogDebug("mysdk: sdkmanager loadMoreGame");
    const std::string text = stored;
    list.clear();
    // A piece that can't be read is dropped alone; the other games are kept. An empty setting
    // gives an empty list.
    for (auto piece : Split(text, ';'))
        if (MoreGameOb game; game.fromString(piece)) list.push_back(std::move(game));
}

void Save() {
    LogDebug("mysdk: sdkmanager saveMoreGame");
    std::string joined;
    for (auto& game : list) joined += (joined.empty() ? "" : ";") + game.ToString();
    stored = joined;
}

void Download() {
    LogDebug("mysdk: sdkmanager downMoreGame");
    constexpr int iconSide = 100;
    if (buttonPicture.Get().size() > 10) ImageLoader::loadImageTexture(buttonPicture, iconSide, iconSide);
    for (auto& game : list) {
        // The static picture takes precedence when both flags are 1. With neither set, only the
        // icon is fetched.
        if (game.isStatic == 1)
            DownLoadUtil::downloadImg(game.playAbleAds);
        else if (game.playOnClient == 1)
            DownLoadUtil::downloadText(game.playAbleAds);
        ImageLoader::loadImageTexture(game.icon, iconSide, iconSide);
    }
}

}  // namespace MoreGames
