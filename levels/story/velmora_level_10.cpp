// LevelStory/Level10: A chase through a row of scenes: a thing from the bar clears each one, and she sprints on into
// the next.
#include "core/views/gameplay_screen.h"
#include "engine/animation/skeleton.h"
#include "levels/story/item_bar_story.h"
#include "levels/story/scene_slide.h"

class Velmora_Level10 : public ItemBarStory {
  public:
    std::vector<Ref<Item::ItemDropBase>> itemDropBases;  // the bar's targets, and the only source of hints
    Ref<Skeleton> girlAnim;                              // her parent is what moves
    Ref<Object> girlStopPos, girlStartPos, girlEndPos;
    std::vector<Ref<Object>> backgrounds;  // one for each step

    void Initialize() override {
        ItemBarStory::Initialize();
        if (backgrounds.size() > 1) bgLocalPosX = backgrounds[1]->LocalPosition().x;
        GirlIdle();
    }

    void CompleteStep(int) override {
        running = InputLock::OnScene(*object);
        if (CountPoint()) return Win();
        Hush(bubbleChat);
        GirlRun();
        MoveXTo(Holder(), girlEndPos->Position().x, 0.25f).OnDone(this, [this] {
            Holder().SetPosition({girlStartPos->Position().x, Holder().Position().y});
        });
    }

    void NextScene() {
        auto slide = SlideToScene(backgrounds, currentPoint, {bgLocalPosX, 0});
        if (slide) slide->OnDone(this, [this] { RunIn(); });
    }

    /// Bubbles count from 1, and stay until the next step.
    void PlayBubble(int index) {
        if (index < 1 || IsEnding()) return;
        const auto clip = size_t(index) <= SFXs.size() ? SFXs[size_t(index) - 1] : Sound::Clip();
        Speaker::Of(*bubbleChat->object).Say({SubtitleKey(index), 0.f, clip});
    }

    FIELDS(Velmora_Level10, itemDropBases, girlAnim, girlStopPos, girlStartPos, girlEndPos, backgrounds)
    REQUIRED(Velmora_Level10, girlAnim, girlStopPos, girlStartPos, girlEndPos, backgrounds, bubbleChat, endScene)
    OPERATIONS(Velmora_Level10, NextScene, PlayBubble)

  protected:
    void OnInputOn() override {
        if (auto screen = GameplayScreen::Current()) screen->AddCountItemDrag(contentItemDrags);
    }

  private:
    Object& Holder() { return *girlAnim->object->Parent(); }

    void RunIn() {
        if (playsOn) running = InputLock();  // what is given meanwhile waits for her over its target
        if (size_t(currentPoint) < itemDropBases.size()) running.Add(*itemDropBases[size_t(currentPoint)]);
        MoveXTo(Holder(), girlStopPos->Position().x, 1).OnDone(this, [this] {
            GirlIdle();
            running.End();
        });
    }

    void GirlIdle() { SetPose("idle", false); }
    void GirlRun() { SetPose("run", true); }
    void SetPose(const char* animation, bool hasSpeedLines) {
        for (auto slot : {"body", "body2", "body3"}) SetActiveSlot(slot, hasSpeedLines);
        Loop(*girlAnim, animation);
    }
    void SetActiveSlot(const char* slotName, bool isActive) {
        girlAnim->Body().SetSlotAlpha(slotName, isActive ? 1.f : 0.f);
    }

    float bgLocalPosX = 0;
    InputLock running;
};
COMPONENT(Velmora_Level10, ItemBarStory)
