// Lines by which a request can be followed through the log, such as "ads full full_win helper loadFull2 load".
#pragma once

#include "engine/base/format.h"
#include "engine/base/log.h"

/// `kind` is full, gift, bn, bncl, rect nt or native. The arguments fill the text's own placeholders.
template <class... Arguments>
void LogAds(std::string_view kind, std::string_view placement, std::string_view text, const Arguments&... arguments) {
    LogDebug(Format("ads {0} {1} {2}", kind, placement, Format(text, arguments...)));
}
