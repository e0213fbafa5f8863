// The small components beside a level's own class: its settings, what plays before and after it, its messages and
// voices.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/acting/processor.h"
#include "core/game_types.h"
#include "core/views/hint.h"
#include "engine/platform/sound.h"
#include "engine/scene/description.h"
#include "engine/scene/scene.h"

class Level;

class LevelConfiguration : public Component {
  public:
    int Id = 0;                 // default: the number of the level's folder
    float Time = 0;             // seconds
    bool IsLimitedTime = true;  // where there is a time
    bool HasIntro = false, HasOutro = false, HasTutorial = false;
    TextKey TitleKey;  // default: the level's text `title`
    TextKey IntroKey;  // the opening instruction; default: the level's text `intro`, or else `Intro`

    void SetIsLimitedTime(bool limited) { IsLimitedTime = limited; }
    void Awake() override;
    void Validate(const Data& fields) const;

    FIELDS(LevelConfiguration, Id, Time, IsLimitedTime, HasIntro, HasOutro, HasTutorial, TitleKey, IntroKey)
};

/// A timer that ends in an action; idle below 0.
class LevelCountdown {
  public:
    void Start(float seconds, std::function<void()> whenDone);
    void Advance(float seconds);
    /// Ends it now. False when it is not running.
    bool Skip();
    bool IsRunning() const { return timer >= 0; }
    void SetTime(float seconds) {
        if (IsRunning()) timer = seconds;
    }

  private:
    float timer = -1;
    std::function<void()> done;
};

/// Plays before the level begins. While the level is paused its end waits.
class LevelIntroHandle : public Component {
  public:
    Ref<Processable::RootProcessor> rootProcessor;  // may be null
    float introTime = 0;

    virtual void StartIntro(std::function<void()> onLevelIntroCompleted);
    void SetIntroTime(float seconds);
    /// Nothing happens when no intro is running.
    void SkipIntro();
    void Update() override;

    FIELDS(LevelIntroHandle, rootProcessor, introTime)

  private:
    LevelCountdown countdown;
};

/// Plays after the result is set and before the level finishes.
class LevelOutroHandle : public Component {
  public:
    float outroTime = 0;
    float outroWinTime = 0;  // after a win, when useOutroWinTime is set
    bool useOutroWinTime = false;
    Ref<Processable::RootProcessor> winOutroProcessor, loseOutroProcessor;

    virtual void StartOutro(LevelResult result, std::function<void()> onLevelOutroCompleted);
    void Update() override { countdown.Advance(gameTime.delta); }

    FIELDS(LevelOutroHandle, outroTime, outroWinTime, useOutroWinTime, winOutroProcessor, loseOutroProcessor)

  private:
    LevelCountdown countdown;
};

class LevelFinalMessageHandle : public Component {
  public:
    std::vector<FinalMessage> finalMessages;

    const FinalMessage* GetFinalMessage() const { return isChosen ? &resultFinalMessage : nullptr; }
    /// The last with this id; an unknown id changes nothing.
    void SetFinalMessage(int id);
    void SetFinalMessage(const FinalMessage& message);
    /// Only while no message is chosen.
    void TryToOverrideFinalMessage(int id);

    FIELDS(LevelFinalMessageHandle, finalMessages)

  private:
    FinalMessage resultFinalMessage;
    bool isChosen = false;
};

/// What a line is in one language.
struct VoiceMultiLanguageInfo {
    SupportedLanguage SupportedLanguageKey = SupportedLanguage::English;
    Sound::Clip VoiceAudioClip;

    FIELDS(VoiceMultiLanguageInfo, SupportedLanguageKey, VoiceAudioClip)
};

/// A spoken line. Without clips of its own it is the clip of its name in the voices of the player's language.
struct VoiceInfo {
    std::string VoiceId;  // what levels call it, such as "Intro"
    Sound::Clip clip;     // the same in every language
    std::vector<VoiceMultiLanguageInfo> multiLanguageVoices;
    int playVoiceTotal = 1;  // how often it may play

    FIELDS(VoiceInfo, VoiceId, clip, multiLanguageVoices, playVoiceTotal)
};

class LevelVoiceHandle : public Component {
  public:
    virtual const VoiceInfo* GetVoiceInfo(const std::string& voiceId) const = 0;
    /// In the player's language; an empty clip when there is none.
    virtual Sound::Clip GetClip(const VoiceInfo& voice) const = 0;
    virtual void UpdatePlayTime(const std::string& voiceId) = 0;
    virtual bool IsOutOfPlayTime(const std::string& voiceId) const = 0;
};

class PuzzleLevelVoiceHandle : public LevelVoiceHandle {
  public:
    std::vector<VoiceInfo> voices;
    std::vector<int> playVoiceTotals;  // of the voices at these places, in place of their own

    const VoiceInfo* GetVoiceInfo(const std::string& voiceId) const override;
    Sound::Clip GetClip(const VoiceInfo& voice) const override;
    void UpdatePlayTime(const std::string& voiceId) override { ++playedTimes[voiceId]; }
    bool IsOutOfPlayTime(const std::string& voiceId) const override;

    FIELDS(PuzzleLevelVoiceHandle, voices, playVoiceTotals)

  private:
    std::map<std::string, int> playedTimes;
};
