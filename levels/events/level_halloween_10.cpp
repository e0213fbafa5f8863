// EventHallowen/Level10: A line-up: every piece of evidence sends away those whom it does not fit, until one is left.
#include <cstddef>
#include <string>
#include <utility>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/characters/skin_set.h"
#include "core/level/staged_level.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/platform/sound.h"

// Runs a line-up by elimination. The level takes a step number as a kind of evidence, hands it to
// the girls at the same moment and waits as long as the clip for that evidence plays. Meanwhile
// each girl still in line compares the evidence with her own flags, shows a verdict, and slides
// out of view if it doesn't fit. Init has to come before the first check, since the girls ask the
// level after their waits whether the play is lost.
class Halloween10_Girl : public Component {
  public:
    // The numbers are also the step numbers given to CompleteStep and the indexes into
    // contentBubbles and bubbleSFXs, so a change of order here must be made there and in the
    // scene, too.
    enum class EvidenceType : int { Lipstick, ChestSize, Socks, Height, Hair };

    // True means that she fits that evidence. With these defaults she passes all five checks; with
    // cupDChest false she leaves at step 1.
    bool usePinkLipstick = true, cupDChest = true, useBlackSocks = true, isHigherThan160cm = true, hasLongHair = true;
    bool moveToTheLeft = true;
    std::string walk;  // how she leaves; else she only slides out
    Ref<Skeleton> girlAnim;
    Ref<Object> paper, chestMeasuringTape, heightRuler;
    Ref<Object> matchMark, mismatchMark;  // the verdict, shown in the second half of a check

    void Init(Level& level) {
        levelHalloween10 = &level;
        // Only bare legs and long hair need an extra skin; the opposite cases add nothing.
        if (!useBlackSocks) AddSkin("khong_tat_chan");
        if (hasLongHair) AddSkin("toc_dai");
    }

    void AddSkin(std::string newSkinName) { SkinSet::Of(*girlAnim->object).AddSkin(std::move(newSkinName)); }

    // Prop and mark are put away before the loss is looked at, so a play lost during the wait
    // leaves neither on screen.
    Task ShowEvidence(EvidenceType type, float delayTime) {
        if (!canMove) co_return;
        const Check check = CheckFor(type);
        actionObj = check.prop;
        if (actionObj) actionObj->Show();
        if (type == EvidenceType::Socks) girlAnim->Play("idle_ven_vay");
        co_await Seconds(delayTime / 2);

        Ref<Object> mark = check.matches ? matchMark : mismatchMark;
        if (mark) mark->Show();
        co_await Seconds(delayTime / 2);

        if (mark) mark->Hide();
        if (actionObj) actionObj->Hide();
        actionObj = {};
        if (levelHalloween10->IsLost()) co_return;  // the ending moves her
        if (type == EvidenceType::Socks) girlAnim->Play("idle");
        if (!check.matches) Move();
    }

    void Move() {
        constexpr float outside = 9, seconds = 1.5f;
        // Clears the flag on the first call, so a second one can't restart the slide, and later
        // checks skip her.
        if (!std::exchange(canMove, false)) return;
        if (!walk.empty()) {
            girlAnim->Flip(moveToTheLeft);
            girlAnim->Play(walk);
        }
        MoveLocalXTo(*object, moveToTheLeft ? -outside : outside, seconds).Ease(Ease::InQuad).OnDone(object, [this] {
            object->Hide();
        });
    }

    FIELDS(Halloween10_Girl, usePinkLipstick, cupDChest, useBlackSocks, isHigherThan160cm, hasLongHair, moveToTheLeft,
           walk, girlAnim, paper, chestMeasuringTape, heightRuler, matchMark, mismatchMark)
    REQUIRED(Halloween10_Girl, girlAnim)
    OPERATIONS(Halloween10_Girl, Move)

  private:
    struct Check {
        bool matches = true;
        Ref<Object> prop;
    };

    Check CheckFor(EvidenceType type) const {
        switch (type) {
            case EvidenceType::Lipstick:
                return {usePinkLipstick, paper};
            case EvidenceType::ChestSize:
                return {cupDChest, chestMeasuringTape};
            case EvidenceType::Socks:
                // No prop for socks or hair: the empty reference makes ShowEvidence skip showing
                // and hiding one.
                return {useBlackSocks, {}};
            case EvidenceType::Height:
                return {isHigherThan160cm, heightRuler};
            case EvidenceType::Hair:
                return {hasLongHair, {}};
        }
        // An unknown type counts as a match, so it sends nobody away.
        return {};
    }

    Ref<Level> levelHalloween10;
    Ref<Object> actionObj;
    bool canMove = true;  // still in the line-up
};
COMPONENT(Halloween10_Girl, Component)

class LevelHalloween10 : public StagedLevel {
  public:
    std::vector<Ref<Halloween10_Girl>> girls;
    Ref<BubblesCtrl> bubblesCtrl;
    std::vector<ContentBubble> contentBubbles;  // by EvidenceType
    std::vector<Sound::Clip> bubbleSFXs;        // by EvidenceType; a check lasts as long as its clip

    LevelHalloween10() {
        levelLength = 5;
        listAtWin = ListAtEnd::Awaited;
    }

    void Initialize() override {
        StagedLevel::Initialize();
        for (auto& girl : girls) girl->Init(*this);
    }

    FIELDS(LevelHalloween10, girls, bubblesCtrl, contentBubbles, bubbleSFXs)
    REQUIRED(LevelHalloween10, bubblesCtrl)

  protected:
    /// Presents the piece of evidence with this EvidenceType.
    void CompleteStep(int type) override {
        // The cast turns a negative number into a huge one, so these comparisons reject it as
        // well. A bad step is refused before it counts as a point.
        if (size_t(type) >= contentBubbles.size() || size_t(type) >= bubbleSFXs.size())
            return LogError(Format("{0} has no evidence {1}", object->Path(), type));
        Present(size_t(type));
    }

  private:
    Task Present(size_t type) {
        constexpr float secondsToLeave = 1.5f;
        // Held until the coroutine ends, on the winning step through the girls' exit as well.
        const InputLock watched = InputLock::OnScene(*object);
        // The last piece decides the play at once, so that the clock cannot run out during its check.
        const bool wins = CountPoint(false) && BeginEnding(LevelResult::Win);

        const float checkTime = bubbleSFXs[type] ? bubbleSFXs[type].Length() : 0;
        AudioCtrl::Instance().PlayOneShot(bubbleSFXs[type]);
        // Not awaited, so the checks run side by side. With a 4 second clip the marks appear at 2,
        // mismatched girls start off at about 4, and a win is acted out at about 5.5.
        for (auto& girl : girls) girl->ShowEvidence(Halloween10_Girl::EvidenceType(type), checkTime);
        bubblesCtrl->object->Show();
        bubblesCtrl->SetInfo(contentBubbles[type], 0, true, true);
        co_await Seconds(checkTime);

        bubblesCtrl->object->Hide();
        AudioCtrl::Instance().PlayOneShot(correctSound);
        if (!wins) co_return;
        // As long as the slide in Move, so that the last girls are out before the ending plays.
        co_await Seconds(secondsToLeave);
        ActEnding();
    }
};
COMPONENT(LevelHalloween10, StagedLevel)
