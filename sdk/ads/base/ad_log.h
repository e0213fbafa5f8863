// Lines by which a request can be followed through the log, such as "ads full full_win helper loadFull2 load".
#pragma once

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/scene/description.h"
#include "sdk/ads/base/ad_types.h"

inline std::string_view NameOf(AD_State state) { return ValueNames<AD_State>().at(size_t(state) + 1); }

/// `kind` is full, gift, bn, bncl, rect nt or native. The arguments fill the text's own placeholders.
template <class... Arguments>
void LogAds(std::string_view kind, std::string_view placement, std::string_view text, const Arguments&... arguments) {
    LogDebug(Format("ads {0} {1} {2}", kind, placement, Format(text, arguments...)));
}
