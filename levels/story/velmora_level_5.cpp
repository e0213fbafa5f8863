// LevelStory/Level5: A conductor has overslept and gets ready. Her face, plait and lipstick depend on the order of the
// steps.
#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/skeleton.h"
#include "levels/story/skin_operations.h"
#include "levels/story/story_level.h"
#include "sdk/foundation/player_prefs_util.h"

class Velmora_Level5 : public StoryLevel, public SkinOperations {
  public:
    Sound::Clip startSfx;
    Ref<Collider> doorCollider;  // enabled when one step is left
    Ref<Skeleton> girlAnim;
    Ref<Object> startLevelChatBox;

    float sleepySeconds = 1, startledSeconds = 3;  // before she can be touched

    Velmora_Level5() { secondsAfterWin = 3; }

    void PlayGame() override {
        TryToPlayVoice("Intro");
        ShowIntro(introToastSeconds);
        PlayOpening(PlayerPrefsUtil::cf_timeDelayPlayGame);
    }

    /// The scene plays the step's line itself.
    void CompleteStep(int index) override {
        const bool isLast = CountPoint();
        Dress(index);
        if (isLast)
            Win();
        else if (IsOneLeft())
            doorCollider->SetEnabled(true);
    }

    FIELDS(Velmora_Level5, startSfx, doorCollider, girlAnim, startLevelChatBox, sleepySeconds, startledSeconds)
    REQUIRED(Velmora_Level5, doorCollider, girlAnim, startLevelChatBox)
    OPERATIONS_WITH_SKINS(Velmora_Level5, "")

  protected:
    Object& SkinWearer() override { return *girlAnim->object; }
    void OnWinning() override {
        audioSource->Stop();
        Hush(bubbleChat);
    }
    /// No closing comic, and no wait for one.
    void Conclude() override { StagedLevel::Conclude(); }

  private:
    enum Step { Brush = 1, Ribbon, Coffee, Lipstick };

    Task PlayOpening(double delay) {
        constexpr float lineSeconds = 3;
        co_await Seconds(delay);
        Loop(*girlAnim, "buon_ngu");
        co_await Seconds(sleepySeconds);

        Loop(*girlAnim, "hoang_hot");
        startLevelChatBox->Show();
        AudioCtrl::Instance().PlayOneShot(startSfx);
        co_await Seconds(startledSeconds);

        Loop(*girlAnim, "thay_do_idle");
        AddSkin("hair/toc_xu");
        interactHandler->Activate();
        co_await Seconds(std::max(0.f, lineSeconds - startledSeconds));
        startLevelChatBox->Hide();  // by then she may be at work
    }

    void Dress(int step) {
        if (step == Brush) {
            RemoveSkin("hair/toc_xu");
            AddSkin("hair/toc_muot");
        }
        if (step < Ribbon || step > Lipstick) return;
        isUseRibbon |= step == Ribbon;
        isAddedCoffee |= step == Coffee;
        isUseLipstick |= step == Lipstick;

        // A plait brings its own face, awake or sleepy.
        if (isUseRibbon) {
            for (auto skin : {"bieu_cam_vui", "hair/toc_muot", "hair/toc_tet_bc_buon"}) RemoveSkin(skin);
            AddSkin(isAddedCoffee ? "hair/toc_tet_bc_vui" : "hair/toc_tet_bc_buon");
            AddSkin("phu_kien/no_tet_toc");
        } else if (isAddedCoffee) {
            AddSkin("bieu_cam_vui");
        }
        if (!isUseLipstick) return;
        for (auto skin : {"moi_son", "moi_son2", "moi_son3"}) RemoveSkin(skin);
        AddSkin(isUseRibbon ? "moi_son" : isAddedCoffee ? "moi_son2" : "moi_son3");
    }

    bool isAddedCoffee = false, isUseRibbon = false, isUseLipstick = false;
};
COMPONENT(Velmora_Level5, StoryLevel)
