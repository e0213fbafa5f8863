// LevelStory/Level19: A chatterbox in a nightgown is dressed up piece by piece, each piece a skin. The last one cuts
// her voice off.
#include "levels/story/chat_level.h"
#include "levels/story/skin_operations.h"

class Velmora_Level19 : public ChatLevel, public SkinOperations {
  public:
    Ref<Skeleton> girlAnim;

    void Initialize() override {
        ChatLevel::Initialize();
        AddSkin("vay/vay_ngu");
    }

    FIELDS(Velmora_Level19, girlAnim)
    REQUIRED(Velmora_Level19, girlAnim, bubbleChatForGirl)
    OPERATIONS_WITH_SKINS(Velmora_Level19, "ForGirl")

  protected:
    Object& SkinWearer() override { return *girlAnim->object; }

    void OnCounted(bool isLast) override {
        if (isLast) audioSource->Stop();  // her bubble stays for the line's full time
        ChatLevel::OnCounted(isLast);
    }
};
COMPONENT(Velmora_Level19, ChatLevel)
