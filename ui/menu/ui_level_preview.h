// A card of the menu's book: a level's picture, number, stars and badges. A tap starts the level, or offers to unlock
// it.
#pragma once

#include <string>
#include <vector>

#include "core/views/level_card.h"
#include "engine/animation/clip.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"

/// The picture that the card names, or else one of the level: as it begins, and once it is won, as it ended. nullptr
/// when there is neither.
std::shared_ptr<Art> CardPicture(const DataOfLevel& level, const std::string& link);

class UILevelPreview : public LevelCard {
  public:
    DataOfLevel* level = nullptr;  // null: an empty card, which hides
    int idStart = 0;               // place among the special cards: the further, the more stars they cost
    int starsCount = 0;
    bool isUnlocked = false;

    DataOfLevel* Level() const override { return level; }
    bool IsPlayed() const { return starsCount > 0; }
    bool IsUnlocked() const { return isUnlocked; }
    void SetLevel(DataOfLevel* dataOfLevel) { level = dataOfLevel; }
    void SetIdSpecial(int id) { idStart = id; }

    void Initialize();
    /// Back to an empty card.
    virtual void Refresh();
    /// Shows what the player has reached by now.
    virtual void Reload();
    virtual void OnClickHandle();

    void Show();
    void Hide();
    /// Marks it until it is shown again.
    void ShowAsNext();

    FIELDS(UILevelPreview, btn, levelImage, hotNotice, specialNotice, starObj, starUnlock, levelText,
           useLevelNamePrefix, isSpecial, animator, lockObject, unlockObject, tickObject, newObject, hotObject,
           nextObject, stars, idStart)

  private:
    bool OpensWithStars() const;
    int StarsNeeded() const;
    bool IsOpen() const;
    void ShowMissingStars();
    void ShowPicture();
    void OfferUnlock();
    void TurnOffAnimator();

    Ref<Button> btn;
    Ref<Image> levelImage;
    Ref<Object> hotNotice, specialNotice;  // of special cards
    Ref<Object> starObj;
    Ref<Label> starUnlock;
    Ref<Label> levelText;
    bool useLevelNamePrefix = false;  // "Level 5" instead of "5"
    bool isSpecial = false;           // opens with the player's stars
    Ref<ClipPlayer> animator;         // switched on while the card unlocks
    Ref<Object> lockObject, unlockObject, tickObject, newObject, hotObject;
    Ref<Object> nextObject;  // on the card to play next
    std::vector<Ref<Object>> stars;
};
