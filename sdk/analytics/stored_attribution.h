// Where this install came from, as attribution last told it. AppsFlyerHelperScript writes these.
#pragma once

#include "engine/platform/settings_store.h"

namespace StoredAttribution {

inline constexpr std::string_view unknown = "unknow";  // players' stores and the servers know this spelling

inline Setting<std::string> mediaSource{"mem_af_media_source", unknown};
inline Setting<std::string> campaign{"mem_af_media_campain", unknown};
inline Setting<std::string> adset{"mem_af_adset", unknown};
inline Setting<std::string> ad{"mem_af_ad", unknown};
inline Setting<std::string> adId{"mem_af_ad_id", unknown};

}  // namespace StoredAttribution
