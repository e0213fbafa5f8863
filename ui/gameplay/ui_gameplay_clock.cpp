/*
 * Shows the time left on a dial and works out which star marks are still lit. GetTimeStar has to
 * come before SetTime, because SetTime places the marks from those times. SetTime and AddTime move
 * the dial by a short animation, during which Update does not count. After that Update follows the
 * countdown of the level, or counts by itself where there is no level, and passes the time left to
 * the stars and the warning.
 */
#include "ui/gameplay/ui_gameplay_clock.h"

#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/level_progress.h"
#include "engine/animation/tween.h"
#include "engine/scene/scene.h"

static constexpr float lastSeconds = 15;
static Setting<std::string> cf_star_story{"cf_star_story", ""};

void UIGameplayClock::Active() {
    for (auto& star : starObj) star->Hide();
    currentStarState = -1;
}

static float StarTimeOfStory(int id) {
    const auto times = LevelProgress::ReadTimes(cf_star_story.Get());
    const auto found = times.find(id);
    return found == times.end() ? 60 : found->second;
}

void UIGameplayClock::GetTimeStar(float time3Start, float timeLevel) {
    const bool isStory = DavirGameCtrl::storyState() == StoryState::Story;
    const float wanted = isStory ? StarTimeOfStory(DavirGameCtrl::Instance->LevelCtrl->levelId) : time3Start;
    const float first = std::min(wanted, timeLevel);
    // The middle mark lies halfway between the first and the end: 40 of 100 seconds gives 40, 70
    // and 100. The cap keeps the first mark within the level's time.
    TimeStar = {first, Mix(first, timeLevel, 0.5f), timeLevel};
}

// Running up

void UIGameplayClock::SetTime(float to) {
    change.Stop();
    duration = to;
    current = 0;
    if (!object->IsActive()) return;
    PlaceStars();
    change = ChangeTime(to, 1);
}

void UIGameplayClock::AddTime(float seconds) {
    // Time added during an animation builds on its target, not on the value reached so far, so
    // that nothing is lost: adding 60 on the way to 50 leads to 110.
    const float to = std::max(0.f, (isChangingTime ? changedTime : current) + seconds);
    // The dial grows only if the new time does not fit: with 100 on the dial, 20 + 60 leaves it at
    // 100, while 80 + 60 makes it 160.
    if (to > duration) duration += seconds;
    change.Stop();
    if (object->IsActive()) change = ChangeTime(to, 0.5f);
}

Routine UIGameplayClock::ChangeTime(float to, float seconds) {
    isChangingTime = true;
    changedTime = to;
    const float from = current;
    for (float elapsed = 0; elapsed < seconds; elapsed += gameTime.delta) {
        const float now = Mix(from, to, elapsed / seconds);
        Show(now, std::trunc(now));
        co_await NextFrame();
    }
    // The loop ends before it shows the exact target, so this sets it.
    Show(to, std::trunc(to));
    isChangingTime = false;
}

void UIGameplayClock::Show(float seconds, float shownSeconds) {
    current = seconds;
    fillImage->SetAmount(duration > 0 ? current / duration : 0);
    fillImage->art = current < lastSeconds ? fillArtLow : fillArt;
    timerText->SetText(std::to_string(int(shownSeconds)));
}

// Counting down

void UIGameplayClock::Update() {
    auto level = DavirGameCtrl::CurrentLevel();
    const bool isRunning = (!level || level->IsStarted()) && !isPaused && !isChangingTime && current > 0;
    if (isRunning) {
        const float left = std::clamp(level ? level->countdown : current - gameTime.delta, 0.f, duration);
        // Rounding up keeps 0 off the display until the time has really run out.
        Show(left, std::ceil(left));
        SetStar(left);
    }
    Warn(isRunning && std::ceil(current) < lastSeconds);
}

void UIGameplayClock::Warn(bool isLow) {
    if (!isLow) {
        // Starting from 0 makes the first heartbeat come at once when the warning begins; later
        // ones follow a second apart.
        time = 0;
        return m_animation->Stop();
    }
    if (!m_animation->IsPlaying()) m_animation->PlayDefault();
    time -= gameTime.delta;
    if (time >= 0) return;
    time = 1;
    AudioCtrl::Instance().PlayOneShot("heartBeat");
}

// Stars

void UIGameplayClock::PlaceStars() {
    for (size_t i = 0; i < std::min(TimeStar.size(), starObj.size()); ++i) {
        // The angle is the share of the dial played by then: 40 of 100 seconds gives -144 degrees.
        // The picture is turned back by as much to stay upright.
        const float angle = duration > 0 ? -360 * TimeStar[i] / duration : 0;
        starObj[i]->Show();
        starObj[i]->SetLocalAngle(angle);
        starImg[i]->object->SetLocalAngle(-angle);
        starImg[i]->art = starOff;
    }
}

void UIGameplayClock::SetStar(float left) {
    if (TimeStar.size() < 3) return;
    // With 100 seconds and marks at 40 and 70, the state is 2 down to 60 seconds left, 1 down to
    // 30, and 0 below.
    int state = left >= duration - TimeStar[0] ? 2 : left >= duration - TimeStar[1] ? 1 : 0;
    if (currentStarState >= 0) state = std::min(state, currentStarState);  // added time brings none back
    if (state == std::exchange(currentStarState, state)) return;
    for (int i = 0; i < int(starImg.size()); ++i) {
        auto& image = *starImg[size_t(i)];
        // State 2 lights all three marks, 1 the last two, and 0 just the last, so marks go out
        // from the front.
        const auto& art = i > 1 - state ? starOn : starOff;
        if (image.art == art) continue;
        image.art = art;
        image.object->SetLocalScale({1.8f, 1.8f});
        ScaleTo(*image.object, {1, 1}, 0.4f).Ease(Ease::OutBack);
    }
}

COMPONENT(UIGameplayClock, Component)
