/*
 * Leads a chapter from its opening comic through counted steps to the closing one. A step says its
 * line and is counted; the last one declares the win, but WinWhenSaid holds the ending back until
 * nobody speaks. Conclude then sends a win through ShowEndScene and leaves a loss to the base
 * class, and FinishLevel completes the level.
 */
#include "levels/story/story_level.h"

#include "core/touch/interact_handler.h"
#include "engine/animation/skeleton.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"

StoryLevel::StoryLevel() {
    listAtWin = listAtLose = ListAtEnd::Awaited;
    secondsAfterWin = 1;
    losesByActs = true;
}

void StoryLevel::Initialize() {
    StagedLevel::Initialize();
    if (!audioSource) audioSource = &Speaker::SharedVoice(*object);
    if (startScene) startScene->Init();
}

void StoryLevel::Begin() {
    Level::Begin();
    if (!startScene) return PlayGame();
    ProlongIntro();  // the comic
    startScene->ShowCutScene();
}

void StoryLevel::PlayGame() {
    EndIntro();
    StagedLevel::PlayGame();
}

// Steps

void StoryLevel::CompleteStep(int step) {
    OnStep(step);
    if (CountStep()) WinWhenSaid();
}

bool StoryLevel::CountStep() {
    bool isLast = CountPoint();
    if (isLast) BeginEnding(LevelResult::Win);
    return isLast;
}

Task StoryLevel::WinWhenSaid() {
    while (Speaker::IsAnyoneSpeaking(*object)) co_await NextFrame();
    ActEnding();
}

// Lines

/// By the number of its class, such as Velmora_Level4, in whatever folder its scene lies.
std::string StoryLevel::SubtitleKey(int index) const {
    const std::string& name = ClassDescription::Of(*this)->name;
    // Takes the digits at the end of the class name: Velmora_Level4 gives 4, so step 2 has the key
    // sub_des_velmora_004_item_2. A name without them falls back to the configuration's Id.
    const auto number = ParseNumber<int>(name.substr(name.find_last_not_of("0123456789") + 1));
    return Format("sub_des_velmora_{0:000}_item_{1}", number.value_or(configuration->Id), index);
}

float StoryLevel::Say(const Ref<BubblesCtrl>& bubble, int index, int clipIndex) {
    std::string key = SubtitleKey(index);
    Sound::Clip clip;
    // Once SFXs has entries, an index outside it means a silent line, not a search by key: with 3
    // clips, index 3 has no voice.
    if (SFXs.empty())
        clip = Sound::Find(key, object->Folder());
    else if (clipIndex >= 0 && size_t(clipIndex) < SFXs.size())
        clip = SFXs[size_t(clipIndex)];

    if (lineStyle.alwaysCuts) audioSource->Stop();
    // Without a bubble the level's own object speaks, with an empty text, so the voice is still
    // heard.
    auto& speaker = Speaker::Of(bubble ? *bubble->object : *object);
    speaker.audioSource = audioSource;
    // In the told style a clip of 2 seconds keeps the bubble for 2.15 seconds, and a missing clip
    // for 3.
    const float seconds = clip ? clip.Length() + lineStyle.secondsAfterClip : lineStyle.secondsWithoutClip;
    return speaker.Say({bubble ? key : "", seconds, clip, !IsOneLeft()});  // nothing hangs over the ending
}

void StoryLevel::Hush(const Ref<BubblesCtrl>& bubble) {
    if (bubble) Speaker::Of(*bubble->object).Hush();
}

void StoryLevel::Loop(Skeleton& character, std::string_view animation) {
    constexpr float mixSeconds = 0.1f;
    character.Body().Play(animation, true, 0, mixSeconds);
}

// End

void StoryLevel::OnTimeUp() {
    for (auto speaker : object->GetAllBelow<Speaker>()) speaker->Hush();  // what the last step had them say
}

void StoryLevel::Conclude() {
    if (IsLost()) return StagedLevel::Conclude();
    Pause();
    ShowEndScene();
}

Task StoryLevel::ShowEndScene() {
    co_await Seconds(secondsBeforeEndScene);
    while (!IsActedOut()) co_await NextFrame();
    BeforeEndScene();
    if (!endScene) co_return FinishLevel();
    endScene->Init();
    endScene->ShowCutScene();
}

void StoryLevel::FinishLevel() {
    if (IsCompleted()) return;
    BeginEnding(LevelResult::Win);
    // Calls the base version directly, as the override would pause and show the closing comic
    // again.
    StagedLevel::Conclude();
}

COMPONENT(StoryLevel, StagedLevel)
