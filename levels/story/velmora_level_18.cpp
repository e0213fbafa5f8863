// LevelStory/Level18: A millionaire's card is used again and again. Each step takes a random part of his fortune, and
// the last the rest.
#include <cmath>

#include "core/items/step_items.h"
#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "levels/story/chat_level.h"

class Velmora_Level18 : public ChatLevel {
  public:
    Ref<Skeleton> girlAnim, boyAnim;
    Ref<Item::ItemDrag> creditCardObj;
    Ref<Label> moneyText;
    int totalMoney = 999999;

    void Initialize() override {
        ChatLevel::Initialize();
        currentMoney = shownMoney = totalMoney;
        moneyText->SetText(Format("{0} $", totalMoney));
        GenerateSubAmounts();
    }

    void ShowGirlBubbleChat(int index) override {
        ChatLevel::ShowGirlBubbleChat(index);
        if (index <= lastAlternatingLine && index % 2 != 0) return;
        Loop(*girlAnim, "cuoi");
        Loop(*boyAnim, "cry");
    }

    /// Splits the total into one amount for each step: on average an equal share of what is left, and never more.
    void GenerateSubAmounts() {
        subAmounts.clear();
        int remaining = totalMoney;
        for (int stepsLeft = levelLength; stepsLeft > 1; --stepsLeft) {
            const int bound = 2 * (remaining / stepsLeft);
            const int part = std::min(bound > 1 ? RandomInt(1, bound - 1) : 1, remaining);
            subAmounts.push_back(part);
            remaining -= part;
        }
        subAmounts.push_back(remaining);
    }
    /// The amount on the display, which lags behind during a count-down.
    int GetCurrentMoneyValue() const { return shownMoney; }

    FIELDS(Velmora_Level18, girlAnim, boyAnim, creditCardObj, moneyText, totalMoney)
    REQUIRED(Velmora_Level18, girlAnim, boyAnim, creditCardObj, moneyText, bubbleChatForGirl, bubbleChatForBoy)

  protected:
    void OnCounted(bool isLast) override {
        currentMoney = isLast ? 0 : currentMoney - subAmounts[size_t(currentPoint - 1)];
        CountDown();
        if (isLast) return ChatLevel::OnCounted(isLast);
        creditCardObj->GiveBack();
    }
    void OnGirlBubbleHidden() override {
        Loop(*girlAnim, "idle");
        Loop(*boyAnim, "idle");
    }
    void Conclude() override {
        if (!IsLost()) Loop(*boyAnim, "guc_nga");
        ChatLevel::Conclude();
    }

  private:
    static constexpr int lastAlternatingLine = 12;  // up to here her odd lines are wishes, at which nobody reacts

    /// Replaces a running count-down, and goes on from the amount that it had reached.
    void CountDown() {
        constexpr float seconds = 0.5f;
        auto show = [this, from = GetCurrentMoneyValue(), to = currentMoney](float part) {
            shownMoney = int(std::lround(std::lerp(double(from), double(to), double(part))));
            moneyText->SetText(Format("{0:N0} $", shownMoney));
        };
        Change(*this, "money", 0, 1, seconds, show).Ease(Ease::OutCubic);
    }

    std::vector<int> subAmounts;
    int currentMoney = 0, shownMoney = 0;
};
COMPONENT(Velmora_Level18, ChatLevel)
