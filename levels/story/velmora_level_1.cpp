// LevelStory/Level1: She is ill, and every good thing gives her the strength for one more step to the left.
#include "core/audio/audio_ctrl.h"
#include "core/characters/skin_set.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "levels/story/story_level.h"

// Moves her one stride towards her goal for each counted step and dresses her by what she was
// given. CompleteStep counts first, takes the walking lock, lets ChangeLook update flags and
// skins, and then starts Move, whose callback either releases the lock or, after the last step,
// waits to start the ending. The remedy count and the two clothing flags last from step to step,
// so a look depends on what came before.
class Velmora_Level1 : public StoryLevel {
  public:
    Ref<Skeleton> girlAnim;  // her parent is what walks
    float girlEndXPos = 0;   // where she arrives

    Velmora_Level1() {
        secondsBeforeEndScene = 0;
        playsWinSound = false;
    }

    void Initialize() override {
        StoryLevel::Initialize();
        // Read before she has walked at all, since every stride is measured from this start.
        girlStartXPos = Holder().LocalPosition().x;
        skins = &SkinSet::Of(*girlAnim->object);
        skins->AddSkin("emotion/met_moi_1");
        skins->AddSkin("body/body_om");
    }

    void CompleteStep(int step) override {
        bool isLast = CountStep();
        walking = HoldDuringAct({&Holder()});
        ChangeLook(step);
        Move(step, isLast);
    }

    void ToggleSkin(std::string skinName) { skins->ToggleSkin(skinName); }

    FIELDS(Velmora_Level1, girlAnim, girlEndXPos)
    REQUIRED(Velmora_Level1, girlAnim)
    OPERATIONS(Velmora_Level1, ToggleSkin)

  protected:
    void OnWinning() override {
        AudioCtrl::Instance().PlayOneShot(winSound);
        skins->ClearAllSkins();
        skins->AddSkin("head/khoe");
        Loop(*girlAnim, "phone");
    }

  private:
    enum Step { Remedy, Comfort, Dress, Shoes };
    static constexpr int remediesThatHeal = 3;

    Object& Holder() { return *girlAnim->object->Parent(); }
    bool FeelsBetter() const { return countForEmotion >= remediesThatHeal; }

    void ChangeLook(int step) {
        if (step == Remedy) {
            ++countForEmotion;
            // The first remedy swaps met_moi_1 for met_moi_2 and the second brings met_moi_3. The
            // third only takes that off, because FeelsBetter is true by then.
            skins->RemoveSkin("emotion/met_moi_" + std::to_string(countForEmotion));
            if (!FeelsBetter()) skins->AddSkin("emotion/met_moi_" + std::to_string(countForEmotion + 1));
        }
        if (step == Comfort) girlAnim->Body().Play("heart", false, 0, 0.1f);
        if (step == Dress) isDressUp = true;
        if (step == Shoes) isWearingShoe = true;

        // Uses the flags set just above, so a dress given now already counts. Before the third
        // remedy there is no healthy look, and a dress just adds its skin over the body.
        if (step != Shoes && FeelsBetter())
            ChangeStatusSkin(false);
        else if (step == Dress)
            skins->AddSkin("body/body_om_mac_vay");
        // Runs after every step, not only for shoes, so that a dress given later still exchanges
        // the shoes she wears.
        ChangeShoes();
    }

    void ChangeShoes() {
        if (!isWearingShoe) return;
        if (isDressUp) skins->RemoveSkin("giay_om_qa_benh_nhan");
        skins->AddSkin(isDressUp ? "giay" : "giay_om_qa_benh_nhan");
    }

    /// Well while she walks, ill again when she stands.
    void ChangeStatusSkin(bool isSick) {
        const std::string sick = isDressUp ? "body/body_om_mac_vay" : "body/body_om";
        const std::string healthy = isDressUp ? "head/khoe" : "body/body_khoe";
        // The plain body may still be on from before the dress, and the pair swapped below no
        // longer names it.
        if (isDressUp) skins->RemoveSkin("body/body_om");
        skins->RemoveSkin(isSick ? healthy : sick);
        skins->AddSkin(isSick ? sick : healthy);
    }

    void Move(int step, bool isLast) {
        girlAnim->Body().Play("walk", true, 1, 0.1f);  // over whatever else she does
        // A way of 12 units in 6 steps makes strides of 2. The lower bound of 1 prevents a
        // division by zero.
        float stride = std::abs(girlStartXPos - girlEndXPos) / float(std::max(1, levelLength));
        MoveLocalXTo(Holder(), Holder().LocalPosition().x - stride, 1).OnDone(this, [this, step, isLast] {
            girlAnim->Body().PlayEmpty(1, 0.15f);
            // Leaves before the lock ends and before she turns ill again, so she keeps her walking
            // look until the ending.
            if (isLast) return void(WinWhenSaid());
            walking.End();
            if (step != Shoes && FeelsBetter()) ChangeStatusSkin(true);
            // The heart animation does not loop, so track 0 needs its idle back.
            if (step == Comfort) Loop(*girlAnim, "idle");
        });
    }

    Ref<SkinSet> skins;
    float girlStartXPos = 0;
    InputLock walking;
    int countForEmotion = 0;
    bool isDressUp = false, isWearingShoe = false;
};
COMPONENT(Velmora_Level1, StoryLevel)
