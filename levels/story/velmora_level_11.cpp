// LevelStory/Level11: A reporter tries cures for her hiccups. Her blazer and scarf have a skin for each pose, and fly
// with it.
#include "core/items/step_items.h"
#include "levels/story/chat_level.h"
#include "levels/story/skin_operations.h"

class Velmora_Level11 : public ChatLevel, public SkinOperations {
  public:
    Ref<Skeleton> girlAnim;
    Ref<Item::ItemDrag> blazer, handkerchief;
    Ref<Item::ItemTap> leaf;

    void AddSkin(std::string name) override {
        if (name == blazerSkins.standing) isUsedBlazer = true;
        if (name == scarfSkins.standing) isUsedScarf = true;
        SkinOperations::AddSkin(std::move(name));
    }

    /// The next counted step brings back those that are still unused. What a finger holds stays in the picture.
    void HideSpecialItem() {
        for (auto& thing : {blazer, handkerchief})
            if (!thing->IsBeingDragged()) thing->object->Hide();
        leaf->object->Hide();
    }

    void GirlIdle() {
        ChangeGarments(&Garment::jumping, &Garment::standing);
        ChangeGarments(&Garment::scared, &Garment::standing);
        RemoveSkin(scaredFace);
        Loop(*girlAnim, "idle");
    }
    void GirlJump() {
        ChangeGarments(&Garment::standing, &Garment::jumping);
        Loop(*girlAnim, "nhay");
    }
    void GirlBeingScared(bool isEnableScaredEmotion) {
        ChangeGarments(&Garment::standing, &Garment::scared);
        if (isEnableScaredEmotion) AddSkin(scaredFace);
        Loop(*girlAnim, "nu_chinh_so");
    }

    FIELDS(Velmora_Level11, girlAnim, blazer, handkerchief, leaf)
    REQUIRED(Velmora_Level11, girlAnim, bubbleChatForGirl, bubbleChatForBoy, blazer, handkerchief, leaf)
    OPERATIONS_WITH_SKINS(Velmora_Level11, "ForGirl", HideSpecialItem, GirlIdle, GirlJump, GirlBeingScared)

  protected:
    Object& SkinWearer() override { return *girlAnim->object; }

    void OnStep(int index) override {
        if (index == leafStep) isUsedLeaf = true;
        if (index == handkerchiefStep) isUsedHandkerchief = true;
    }
    void OnCounted(bool isLast) override {
        if (isLast) return ChatLevel::OnCounted(isLast);
        if (!isUsedBlazer) blazer->object->Show();
        if (!isUsedHandkerchief) handkerchief->object->Show();
        if (!isUsedLeaf) leaf->object->Show();
    }

  private:
    struct Garment {
        const char *standing, *jumping, *scared;
    };
    using Pose = const char* Garment::*;
    static constexpr Garment blazerSkins{"normal/ao_khoac", "nhay_len/ao_khoac", "so_hai/ao_khoac_khi_so"};
    static constexpr Garment scarfSkins{"normal/khan_deo", "nhay_len/khan_deo", "so_hai/khan_deo_khi_so"};
    static constexpr const char* scaredFace = "face/bieu_cam_khi_so";
    static constexpr int leafStep = 1, handkerchiefStep = 3;

    /// Swaps the skins of one pose for those of another, for the garments that she has put on.
    void ChangeGarments(Pose from, Pose to) {
        for (auto [isWorn, skins] : {std::pair{isUsedBlazer, blazerSkins}, {isUsedScarf, scarfSkins}}) {
            if (!isWorn) continue;
            RemoveSkin(skins.*from);
            AddSkin(skins.*to);
        }
    }

    bool isUsedLeaf = false, isUsedHandkerchief = false, isUsedBlazer = false, isUsedScarf = false;
};
COMPONENT(Velmora_Level11, ChatLevel)
