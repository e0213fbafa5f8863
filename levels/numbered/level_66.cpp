// Level/Level66: The fire-eater and the mild sauce: she reviews every remedy, sighs with relief, and then the burn is
// back.
#include "core/characters/anim_hander.h"
#include "core/characters/speaker.h"
#include "core/level/staged_level.h"
#include "engine/base/format.h"

class Level_66 : public StagedLevel {
  public:
    Ref<AnimHander> girlAnim;
    std::vector<Sound::Clip> girlAudios;  // her lines, by the same index as contentBubbles
    Ref<BubblesCtrl> bubblesCtrl;
    std::vector<ContentBubble> contentBubbles;
    Ref<SoundSource> girlAudioSource;

    Level_66() { listAtWin = ListAtEnd::Awaited; }
    void Initialize() override;
    /// Shows and speaks a line for 3 seconds, replacing the previous one.
    void PlayGirlSoundBubble(int index);
    void Lose() override;

    FIELDS(Level_66, girlAnim, girlAudios, bubblesCtrl, contentBubbles, girlAudioSource)
    REQUIRED(Level_66, girlAnim, bubblesCtrl, girlAudioSource)
    OPERATIONS(Level_66, PlayGirlSoundBubble)

  protected:
    void OnPoint() override;
    void OnWinning() override { PlayGirl("bc_thuong"); }

  private:
    /// Also cancels the pending second half of a reaction.
    void PlayGirl(const std::string& animation);
    Speaker& Girl() { return Speaker::Of(*girlAnim->object); }
};

void Level_66::Initialize() {
    StagedLevel::Initialize();
    Girl().bubble = bubblesCtrl;
    Girl().audioSource = girlAudioSource;
    Girl().side = Speaker::Side::Right;
}

void Level_66::PlayGirlSoundBubble(int index) {
    constexpr float seconds = 3;
    const auto line = size_t(index);
    if (line >= contentBubbles.size() || line >= girlAudios.size())
        return LogError(Format("{0} has no line {1}", object->Path(), index));
    Girl().Say(contentBubbles[line], seconds, girlAudios[line]);
}

void Level_66::PlayGirl(const std::string& animation) {
    CancelCalls("BurnAgain");
    girlAnim->SetAnim(animation);
}

void Level_66::OnPoint() {
    if (currentPoint >= levelLength) return;
    PlayGirl("bc_tho_phao");
    After("BurnAgain", 1.5, [this] {
        if (!IsEnding()) PlayGirl("bc_cay");
    });
}

void Level_66::Lose() {
    if (!BeginEnding(LevelResult::Lose)) return;
    if (currentPoint > 0) Girl().Hush();
    PlayGirl("bc_so_hai");
    ActEnding();
}

COMPONENT(Level_66, StagedLevel)
