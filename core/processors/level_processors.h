// Processors that reach beyond the scene: hints, voices, messages, the screen over the level, and its pointing hand.
#pragma once

#include "core/acting/processor.h"
#include "core/audio/sound_source.h"
#include "core/views/hint.h"

class GameplayScreen;

namespace Processable {

// The level's hints, voices and messages

/// A step of the solution: passed when it is done, open again when it is undone.
class AssignHintProcessor : public Processor {
  public:
    Hint HintInfo;

    void Initialize() override {}
    void Do() override { HintInfo.SetIsPassed(true); }
    void Undo() override { HintInfo.SetIsPassed(false); }

    FIELDS(AssignHintProcessor, HintInfo)
};

class PlayVoiceProcessor : public DoOnlyProcessor {
  public:
    std::string VoiceId;

    void Do() override;

    FIELDS(PlayVoiceProcessor, VoiceId)
};

/// Chooses one of the level's final messages by its id.
class SetFinalMessageProcessor : public DoOnlyProcessor {
  public:
    int finalMessageId = 0;

    void Do() override;

    FIELDS(SetFinalMessageProcessor, finalMessageId)
};
/// Only while no message is chosen.
class TryToOverrideFinalMessageProcessor : public SetFinalMessageProcessor {
  public:
    void Do() override;
};

class PlaySoundWithSubTitleProcessor : public DoOnlyProcessor {
  public:
    Ref<SoundSource> audioSource;
    Sound::Clip audioClip;
    float volume = 1;
    TextKey subtitleKey;
    float duration = 3;  // of the subtitle

    void Do() override;

    FIELDS(PlaySoundWithSubTitleProcessor, audioSource, audioClip, volume, subtitleKey, duration)
};

// The screen

/// Base of the processors that act on the HUD; does nothing without one.
class ScreenProcessor : public Processor {
  public:
    void Initialize() override {}
    void Do() override;
    void Undo() override;

  protected:
    virtual void Tell(GameplayScreen& screen) = 0;
    virtual void TakeBack(GameplayScreen&) {}
};

class ShowToastProcessor : public ScreenProcessor {
  public:
    TextKey toastKey;
    FIELDS(ShowToastProcessor, toastKey)

  protected:
    void Tell(GameplayScreen& screen) override;
};
class HideToastProcessor : public ScreenProcessor {
    void Tell(GameplayScreen& screen) override;
};
class HideHintButtonProcessor : public ScreenProcessor {
    void Tell(GameplayScreen& screen) override;
    void TakeBack(GameplayScreen& screen) override;
};

/// A text in place of the progress bar.
class SetProgressTextUIProcessor : public ScreenProcessor {
    void Tell(GameplayScreen& screen) override;
};
class SetProgressTextValueProcessor : public ScreenProcessor {
  public:
    int value = 0;

    void UpdateValue(int setValue);
    void ReduceValue(int reduceValue) { UpdateValue(value - reduceValue); }

    FIELDS(SetProgressTextValueProcessor, value)
    OPERATIONS(SetProgressTextValueProcessor, UpdateValue, ReduceValue)

  protected:
    void Tell(GameplayScreen& screen) override;
};

class SetDraggableAndDroppableUIProcessor : public ScreenProcessor {
  public:
    Ref<RootProcessor> callbackAfterDropIn;
    FIELDS(SetDraggableAndDroppableUIProcessor, callbackAfterDropIn)

  protected:
    void Tell(GameplayScreen& screen) override;
    void TakeBack(GameplayScreen& screen) override;
};

/// A found thing flies to its place on the screen.
class FillSpriteToUIGameplay : public ScreenProcessor {
  public:
    std::shared_ptr<Art> sprite;
    int id = 0;
    Ref<Object> targetTransform;
    bool fillIcon = false;  // to the next free place, not to that of its id
    FIELDS(FillSpriteToUIGameplay, sprite, id, targetTransform, fillIcon)

  protected:
    void Tell(GameplayScreen& screen) override;
};

// The tutorial hand: each tutorial is shown once a player

class TutorialProcessor : public ScreenProcessor {
  public:
    std::string key;
    FIELDS(TutorialProcessor, key)

  protected:
    void Tell(GameplayScreen& screen) override;
    virtual void Show(GameplayScreen& screen) = 0;
};

class ShowTutorialProcessor : public TutorialProcessor {
  public:
    Ref<Object> first, second;
    FIELDS(ShowTutorialProcessor, first, second)

  protected:
    void Show(GameplayScreen& screen) override;
};
class ShowTapTutorialProcessor : public TutorialProcessor {
  public:
    Ref<Object> target;
    bool isActiveTut = true;  // otherwise it only counts as shown
    FIELDS(ShowTapTutorialProcessor, target, isActiveTut)

  protected:
    void Show(GameplayScreen& screen) override;
};
class HideTutorialProcessor : public ScreenProcessor {
    void Tell(GameplayScreen& screen) override;
};

}  // namespace Processable

/// Marks that tutorial as done.
class CheckCompleteTut : public Processable::DoOnlyProcessor {
  public:
    void Do() override;
};
