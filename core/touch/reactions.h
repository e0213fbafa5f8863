// Step lists that any object can carry, beside an item of any family or without one.
//
//     - object: Wardrobe
//       locked: too_weak                                 # wiggles and says why, until `Unlock: Wardrobe`
//     - object: Cat
//       onTap: [Hop: Cat, PlayNormalSound: meow]
//     - object: Soap
//       wrongDrop: [Girl: [Say: [Girl, not_now]], else: [Shake: Soap]]
//
// An object's area is its collider, switched on or not, or else its picture.
#pragma once

#include "core/acting/action_for_step.h"
#include "core/acting/condition.h"
#include "core/views/hint.h"
#include "engine/graphics/art.h"

class BaseDraggableObject;

namespace Acting {

/// `steps:` A list that is run by its object's name: the step `Do: Cheer`, or the call `Cheer.Perform`. It may take
/// values: see core/acting/given.h.
class NamedSteps : public Component, public Doable {
  public:
    struct Steps : Item::StepList {
        Data general;  // those that take values

        void Read(Reader& reader, const Data& data);
        void CopyFrom(const Steps& from, const Copies& copies);
    };
    Steps steps;
    Ref<NamedSteps> origin;  // set by With

    /// The list for these values: one for all callers who give the same.
    NamedSteps& With(const Reader& caller, Data values);
    Task PlayUntil(IsCancelled isCancelled);
    void Perform();
    bool IsDone() const override { return hasRun; }

    void Validate(const Data& fields) const;
    void ValidateCall(std::string_view operation, const Data& arguments) const;
    FIELDS(NamedSteps, steps, origin)
    OPERATIONS(NamedSteps, Perform)

  private:
    bool TakesValues() const { return steps.general.kind != Data::None; }

    bool hasRun = false;
    bool isWanted = false;  // with values
    int depth = 0;          // of lists that run themselves without waiting
};

/// Base of the lists that an event starts.
class Reaction : public Component {
  public:
    Item::StepList steps;

    /// Answers the player: the clock lets it end.
    void Play();
    bool IsPlaying() const { return playing.IsRunning(); }

    FIELDS(Reaction, steps)

  protected:
    /// As decoration, for which the clock does not wait.
    void PlayByItself();

    Handle playing;
};

/// `onStart:` Once, when the player may first touch the level: after its intro and its comic.
class OnStart : public Reaction {
  public:
    void Update() override;
};

/// `onShow:` Whenever its object appears.
class OnShow : public Reaction {
  public:
    void OnEnable() override { isDue = true; }
    void Update() override;

  private:
    bool isDue = false;  // in Update the rest of the scene is awake too
};

/// `onUse:` After the item on its object was tapped, swiped, dropped where it fits, or has taken a thing.
class OnUse : public Reaction {};

/// `when Snow.gone and Boots: Leaves` in a scene's moves: each time that it begins to hold.
class Whenever : public Reaction {
  public:
    Condition condition;

    void LateUpdate() override;

    FIELDS(Whenever, condition)

  private:
    bool held = false;
};

/// `onTap:` Answers a tap that no item takes. Taps during the answer are ignored.
class OnTap : public Reaction {
  public:
    Condition onlyIf;

    virtual void Answer();

    FIELDS(OnTap, onlyIf)
};

/// `locked:` While it is enabled, the item on its object can be neither touched nor dropped on.
class Locked : public OnTap {
  public:
    TextKey says;
    Ref<Object> by;          // says it in a bubble; without one it is a toast
    bool onlyDrops = false;  // a tap goes to what is seen there

    /// Wiggles, says why, and plays its steps.
    void Answer() override;

    FIELDS(Locked, says, by, onlyDrops)
};

/// Base of the two that answer wrong drops: lists by name, and one for `else`.
class DropAnswers : public Component {
  public:
    struct Case {
        Ref<Object> other;
        std::shared_ptr<Art> picture;  // of a thing in the item bar, which has no name
        bool isElse = false;
        Item::StepList steps;
        Condition onlyIf;

        void Read(Reader& reader, const Data& data);
        FIELDS(Case, other, picture, isElse, steps, onlyIf)
    };
    std::vector<Case> cases;

    /// Ignored while the same case is still playing.
    void Play(Case& answer);

    FIELDS(DropAnswers, cases)

  private:
    std::map<const Case*, Handle> playing;
};
/// `wrongDrop:` On a dragged thing, by target.
class WrongDrop : public DropAnswers {};
/// `refuses:` On a target, by dragged thing.
class Refuses : public DropAnswers {};

/// Whether this place lies in the object's area.
bool Covers(const Object& object, Vector2 place);

// For the touch dispatcher

bool IsLocked(const Object& object);
/// Lets a locked object answer; false when it is not locked.
bool RefuseIfLocked(const Object& object);
/// Whether an object of the level answers taps there in its own way.
bool IsAnswerAt(const Object& level, Vector2 place);
/// The topmost object of the level with an answer to taps at this place gives it; else what is seen there does. With an
/// item that was touched, only that one.
void AnswerTap(const Object& level, Vector2 place, const Object* item = nullptr);
/// What lies at these places, the best first, and has an answer to this very thing; nullptr without one.
const Object* WhoAnswersByName(const Object& level, const BaseDraggableObject& thing,
                               const std::vector<Vector2>& places);
/// What the finger is on, with more than its edge, and answers: before all that the thing is only shown over.
const Object* WhoAnswersFinger(const Object& level, const BaseDraggableObject& thing,
                               const std::vector<Vector2>& places);
/// Whether the thing itself has an answer to just this target.
bool AnswersByName(const BaseDraggableObject& thing, const Object& target);
/// Whether it was put on a target that has an answer to whatever does not belong there.
bool IsOnPlaceForOthers(const Object& level, const BaseDraggableObject& thing, const std::vector<Vector2>& places);
/// For a thing that went back. A case that names both thing and target comes alone. Without one, the `else` of both
/// play; a target that has none answers by default.
void AnswerWrongDrop(const Object& level, const BaseDraggableObject& thing, const std::vector<Vector2>& places);
/// With this thing, or by itself.
void AnswerUse(const Object& item, const BaseDraggableObject* thing = nullptr);

}  // namespace Acting
