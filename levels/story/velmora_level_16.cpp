// LevelStory/Level16: A tug of war: every step moves the flag one stretch towards its mark, and the level is won when
// it has arrived.
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "levels/story/chat_level.h"
#include "levels/story/skin_operations.h"

// Runs a chat level whose progress is the position of a flag. A counted step starts the flag's
// move and a timer of the same length, and what follows the step, the winning included, waits in
// OnFlagArrived until that timer ends. The girl's cheering and the med kit are remembered in two
// flags that nothing here resets, so they shape every later arrival.
class Velmora_Level16 : public ChatLevel, public SkinOperations {
  public:
    Ref<Skeleton> leadBoyAnim, girlAnim, mainBoyAnim;
    Ref<Object> flagEndPos, flag;
    Ref<BubblesCtrl> bubbleChatForMainBoy, bubbleChatForLeadBoy;

    void Initialize() override {
        ChatLevel::Initialize();
        bubbleChatForBoy = bubbleChatForMainBoy;  // the one that HideBoyBubble hides
        startPos = flag->Position();
        // With a levelLength of 4 a stretch is a quarter of the way, so point 4 lands on
        // flagEndPos. The lower bound of 1 keeps a length of 0 from dividing by zero.
        stepOffset = (flagEndPos->Position() - startPos) / float(std::max(1, levelLength));
        AddSkin("ao_choang");
        AddSkin("ao_giap");
    }

    void GirlCheering() {
        girlCheering = true;
        girlAnim->Body().SetSkin("vay");
        girlAnim->Body().Rest();
        Loop(*girlAnim, RandomInt(0, 1) == 1 ? "co_vu_1" : "co_vu_2");
    }
    // Once she has cheered, this goes back to cheering and draws one of the two clips anew, so an
    // arriving flag does not make her worried again.
    void GirlIdle() {
        if (girlCheering) return GirlCheering();
        Loop(*girlAnim, "lo_lang");
    }

    void ShowMainBoyBubbleChat(int index) { Say(bubbleChatForMainBoy, index); }
    void ShowGirlBubbleChat(int index) override { Say(bubbleChatForGirl, index, ClipOfLine(index)); }
    void ShowLeadBoyBubbleChat(int index) { Say(bubbleChatForLeadBoy, index, ClipOfLine(index)); }
    void HideLeadBoylBubble() { Hush(bubbleChatForLeadBoy); }

    FIELDS(Velmora_Level16, leadBoyAnim, girlAnim, mainBoyAnim, flagEndPos, flag, bubbleChatForMainBoy,
           bubbleChatForLeadBoy)
    REQUIRED(Velmora_Level16, leadBoyAnim, girlAnim, mainBoyAnim, flagEndPos, flag, bubbleChatForGirl,
             bubbleChatForMainBoy, bubbleChatForLeadBoy)
    OPERATIONS_WITH_SKINS(Velmora_Level16, "ForBoy", GirlCheering, GirlIdle, ShowMainBoyBubbleChat,
                          ShowLeadBoyBubbleChat, HideLeadBoylBubble)

  protected:
    Object& SkinWearer() override { return *leadBoyAnim->object; }

    void OnStep(int index) override {
        // Read only when the flag arrives, where it picks the main boy's pulling animation.
        if (index == medKitStep) isUsedMedKit = true;
    }
    void OnCounted(bool isLast) override {
        constexpr float moveSeconds = 0.5f;
        Loop(*leadBoyAnim, "keo_co_lo_lang");
        // Counted from startPos and not from where the flag is now, so a move cut short by the
        // next step leaves no error behind.
        MoveTo(*flag, startPos + stepOffset * float(currentPoint), moveSeconds);
        // A step that follows within the move replaces it, and its arrival too.
        CancelCalls("OnFlagArrived");
        After("OnFlagArrived", moveSeconds, [this, isLast] { OnFlagArrived(isLast); });
    }

  private:
    static constexpr int medKitStep = 1;

    void OnFlagArrived(bool isLast) {
        if (IsEnding() && !isLast) return;  // lost meanwhile
        GirlIdle();
        // The base class hears of the last step only here, after the flag's move. Both boys then
        // keep the animations they have.
        if (isLast) return ChatLevel::OnCounted(isLast);
        Loop(*mainBoyAnim, isUsedMedKit ? "keo_co" : "keo_co_dau_chan");
        Loop(*leadBoyAnim, "keo_co");
    }

    /// The closing lines 21 and 22 have the last two clips.
    int ClipOfLine(int index) const {
        const int count = int(SFXsForStep.size());
        if (index == 22) index = count - 1;
        if (index == 21) index = count - 2;
        return index;
    }

    Vector2 startPos, stepOffset;
    bool isUsedMedKit = false, girlCheering = false;
};
COMPONENT(Velmora_Level16, ChatLevel)
