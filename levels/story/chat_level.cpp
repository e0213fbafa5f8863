#include "levels/story/chat_level.h"

void ChatLevel::Initialize() {
    StoryLevel::Initialize();
    if (!SFXsForStep.empty()) SFXs = SFXsForStep;
    if (bubbleChatForGirl) Speaker::Of(*bubbleChatForGirl->object).onLineEnd.Add([this] { OnGirlBubbleHidden(); });
}

void ChatLevel::AddPoint(int index) {
    if (IsEnding()) return;
    OnStep(index);
    OnCounted(CountStep());
}

void ChatLevel::OnCounted(bool isLast) {
    if (isLast) EndWith(LevelResult::Win);
}

COMPONENT(ChatLevel, StoryLevel)
