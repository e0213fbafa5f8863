// Enums that the whole game shares. Their values are stored and authored: do not change them.
#pragma once

// Plain integer enums for level results, game modes, languages, gestures, screens and popups.
// Unnumbered ones count up from zero, so a name put in the middle would shift the values after it.
enum class LevelResult : int { None, Win, Lose };
enum class GameModeState : int { Normal, FindObject, HomeDecor, Fantasy, Story };
/// How a level was entered.
enum class StatePLay : int { Home, NextPlay, Replay };
enum class StoryState : int { Story, Normal };
enum class EventType : int { None, Easter, Halloween };

// None is -1 so that the languages themselves count from 0: English is 0 and German 14.
enum class SupportedLanguage : int {
    None = -1,
    English,
    Vietnamese,
    Indonesian,
    Hindi,
    Filipino,
    Russian,
    Thai,
    Spanish_Mexico,
    Portuguese_Brazil,
    Turkish,
    Japanese,
    Korean,
    Arabic,
    French,
    German,
};

enum class InteractionType : int { None, Tap, Drag, Drop, Swipe, Rub };
// None comes last here, so a zero value means Up and not "no swipe".
enum class SwipeDirection : int { Up, Down, Left, Right, None };

enum class ScreenState : int { MainMenuEasterEvent, GamePlay, MainMenuBook };
// Each value is written out, so the order of the lines has no effect. The numbers 6 and 10 are
// unassigned.
enum class PopupState : int {
    Answers = 0,
    ChooseLanguage = 1,
    DailyGift = 2,
    GetHint = 3,
    GiftIDFA = 4,
    Hint = 5,
    Loading = 7,
    Lose = 8,
    Pause = 9,
    RequestIDFA = 11,
    RestartLevel = 12,
    Revive = 13,
    RewardExchange = 14,
    Setting = 15,
    SkipLevel = 16,
    UnlockLevel = 17,
    Win = 18,
    EasterCelebreation = 19,
    LuckyPlinko = 20,
    UnlockAllLevel = 21,
    GetAnswers = 22,
};
