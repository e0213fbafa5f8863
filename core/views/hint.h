// A level's hints and final messages.
#pragma once

#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/graphics/art.h"
#include "engine/scene/description.h"
#include "sdk/foundation/text_mutil.h"

/// One step of a level's solution.
class Hint {
  public:
    TextKey MultiLangKey;   // the text, and the name that the step is recorded by
    std::string DemoValue;  // the text where there is no key
    int Id = 0;
    bool IsCheckpointHint = false;  // none after it is told before it is passed
    bool IsFree = false;            // advice that costs nothing, such as to start again
    bool IsPassed = false;
    bool wasPassed = false;  // at any time
    bool IsSuggested = false;
    bool wasTold = false;  // the player has read it

    void SetIsPassed(bool passed);
    void SetIsSuggested(bool suggested) { IsSuggested = suggested; }
    void SetMultiLangKey(std::string key) { MultiLangKey = std::move(key); }
    /// The key of its text, or the text that has none.
    const std::string& Key() const { return MultiLangKey.empty() ? DemoValue : MultiLangKey; }
    bool IsSet() const { return !Key().empty(); }
    /// nullptr when it is not set.
    Hint* OrNone() { return IsSet() ? this : nullptr; }
    /// The first that is still to be done, or nullptr.
    static Hint* FirstOpen(const std::vector<Hint*>& hints);

    /// The key of a step that was just done, for the first time.
    static inline Event<std::string> OnPassed;

    FIELDS(Hint, MultiLangKey, DemoValue, Id, IsCheckpointHint, IsFree, IsPassed, IsSuggested)
};

namespace HintSort {
/// Natural order: runs of digits compare as numbers, and a missing key comes last.
bool IsBefore(const Hint& a, const Hint& b);
/// Returns less than, equal to or greater than 0.
int Compare(std::string_view key1, std::string_view key2);
}  // namespace HintSort

/// The sentence at the end of a level, or after a step.
class FinalMessage {
  public:
    TextKey MultiLangKey;
    std::string DemoValue;  // where there is no key
    int Id = 0;
    std::shared_ptr<Art> iconThumbnail;  // may be null

    bool IsSet() const { return !MultiLangKey.empty() || !DemoValue.empty(); }
    std::string GetContentMulti() const;
    /// In the default language.
    std::string GetContentDefault() const;
    /// Does nothing when it is empty.
    void Toast(float seconds = 1.5f) const;

    FIELDS(FinalMessage, MultiLangKey, DemoValue, Id, iconThumbnail)
};
