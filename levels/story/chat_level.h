// A chapter in which several people talk, each in a bubble of their own. The scene says who speaks and when, and
// AddPoint only counts:
//
//     DragDoneActions: [ShowBoyBubbleChat: 2, Delay: 2, ShowGirlBubbleChat: 3, AddPoint: 1]
//
// A bubble stays as long as its voice, or 2 seconds without one. All voices share one source, so a line cuts the one
// before it, but each bubble keeps its own time. A level with more speakers adds their bubbles, and calls Say and Hush.
#pragma once

#include "engine/animation/skeleton.h"
#include "levels/story/story_level.h"

class ChatLevel : public StoryLevel {
  public:
    std::vector<Sound::Clip> SFXsForStep;  // by line number; when empty, the voices named like the subtitles
    Ref<BubblesCtrl> bubbleChatForGirl, bubbleChatForBoy;

    ChatLevel() { lineStyle = chatted; }
    void Initialize() override;

    virtual void ShowGirlBubbleChat(int index) { Say(bubbleChatForGirl, index); }
    virtual void ShowBoyBubbleChat(int index) { Say(bubbleChatForBoy, index); }
    void HideGirlBubble() { Hush(bubbleChatForGirl); }
    void HideBoyBubble() { Hush(bubbleChatForBoy); }

    FIELDS(ChatLevel, SFXsForStep, bubbleChatForGirl, bubbleChatForBoy)
    OPERATIONS(ChatLevel, ShowGirlBubbleChat, ShowBoyBubbleChat, HideGirlBubble, HideBoyBubble)

  protected:
    void CompleteStep(int step) override;
    void OnStep(int) override {}
    /// Called when a step has been counted. The last one starts the winning ending, without waiting for a line.
    virtual void OnCounted(bool isLast);
    /// Called when her bubble times out or is hidden, not when her next line replaces it.
    virtual void OnGirlBubbleHidden() {}
};
