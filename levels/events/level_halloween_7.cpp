// EventHallowen/Level7: A live stream with a running chat. The player decides when all is done: too early is a fright,
// and a loss.
#include <deque>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "engine/animation/skeleton.h"
#include "engine/scene/template.h"
#include "levels/events/halloween_level.h"

class LevelHalloween7 : public HalloweenLevel {
  public:
    std::vector<Ref<Object>> chatPrefabs;  // the messages, used in turn
    Ref<Object> posGen;                    // the chat column
    Ref<Object> jumpScare;
    Ref<Skeleton> skeletonAnimation;  // the streamer
    Sound::Clip scare, girlScare, ohYear;

    void Begin() override {
        Level::Begin();
        ShowHint();
    }
    void ShowHint() {
        PlayGame();
        DelayGenBoxChat();
    }
    /// The last step: it counts when every other one is done, and loses otherwise.
    void CheckWin() {
        if (IsOneLeft())
            AddPoint();
        else
            Lose();
    }

    FIELDS(LevelHalloween7, chatPrefabs, posGen, jumpScare, skeletonAnimation, scare, girlScare, ohYear)
    REQUIRED(LevelHalloween7, chatPrefabs, posGen, jumpScare, skeletonAnimation)
    OPERATIONS(LevelHalloween7, CheckWin)

  protected:
    void OnWinning() override {
        skeletonAnimation->Play("livestream");
        AudioCtrl::Instance().PlayOneShot(ohYear);
    }
    void OnLost() override {
        jumpScare->Show();
        AudioCtrl::Instance().PlayOneShot(girlScare);
        AudioCtrl::Instance().PlayOneShot(scare);
    }

  private:
    Task DelayGenBoxChat() {
        do {
            GenBoxChat();
            co_await Seconds(2);
        } while (!IsEnding());
    }

    /// Adds the next message at the bottom; the others move up, and the oldest goes.
    void GenBoxChat() {
        constexpr size_t mostMessages = 6;
        constexpr float bottom = -3.25f, lineHeight = 0.5f;
        Object& message = Clone(*chatPrefabs[idBoxChat], *posGen);
        idBoxChat = (idBoxChat + 1) % chatPrefabs.size();
        message.Show();
        chats.emplace_back(&message);
        if (chats.size() > mostMessages) {
            chats.front()->Destroy();
            chats.pop_front();
        }
        for (size_t newer = chats.size(); auto& chat : chats)
            chat->SetLocalPosition({chat->LocalPosition().x, bottom + lineHeight * float(--newer)});
    }

    std::deque<Ref<Object>> chats;  // oldest first
    size_t idBoxChat = 0;
};
COMPONENT(LevelHalloween7, HalloweenLevel)
