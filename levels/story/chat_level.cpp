/*
 * Counts steps without speaking a line and starts the ending at the last one.
 */
#include "levels/story/chat_level.h"

void ChatLevel::Initialize() {
    StoryLevel::Initialize();
    // Say reads only SFXs, so a filled list replaces it and an empty one leaves it alone.
    if (!SFXsForStep.empty()) SFXs = SFXsForStep;
    if (bubbleChatForGirl) Speaker::Of(*bubbleChatForGirl->object).onLineEnd.Add([this] { OnGirlBubbleHidden(); });
}

void ChatLevel::CompleteStep(int step) {
    OnStep(step);
    OnCounted(CountStep());
}

void ChatLevel::OnCounted(bool isLast) {
    if (isLast) ActEnding();
}

COMPONENT(ChatLevel, StoryLevel)
