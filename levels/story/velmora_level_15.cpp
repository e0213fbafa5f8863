// LevelStory/Level15: A whistler calls one wrong beast after another. At each of his lines the recordist laughs and the
// guide shrieks.
#include "levels/story/chat_level.h"

class Velmora_Level15 : public ChatLevel {
  public:
    Ref<Skeleton> mainGirlAnim, leadGirlAnim, leadBoyAnim;

    void ShowBoyBubbleChat(int index) override {
        if (index != quietLine) {
            Loop(*mainGirlAnim, "bc_cuoi");
            Loop(*leadGirlAnim, "hoang_so");
        }
        ChatLevel::ShowBoyBubbleChat(index);
    }

    FIELDS(Velmora_Level15, mainGirlAnim, leadGirlAnim, leadBoyAnim)
    REQUIRED(Velmora_Level15, mainGirlAnim, leadGirlAnim, leadBoyAnim, bubbleChatForGirl, bubbleChatForBoy)

  protected:
    void OnCounted(bool isLast) override {
        if (isLast) return ChatLevel::OnCounted(isLast);
        Loop(*mainGirlAnim, "idle");
        Loop(*leadGirlAnim, "idle");
        Loop(*leadBoyAnim, "bc_hon");
    }

  private:
    static constexpr int quietLine = 11;  // startles nobody
};
COMPONENT(Velmora_Level15, ChatLevel)
