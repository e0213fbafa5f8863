// LevelStory/Level12: A climb through stacked floors. The scene's step lists send her to the stair, up it, and bring
// the next floor down.
#include "core/items/step_items.h"
#include "engine/animation/skeleton.h"
#include "levels/story/chat_level.h"
#include "levels/story/scene_slide.h"

class Velmora_Level12 : public ChatLevel {
  public:
    Ref<Skeleton> girlAnim;  // her parent is what moves
    std::vector<Ref<Object>> backgrounds;
    Ref<Object> girlStartPos, girlStopPos;     // where she enters a floor, and where she stands
    Ref<Object> girlMovePos_1, girlMovePos_2;  // the foot and the head of the stair
    Ref<Object> stairLayer;                    // drawn over her while she climbs

    void Initialize() override {
        ChatLevel::Initialize();
        if (backgrounds.size() > 1) bgLocalPosY = backgrounds[1]->LocalPosition().y;
    }

    void GirlMoveStep1() {
        climbing = InputLock::OnScene(*object);
        girlAnim->Play("walk");
        MoveTo(Holder(), girlMovePos_1->Position(), 0.5f).OnDone(this, [this] { girlAnim->Play("idle"); });
    }

    void GirlMoveStep2() {
        stairLayer->Show();
        Holder().SetLocalScale({-1, 1});
        girlAnim->Play("walk");
        MoveTo(Holder(), girlMovePos_2->Position(), 0.5f).Ease(Ease::Linear).OnDone(this, [this] {
            Holder().SetLocalScale({1, 1});
            Holder().SetPosition(girlStartPos->Position());
            stairLayer->Hide();
        });
    }

    void NextScene() {
        auto slide = SlideToScene(backgrounds, currentPoint, {0, bgLocalPosY});
        if (!slide) return;
        Hush(bubbleChatForBoy);
        climbing = InputLock::OnScene(*object);
        slide->OnDone(this, [this] { EnterFloor(); });
    }

    void ShowBoyBubbleChat(int index) override { ShowBubble(*bubbleChatForBoy, index); }
    void ShowGirlBubbleChat(int index) override { ShowBubble(*bubbleChatForGirl, index); }

    FIELDS(Velmora_Level12, girlAnim, backgrounds, girlStartPos, girlStopPos, girlMovePos_1, girlMovePos_2, stairLayer)
    REQUIRED(Velmora_Level12, girlAnim, backgrounds, girlStartPos, girlStopPos, girlMovePos_1, girlMovePos_2,
             stairLayer, bubbleChatForGirl, bubbleChatForBoy)
    OPERATIONS(Velmora_Level12, GirlMoveStep1, GirlMoveStep2, NextScene)

  private:
    Object& Holder() { return *girlAnim->object->Parent(); }

    void EnterFloor() {
        for (auto& item : itemDrags)
            if (auto drag = dynamic_cast<Item::ItemDrag*>(item.Get())) drag->ResetOriginalPosition();
        MoveTo(Holder(), girlStopPos->Position(), 0.25f).OnDone(this, [this] {
            girlAnim->Play("idle");
            climbing.End();
        });
    }

    /// It stays until something hides it.
    void ShowBubble(BubblesCtrl& bubble, int index) {
        if (index < 0) return;
        const auto clip = size_t(index) < SFXsForStep.size() ? SFXsForStep[size_t(index)] : Sound::Clip();
        Speaker::Of(*bubble.object).Say({SubtitleKey(index), 0.f, clip});
    }

    float bgLocalPosY = 0;
    InputLock climbing;
};
COMPONENT(Velmora_Level12, ChatLevel)
