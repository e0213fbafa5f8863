/*
 * Times a level's opening and ending, and finds its final message, text keys and voice clips.
 * Intro and outro each hand a callback to a LevelCountdown, which calls it once when the time runs
 * out or is skipped. The lookups prefer what the level sets itself and then fall back to names or
 * numbers taken from its folder.
 */
#include "core/level/level_handles.h"

#include <algorithm>

#include "core/level/level.h"
#include "core/player/user_data.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/mutil_language.h"

// Before and after play

void LevelCountdown::Start(float seconds, std::function<void()> whenDone) {
    // A negative time becomes 0, since below 0 means stopped. Even Start(0) calls back in the next
    // Advance, not here.
    timer = std::max(0.f, seconds);
    done = std::move(whenDone);
}
void LevelCountdown::Advance(float seconds) {
    if (timer < 0) return;
    timer -= seconds;
    if (timer <= 0) Skip();
}
bool LevelCountdown::Skip() {
    if (timer < 0 && !done) return false;
    // Timer and callback are cleared before the call, so the callback may start the countdown
    // again without losing the new one.
    timer = -1;
    if (auto action = std::exchange(done, {})) action();
    return true;
}

void LevelIntroHandle::StartIntro(std::function<void()> onLevelIntroCompleted) {
    if (rootProcessor) {
        rootProcessor->Initialize();
        rootProcessor->Do();
    }
    // Without a processor the intro still takes its time and then calls back.
    countdown.Start(introTime, std::move(onLevelIntroCompleted));
}
void LevelIntroHandle::SetIntroTime(float seconds) {
    introTime = seconds;
    // Changes the countdown as well as the stored value, which alone would count from the next
    // start.
    countdown.SetTime(seconds);
}
void LevelIntroHandle::SkipIntro() {
    // Once the intro is over, a late skip must not undo its processor again.
    if (!countdown.IsRunning()) return;
    if (rootProcessor) rootProcessor->Undo();
    countdown.Skip();
}
void LevelIntroHandle::Update() {
    auto level = Get<Level>();
    // A paused level holds its intro; without a Level the time runs on.
    if (!level || !level->IsPaused) countdown.Advance(gameTime.delta);
}

void LevelOutroHandle::StartOutro(LevelResult result, std::function<void()> onLevelOutroCompleted) {
    bool isWin = result == LevelResult::Win;
    auto& processor = isWin ? winOutroProcessor : loseOutroProcessor;
    // With None neither processor acts, though the countdown below still runs for outroTime.
    if (result != LevelResult::None && processor) processor->Do();
    countdown.Start(isWin && useOutroWinTime ? outroWinTime : outroTime, std::move(onLevelOutroCompleted));
}

// Messages and voices

void LevelFinalMessageHandle::SetFinalMessage(int id) {
    // Searched from the back, so the last of several messages with the same id wins.
    auto found =
        std::find_if(finalMessages.rbegin(), finalMessages.rend(), [&](auto& message) { return message.Id == id; });
    // An unknown id keeps the earlier message and does not count as a choice.
    if (found != finalMessages.rend()) SetFinalMessage(*found);
}
void LevelFinalMessageHandle::SetFinalMessage(const FinalMessage& message) {
    resultFinalMessage = message;
    isChosen = true;
}
void LevelFinalMessageHandle::TryToOverrideFinalMessage(int id) {
    // Works as a default: it has no effect once a message has been set.
    if (!isChosen) SetFinalMessage(id);
}

/// At the end of its name; 0 without one.
static int NumberOf(const std::string& folder) {
    // For "level_12" the digits begin after the underscore and give 12. A name of digits alone
    // gives npos, which wraps to 0 when 1 is added, so the whole name is read.
    const size_t beforeNumber = folder.find_last_not_of("0123456789");
    return ParseNumber<int>(folder.substr(beforeNumber + 1)).value_or(0);
}

void LevelConfiguration::Awake() {
    // A key that is already set stays; otherwise the first default that has a text is taken.
    auto choose = [&](TextKey& key, std::initializer_list<const char*> defaults) {
        for (auto name : defaults)
            if (key.empty() && MutilLanguage::HasKey(name, object->Folder())) key = name;
    };
    choose(TitleKey, {"title"});
    choose(IntroKey, {"intro", "Intro"});
    if (Id == 0) Id = NumberOf(object->Folder());
    if (Time <= 0) IsLimitedTime = false;
}

void LevelConfiguration::Validate(const Data& fields) const {
    const int number = NumberOf(object->Folder());
    // In a folder ending in 7, Id 5 is reported, but 7 or 0 is not.
    if (Id != 0 && number != 0 && Id != number)
        Reader::Problem(fields["Id"], "the Id of this level is the number of its folder, and can be left out");
}

const VoiceInfo* PuzzleLevelVoiceHandle::GetVoiceInfo(const std::string& voiceId) const {
    auto found = std::find_if(voices.begin(), voices.end(), [&](auto& voice) { return voice.VoiceId == voiceId; });
    return found == voices.end() ? nullptr : &*found;
}
Sound::Clip PuzzleLevelVoiceHandle::GetClip(const VoiceInfo& voice) const {
    if (voice.clip) return voice.clip;
    const auto language = SupportedLanguage(UserData::SelectedSupportedLanguage.Get());
    const auto own =
        std::ranges::find(voice.multiLanguageVoices, language, &VoiceMultiLanguageInfo::SupportedLanguageKey);
    if (own != voice.multiLanguageVoices.end()) return own->VoiceAudioClip;
    // A voice that lists languages, but not the chosen one, stays silent; the search by file name
    // is for voices without a list.
    if (!voice.multiLanguageVoices.empty()) return {};
    return Sound::Find("voices/" + MutilLanguage::Instance().LanguageCode() + "/" + voice.VoiceId, object->Folder());
}
bool PuzzleLevelVoiceHandle::IsOutOfPlayTime(const std::string& voiceId) const {
    auto voice = GetVoiceInfo(voiceId);
    // An unknown voice counts as used up.
    if (!voice) return true;
    // The pointer leads into voices, so the difference is the voice's index.
    const size_t place = size_t(voice - voices.data());
    // With one entry in playVoiceTotals, the first voice uses it and the second keeps its own
    // total.
    const int most = place < playVoiceTotals.size() ? playVoiceTotals[place] : voice->playVoiceTotal;
    auto played = playedTimes.find(voiceId);
    return (played == playedTimes.end() ? 0 : played->second) >= most;
}

COMPONENT(LevelConfiguration, Component)
COMPONENT(LevelIntroHandle, Component)
COMPONENT(LevelOutroHandle, Component)
COMPONENT(LevelFinalMessageHandle, Component)
COMPONENT(LevelVoiceHandle, Component)
COMPONENT(PuzzleLevelVoiceHandle, LevelVoiceHandle)
