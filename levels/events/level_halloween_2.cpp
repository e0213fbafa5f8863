// EventHallowen/Level8: A girl dresses by picks, left or right, and learns only after the last whether all were
// correct. The pairs with their sides and skins are those of its ChoicePairs, or else of its own lists.
#include <utility>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/characters/speaker.h"
#include "core/items/choice_pairs.h"
#include "core/level/staged_level.h"
#include "engine/animation/skeleton.h"
#include "engine/base/format.h"
#include "engine/physics/collider.h"

// Runs a dress-up in which each pick is left or right. A pick goes through ChooseItem to the
// ChoicePairs, whose Picked event brings it back to ActPick for sound, speech and animation. The
// tap colliders stay off from then until OnPoint turns them on again, so the two must stay paired.
// A win swaps the girl for jesterGirl in Transform; a loss plays both characters' losing
// animations.
class LevelHalloween2 : public StagedLevel, public ChoiceLists {
  public:
    Ref<ChoicePairs> choices;
    std::vector<Ref<Collider>> itemTapColliders;
    Ref<Object> jesterGirl;  // takes the girl's place at a win
    Sound::Clip chooseItemLeftSound, chooseItemRightSound, appearSound, loseSound;
    Ref<Object> magicDustVFX, smokeVFX;
    Ref<Skeleton> boyAnim, girlAnim;
    Ref<Object> hammer, handBag;  // held after the last pick: right, left
    Ref<BubblesCtrl> bubblesCtrl;
    std::vector<ContentBubble> contentBubbles;  // said at a left pick, at a right pick

    // Transform plays winSound itself, once the swap has been seen.
    LevelHalloween2() { playsWinSound = false; }

    GameModeState Mode() const override { return GameModeState::HomeDecor; }
    void Initialize() override {
        StagedLevel::Initialize();
        if (!choices) {
            choices = &MakePairs(*object, *girlAnim->object);
            // Touches only pairs built here from the level's own lists; a ChoicePairs that was
            // already set keeps its last skins.
            if (!choices->pairs.empty()) choices->pairs.back().leftSkin = choices->pairs.back().rightSkin = "";
        }
        // Has to follow the fallback above, since the number of pairs sets the number of steps.
        levelLength = int(choices->pairs.size());
        choices->endsAtMistake = false;
        choices->Picked.Add(this, [this](bool isLeft) { ActPick(isLeft); });
        Speaker::Of(*girlAnim->object).bubble = bubblesCtrl;
    }

    bool ShowTut() override {
        if (IsEnding()) return true;
        // True on both paths: either the correct pick is made for the player, or a toast tells
        // that the hint is lost.
        if (!choices->IsHintLost()) return choices->PickCorrect();
        ShowToastMessageById(choices->lostHint, 3);
        return true;
    }

    std::string HelpInScene() const override { return choices->IsHintLost() ? "" : std::to_string(choices->Current()); }

    /// Every pick fills the bar, right or wrong.
    bool WasClose() const override { return 2 * (choices->Current() - choices->Mistakes()) >= levelLength; }

    void ChooseItem(bool isLeft) {
        if (!IsEnding()) choices->ChooseItem(isLeft);
    }

    void SetActiveCollider(bool isActive) {
        for (auto& collider : itemTapColliders) collider->SetEnabled(isActive);
    }

    FIELDS(LevelHalloween2, choices, itemTapColliders, jesterGirl, chooseItemLeftSound, chooseItemRightSound,
           appearSound, loseSound, magicDustVFX, smokeVFX, boyAnim, girlAnim, hammer, handBag, bubblesCtrl,
           contentBubbles, isCorrectOnTheLeft, leftItems, rightItems, leftSkinName, rightSkinName)
    REQUIRED(LevelHalloween2, jesterGirl, magicDustVFX, smokeVFX, boyAnim, girlAnim, hammer, handBag)
    OPERATIONS(LevelHalloween2, ChooseItem, SetActiveCollider)

  protected:
    void OnPoint() override {
        EndPick();
        // With 5 pairs, points 1 to 4 open the colliders again and point 5 leaves them off.
        SetActiveCollider(currentPoint < levelLength);
    }
    void OnWon() override { Transform(); }
    void OnLost() override {
        // Comes before the animations below, because it sets the girl to idle and would replace
        // "lose".
        EndPick();
        boyAnim->Play("so_hai");
        girlAnim->Play("lose");
        Hear(loseSound);
    }

  private:
    void ActPick(bool isLeft) {
        // Current() counts from 0 here: with 5 pairs the last pick is 4. The object is only
        // remembered now and appears in EndPick.
        if (choices->Current() == levelLength - 1) lastPick = isLeft ? handBag : hammer;
        SetActiveCollider(false);
        Hear(isLeft ? chooseItemLeftSound : chooseItemRightSound);
        if (const size_t side = isLeft ? 0 : 1; side < contentBubbles.size())
            Speaker::Of(*girlAnim->object).Say(contentBubbles[side], choices->seconds);
        else
            LogError(Format("{0} has no line {1}", object->Path(), side));
        girlAnim->Play(isLeft ? "choose_L" : "choose_R");
    }

    void EndPick() {
        girlAnim->Play("idle");
        // Null until the last pick, so earlier picks show nothing in her hands.
        if (lastPick) lastPick->Show();
    }

    // The smoke gets half a second before the girls are swapped; winSound follows a second later,
    // 1.5 seconds after the start.
    Task Transform() {
        smokeVFX->Show();
        co_await Seconds(0.5);
        Hear(appearSound);
        magicDustVFX->Show();
        girlAnim->object->Hide();
        jesterGirl->Show();
        co_await Seconds(1);
        Hear(winSound);
    }

    Ref<Object> lastPick;
};
COMPONENT(LevelHalloween2, StagedLevel)
