// LevelStory/Level2: She grows angrier with every step, and a glow grows around her. Every line follows a growl, so
// after the last step nobody speaks yet and the ending starts at once: its winActions begin with a pause for that line.
#include "core/characters/anim_hander.h"
#include "levels/story/story_level.h"

class Velmora_Level2 : public StoryLevel {
  public:
    Sound::Clip angrySfx;
    Ref<AnimHander> girlAnim, auraFx;

    using StoryLevel::PlaySFXAtStep;
    void PlaySFXAtStep() { Say(bubbleChat, curIndex); }

    FIELDS(Velmora_Level2, angrySfx, girlAnim, auraFx)
    REQUIRED(Velmora_Level2, girlAnim, auraFx)

  protected:
    void OnStep(int index) override {
        audioSource->PlayAlone(angrySfx);
        curIndex = index;
        After("PlaySFXAtStep", angrySfx.Length(), [this] {
            if (!IsLost()) PlaySFXAtStep();
        });
        if (currentPoint == 0) {
            girlAnim->SetAnim("tuc");
            auraFx->object->Show();
        }
        auraFx->SetAnim("fx" + std::to_string(currentPoint + 1));
    }

  private:
    int curIndex = 0;
};
COMPONENT(Velmora_Level2, StoryLevel)
