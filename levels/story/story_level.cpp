#include "levels/story/story_level.h"

#include "engine/base/format.h"

StoryLevel::StoryLevel() {
    listAtWin = listAtLose = ListAtEnd::Awaited;
    secondsAfterWin = 1;
}

void StoryLevel::Initialize() {
    StagedLevel::Initialize();
    if (!audioSource) audioSource = &object->Add<SoundSource>();
    if (startScene) startScene->Init();
}

void StoryLevel::Begin() {
    Level::Begin();
    if (!startScene) return PlayGame();
    IsStarted = false;  // the clock waits for the comic
    startScene->ShowCutScene();
}

void StoryLevel::PlayGame() {
    IsStarted = true;
    StagedLevel::PlayGame();
}

// Steps

void StoryLevel::AddPoint(int index) {
    if (IsEnding()) return;
    OnStep(index);
    if (CountStep()) WinWhenSaid();
}

bool StoryLevel::CountStep() {
    bool isLast = CountPoint();
    if (isLast) BeginEnding(LevelResult::Win);
    return isLast;
}

void StoryLevel::WinWhenSaid() {
    canTriggerWin = !speaking.empty();
    if (!canTriggerWin) EndWith(LevelResult::Win);
}

// Lines

std::string StoryLevel::SubtitleKey(int index) const {
    return Format("sub_des_velmora_{0:000}_item_{1}", configuration->Id, index);
}

float StoryLevel::StartLine(const Ref<BubblesCtrl>& bubble, int index) {
    std::string key = SubtitleKey(index);
    Sound::Clip clip;
    if (SFXs.empty())
        clip = Sound::Find(key, object->Folder());
    else if (index >= 0 && size_t(index) < SFXs.size())
        clip = SFXs[size_t(index)];

    if (clip || lineStyle.alwaysCuts) audioSource->Stop();
    if (bubble) {
        bubble->object->Show();
        bubble->SetInfo({key, "", ""}, 0, true, false);
    }
    if (!clip) return lineStyle.secondsWithoutClip;
    audioSource->PlayOneShot(clip);
    return clip.Length() + lineStyle.secondsAfterClip;
}

void StoryLevel::Say(const Ref<BubblesCtrl>& bubble, int index) {
    float seconds = StartLine(bubble, index);
    if (!bubble) return;
    std::string call = "Hide " + bubble->object->name;
    CancelCalls(call);
    if (!std::ranges::count(speaking, bubble)) speaking.push_back(bubble);
    After(call, seconds, [this, bubble] {
        if (bubble) bubble->object->Hide();
        std::erase(speaking, bubble);
        if (speaking.empty() && std::exchange(canTriggerWin, false)) EndWith(LevelResult::Win);
    });
}

// End

void StoryLevel::Conclude(LevelResult result) {
    if (result != LevelResult::Win) return StagedLevel::Conclude(result);
    Pause();
    After("ShowEndScene", secondsBeforeEndScene, [this] {
        if (!endScene) return FinishLevel();
        endScene->Init();
        endScene->ShowCutScene();
    });
}

void StoryLevel::FinishLevel() {
    if (Result() != LevelResult::None) return;
    BeginEnding(LevelResult::Win);
    StagedLevel::Conclude(LevelResult::Win);
}

COMPONENT(StoryLevel, StagedLevel)
