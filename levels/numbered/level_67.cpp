// Level/Level67: The new colleague: a clerk passes his duck off as staff, and hides her whenever the manager looks in.
#include "core/characters/speaker.h"
#include "core/level/staged_level.h"

class Level_67 : public StagedLevel {
  public:
    Ref<BubblesCtrl> bubblesCtrl;
    ContentBubble contentBubble;  // the clerk's winning line
    Sound::Clip boyWinSound;

    Level_67() {
        listAtWin = ListAtEnd::Awaited;
        pointsFly = true;
    }

    FIELDS(Level_67, bubblesCtrl, contentBubble, boyWinSound)
    REQUIRED(Level_67, bubblesCtrl)

  protected:
    void OnWon() override;
};

void Level_67::OnWon() {
    auto& clerk = Speaker::Of(*bubblesCtrl->object);
    clerk.side = Speaker::Side::Left;
    clerk.Say(contentBubble, 0, boyWinSound);
}

COMPONENT(Level_67, StagedLevel)
