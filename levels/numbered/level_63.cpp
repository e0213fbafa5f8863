// Level/Level63: A game of statues: whatever the girl is given before her dark glasses makes her blink, and her brother
// pounces.
#include <array>

#include "core/audio/audio_ctrl.h"
#include "core/characters/speaker.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"

namespace {
/// Shin, thigh and arm held still; each plays on a track of its own.
constexpr std::array fixedPoses{"chan_duoi_co_dinh", "chan_tren_co_dinh", "tay_co_dinh"};
constexpr float bubbleSeconds = 3;
}  // namespace

class Level_63 : public StagedLevel {
  public:
    Ref<Skeleton> girlAnim;

    Level_63() {
        listAtWin = listAtLose = ListAtEnd::Awaited;
        secondsAfterLose = 2;
    }

    FIELDS(Level_63, girlAnim)
    REQUIRED(Level_63, girlAnim)

  protected:
    void OnLost() override {
        auto& body = girlAnim->Body();
        body.ClearTracks();
        body.Play("So_hai", true);
        int track = 0;
        for (auto pose : fixedPoses) body.Play(pose, true, ++track);
    }
};
COMPONENT(Level_63, StagedLevel)

class Level63_GirlDrop : public Item::ItemDrop {
  public:
    Ref<BubblesCtrl> bubblesCtrlForGlass, bubblesCtrlForPhone;
    ContentBubble contentBubbleForGlass, contentBubbleLose;
    Ref<Skeleton> skeletonAnimation;
    Ref<Collider> glassBoxDrop;  // off until the glasses are picked up with the door open
    Sound::Clip phoneSound, helpSound, assassinSound;
    Ref<Object> assassinTransform, assassinEndPos;
    Ref<SoundSource> audioSource;

    void SetUsedDarkGlass();
    void OpenDoor() { openDoor = true; }
    void OnDragGlass() {
        if (openDoor) glassBoxDrop->SetEnabled(true);
    }
    void ShowBubbleText(std::string key) { Say(*bubblesCtrlForPhone, {key, "", ""}, bubbleSeconds); }
    /// Replaces whatever her own source is playing.
    void PlaySound(Sound::Clip sound);
    /// Loses without the dark glasses. With them, the phone calls for help and counts a point 3 seconds later.
    void CheckLoseItem(bool isPhoneItem);
    /// Adds one of the fixed poses on the next track; an unknown index only uses up the track.
    void AddAnimItem(int index);

    FIELDS(Level63_GirlDrop, bubblesCtrlForGlass, contentBubbleForGlass, contentBubbleLose, bubblesCtrlForPhone,
           skeletonAnimation, glassBoxDrop, phoneSound, helpSound, assassinTransform, assassinEndPos, assassinSound,
           audioSource)
    REQUIRED(Level63_GirlDrop, bubblesCtrlForGlass, bubblesCtrlForPhone, skeletonAnimation, glassBoxDrop,
             assassinTransform, assassinEndPos, audioSource)
    OPERATIONS(Level63_GirlDrop, SetUsedDarkGlass, OpenDoor, OnDragGlass, ShowBubbleText, PlaySound, CheckLoseItem,
               AddAnimItem)

  private:
    void Say(BubblesCtrl& bubble, const ContentBubble& content, float seconds);
    Task BringAssassin();
    Task CallForHelp();

    LevelOf<StagedLevel> level_63{this};
    bool usedDarkGlass = false, openDoor = false;
    int trackIndex = 0;
};

void Level63_GirlDrop::Say(BubblesCtrl& bubble, const ContentBubble& content, float seconds) {
    auto& speaker = Speaker::Of(*bubble.object);
    speaker.audioSource = audioSource;
    speaker.hushesOthers = true;
    speaker.Say(content, seconds);
}

void Level63_GirlDrop::SetUsedDarkGlass() {
    usedDarkGlass = true;
    Say(*bubblesCtrlForGlass, contentBubbleForGlass, bubbleSeconds);
}

void Level63_GirlDrop::PlaySound(Sound::Clip sound) { audioSource->PlayAlone(sound); }

void Level63_GirlDrop::CheckLoseItem(bool isPhoneItem) {
    if (!usedDarkGlass)
        BringAssassin();
    else if (isPhoneItem)
        CallForHelp();
}

Task Level63_GirlDrop::BringAssassin() {
    if (!level_63->BeginEnding(LevelResult::Lose)) co_return;
    const InputLock watched = InputLock::OnScene(*object);
    Say(*bubblesCtrlForGlass, contentBubbleLose, 1);
    AudioCtrl::Instance().PlayOneShot(assassinSound);
    co_await Seconds(1);
    co_await MoveTo(*assassinTransform, assassinEndPos->Position(), 1);
    level_63->ActEnding();
}

Task Level63_GirlDrop::CallForHelp() {
    const ActedStep step(*object);
    AudioCtrl::Instance().PlayOneShot(phoneSound);
    co_await Seconds(1);
    PlaySound(helpSound);
    co_await Seconds(2);
    step.Count();
}

void Level63_GirlDrop::AddAnimItem(int index) {
    ++trackIndex;
    if (size_t(index) < fixedPoses.size()) skeletonAnimation->Body().Play(fixedPoses[size_t(index)], false, trackIndex);
}

COMPONENT(Level63_GirlDrop, Item::ItemDrop)
