// LevelStory/Level9: An argument: each of the opponent's excuses is answered with a thing from the bar. Telling him off
// loses.
#include "core/touch/reactions.h"
#include "core/views/gameplay_screen.h"
#include "levels/story/item_bar_story.h"

class Velmora_Level9 : public ItemBarStory {
  public:
    std::vector<ContentItemDrop> contentItemDrops;
    std::vector<int> idDrags;  // entries that come out only when their slot is filled
    Ref<BubblesCtrl> bubblesMain, bubblesEnemy;
    Sound::Clip loseSFXOpt1;         // the opponent's last word
    float secondsToLastWord = 5.6f;  // from hers, unless that is short

    void AddItemDrag() {
        auto screen = GameplayScreen::Current();
        if (!screen) return;
        screen->AddCountItemDrop(contentItemDrops);
        screen->AddCountItemDrag(contentItemDrags);
        screen->DeactiveDrags(idDrags);
    }

    void Initialize() override {
        ItemBarStory::Initialize();
        auto& opponent = Speaker::Of(*bubblesEnemy->object);
        if (opponent.side == Speaker::Side::Auto) opponent.side = Speaker::Side::Left;
    }
    void CompleteStep(int step) override { StagedLevel::CompleteStep(step); }

    void SetBubblesMain(std::string key) { Speak(bubblesMain, bubblesEnemy, key); }
    void SetBubblesEnemy(std::string key) { Speak(bubblesEnemy, bubblesMain, key); }
    void PlaySFX(Sound::Clip sfx) { audioSource->PlayAlone(sfx); }

    /// As if it had been dropped on the empty place of the bar that takes it.
    void PutIntoBar(Ref<BaseDraggableObject> thing) {
        auto screen = GameplayScreen::Current();
        if (!screen) return;
        for (auto place : screen->object->GetAllBelow<Item::NumberedDrop>()) {
            if (!place->Accepts(*thing)) continue;
            thing->BeginDrag();
            thing->EndDrag();
            place->DropIn(*thing);
            thing->wasUsed = true;
            return Acting::AnswerUse(*thing->object);
        }
    }

    /// She has her say, and he has the last word, even in the middle of hers. The level is lost from her first word on.
    void ActionLose(std::string key) {
        if (!BeginEnding(LevelResult::Lose)) return;
        SetBubblesMain(key);
        constexpr float afterShortWord = 2.3f;
        After("LastWord", key == shortWord ? afterShortWord : secondsToLastWord, [this] {
            SetBubblesEnemy(lastWord);
            PlaySFX(loseSFXOpt1);
            ActEnding();
        });
    }

    Hint* GetHint() override {
        auto screen = GameplayScreen::Current();
        auto ofSlot = screen ? screen->GetHint() : nullptr;
        return ofSlot ? ofSlot : ItemBarStory::GetHint();
    }

    FIELDS(Velmora_Level9, contentItemDrops, idDrags, bubblesMain, bubblesEnemy, loseSFXOpt1, secondsToLastWord)
    REQUIRED(Velmora_Level9, bubblesMain, bubblesEnemy, endScene)
    OPERATIONS(Velmora_Level9, AddItemDrag, SetBubblesMain, SetBubblesEnemy, PlaySFX, PutIntoBar, ActionLose)

  protected:
    void BeforeEndScene() override {
        ItemBarStory::BeforeEndScene();
        isScaleLevel = false;
    }

  private:
    static constexpr auto shortWord = "sub_des_velmora_009_2", lastWord = "sub_des_velmora_009_5";

    /// The line stays until the other one speaks.
    void Speak(const Ref<BubblesCtrl>& bubble, const Ref<BubblesCtrl>& other, const std::string& key) {
        Hush(other);
        auto& speaker = Speaker::Of(*bubble->object);
        speaker.audioSource = audioSource;
        speaker.Say(key, 0);
    }
};
COMPONENT(Velmora_Level9, ItemBarStory)
