// Which levels exist and how each is shown; the languages to choose from; the player's coins.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/game_types.h"
#include "engine/base/event.h"
#include "engine/graphics/art.h"
#include "engine/scene/description.h"

/// A level's entry in the catalogue, read from the card.yaml in its folder.
struct DataOfLevel {
    int Id = 0;     // names its folder, its events and its stored progress
    int Index = 0;  // place in the menu, from 1
    GameModeState gameModeState = GameModeState::Normal;
    bool isOfEvent = false;          // the seasonal one; its folder says so
    bool MustUnlockByStars = false;  // opens with so many stars, not with the level before it
    int RequireStarsToUnlock = 0;
    bool IsHotLevel = false, IsSpecial = false;
    std::string linkSprite, linkSpriteIos;      // the card's picture; the second for special levels
    std::string linkWinSprite, linkLoseSprite;  // for the popups at the end
    bool draft = false;                         // playable from the command line, but in no menu
    std::string folder;                         // below levels/; when set, it overrides the configured difficulty

    FIELDS(DataOfLevel, draft, gameModeState, RequireStarsToUnlock, MustUnlockByStars, IsHotLevel, IsSpecial,
           linkSprite, linkSpriteIos, linkWinSprite, linkLoseSprite)
};

/// The finished levels of one menu, ascending by id.
class Levels {
  public:
    std::vector<DataOfLevel> data;

    DataOfLevel* GetLevelByIndex(int index);
    DataOfLevel* GetLevelById(int id);
    int GetTotalLevel() const { return int(data.size()); }
};

struct SelectableLanguage {
    SupportedLanguage language = SupportedLanguage::English;
    std::string MultiLanguageKey;      // its code, such as "vi"
    std::string LanguagePreviewValue;  // its name in that language
    float FontSizeRate = 1;            // scales the interface's texts

    FIELDS(SelectableLanguage, language, MultiLanguageKey, LanguagePreviewValue, FontSizeRate)
};

struct ThumbnailInfo {
    int id = 0;
    std::string linkThumbnailBase, linkThumbnailComplete;
    FIELDS(ThumbnailInfo, id, linkThumbnailBase, linkThumbnailComplete)
};

class DataCtrl : public Component {
  public:
    static inline Ref<DataCtrl> Instance;

    /// Gold before and after, the delay of the show, and where the coins fly from.
    static inline Event<int, int, float, Ref<Object>> OnAddCoin;

    Levels levels, levelStorys, levels_Event;
    std::vector<SelectableLanguage> selectableLanguages;
    std::vector<ThumbnailInfo> dataIcon;

    /// Fills the lists, from the levels' cards and from data/languages.yaml.
    void Awake() override;
    /// The list that such a level belongs to.
    Levels& MenuOf(const DataOfLevel& level);
    /// Spends when it is negative. `where` is the logged reason.
    void AddCoin(int value, float delayTime, const std::string& where, Object* posSpawn);
    /// nullptr when the language is not offered.
    const SelectableLanguage* GetSelectableLanguage(SupportedLanguage language) const;
    const ThumbnailInfo* thumbnailInfoById(int id) const;

    FIELDS(DataCtrl, dataIcon)
};

/// From remote configuration: the difficulty of each level, badges, and what special levels cost.
class DifficultyLevel : public Component {
  public:
    static inline Ref<DifficultyLevel> Instance;

    struct LevelInfo {
        int level, difficulty;
    };
    std::vector<LevelInfo> levelInfos;
    std::vector<int> levelNew, levelHot, levelSpecial, CountStartUnlockLevelSpecial;

    void Initialize();
    /// Above 0 selects a variant in a folder of its own; 0 for a level that is not listed.
    int idDifficultyLevel(int id) const;
    bool checkNewLevel(int id) const;
    bool checkHotLevel(int id) const;
    bool checkSpecialLevel(int id) const;
    /// In stars; beyond the configured ones, three for every level before it.
    int CountStarSpecial(int position, const DataOfLevel& level) const;
};
