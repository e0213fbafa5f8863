// A card of the menu's book: a level's picture, number, stars and badges. A tap starts the level, or offers to unlock
// it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/views/level_card.h"
#include "engine/animation/clip.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/text_mutil.h"

/// The picture that the card names, or else one of the level: as it begins, and once it is won, as it ended. nullptr
/// when there is neither.
std::shared_ptr<Art> CardPicture(const DataOfLevel& level, const std::string& link);

class UILevelPreview : public LevelCard {
  public:
    DataOfLevel* level = nullptr;  // null: an empty card, which hides
    bool isSpecial = false;        // opens with the player's stars, too
    int idStart = 0;               // place among the special cards: the further, the more stars they cost
    int starsCount = 0;
    bool isUnlocked = false;

    DataOfLevel* Level() const override { return level; }
    bool IsPlayed() const { return starsCount > 0; }
    bool IsUnlocked() const { return isUnlocked; }
    void SetLevel(DataOfLevel* dataOfLevel);
    void SetIdSpecial(int id) { idStart = id; }

    void Initialize();
    /// Back to an empty card.
    virtual void Refresh();
    /// Shows what the player has reached by now.
    virtual void Reload();
    virtual void OnClickHandle();
    void Update() override;

    void Show();
    void Hide();
    /// Marks it until it is shown again.
    void ShowAsNext();

    /// How many open a golden card ahead of its turn; nothing once it is open.
    std::optional<int> StarsMissing() const;
    /// Whether the stars for it are there, and the player has not yet seen it open.
    bool IsEarned() const { return StarsMissing() == 0; }
    /// Looks closed until it is shown again, or opened.
    void ShowClosed();
    /// Before the player's eyes, and for good.
    void Open();
    /// Whole, and under no popup.
    bool IsInSight() const;
    /// Opens or turns, or is about to turn.
    bool IsMoving() const { return (animator && animator->IsOn()) || (isTurnDue && IsInSight()); }

    FIELDS(UILevelPreview, btn, levelImage, hotNotice, specialNotice, starObj, starUnlock, levelText,
           useLevelNamePrefix, isSpecial, animator, openingObject, lockObject, lockSign, lockText, unlockObject,
           tickObject, crown, newObject, hotObject, nextObject, stars, idStart)
    OPERATIONS(UILevelPreview, ShowOtherSide)

  private:
    bool OpensWithStars() const;
    int StarsNeeded() const;
    bool HasStars() const;
    bool IsOffered() const;
    bool IsOpen() const;
    void ShowLock(bool isLocked);
    void ShowPicture();
    void ShowOtherSide();
    void OfferUnlock();
    void Animate(const std::string& name);
    void TurnOffAnimator();

    Ref<Button> btn;
    Ref<Image> levelImage;
    Ref<Object> hotNotice, specialNotice;  // of special cards
    Ref<Object> starObj;
    Ref<Label> starUnlock;
    Ref<Label> levelText;
    bool useLevelNamePrefix = false;  // "Level 5" instead of "5"
    Ref<ClipPlayer> animator;         // switched on while the card unlocks or turns
    Ref<Object> openingObject;        // what is there only meanwhile
    Ref<Object> lockSign;             // gives way to the price in stars
    Ref<TextMutil> lockText;          // what opens it
    Ref<Object> lockObject, unlockObject, tickObject, newObject, hotObject;
    Ref<Object> crown;       // above all frames
    Ref<Object> nextObject;  // on what to play next: the first card that is left, and golden ones
    std::vector<Ref<Object>> stars;
    bool isTurnDue = false;  // to another picture than the player has seen on it
};

/// The place of the first card without a star, which is played next.
size_t FirstLeft(const std::vector<Ref<LevelCard>>& cards);
