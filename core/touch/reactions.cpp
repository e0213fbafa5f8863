/*
 * Runs the lists of steps that a scene gives as answers, and chooses which of them answers a tap,
 * a use or a wrong drop. For a tap, AnswerTap gathers what covers the place, topmost first, and
 * lets a lock refuse before the answer plays. For a wrong drop, an answer that names the thing or
 * its target comes before a general refusal, and default answers fill the gaps. The searches
 * return an Answer that is not played yet, so the same code serves those who just ask who would
 * answer. NamedSteps also fills in lists that take values, making one child for each distinct set
 * of them.
 */
#include "core/touch/reactions.h"

#include "core/acting/by_default.h"
#include "core/acting/gesture.h"
#include "core/acting/given.h"
#include "core/characters/speaker.h"
#include "core/touch/interact_handler.h"
#include "core/touch/move.h"
#include "core/views/gameplay_screen.h"
#include "engine/graphics/picture.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"

namespace Acting {

using Item::ActionForStepManager::DoAll;

// Lists

void NamedSteps::Steps::Read(Reader& reader, const Data& data) {
    // A list that takes values cannot be read as steps before they are known. It is kept as
    // written in `general` while the steps are read from empty data; for an ordinary list it is
    // the other way round.
    const bool takesValues = !NamesTaken(data).empty();
    general = takesValues ? data : Data();
    ReadValue(reader, takesValues ? Data() : data, static_cast<Item::StepList&>(*this));
}
void NamedSteps::Steps::CopyFrom(const Steps& from, const Copies& copies) {
    general = from.general;
    CopyValue(copies, static_cast<const Item::StepList&>(from), static_cast<Item::StepList&>(*this));
}

/// The caller's `self` is somebody else's in the list.
static void NameSelf(Data& value, const std::string& caller) {
    constexpr std::string_view self = "self";
    auto name = [&](std::string& text) {
        // Replaces the whole word or the start of a path, so for the caller `Cup`, `self.Lid`
        // becomes `Cup.Lid`, while `selfish` stays.
        if (text == self || text.starts_with("self.")) text.replace(0, self.size(), caller);
    };
    name(value.text);
    std::ranges::for_each(value.names, name);
    for (auto& item : value.items) NameSelf(item, caller);
}

// Writes values as one line, such as `(size: 5, who: Girl)`. With uses it as the name of a child,
// so equal values have to give equal text.
static std::string Write(const Data& data) {
    std::string written = data.text;
    for (size_t i = 0; i < data.items.size(); ++i)
        written += (i ? ", " : "(") + (i < data.names.size() ? data.names[i] + ": " : "") + Write(data.items[i]);
    return data.items.empty() ? written : written + ")";
}

NamedSteps& NamedSteps::With(const Reader& caller, Data values) {
    // Set before the values are checked, so a call with wrong ones is not also reported by
    // Validate as no call at all.
    isWanted = true;
    const auto taken = NamesTaken(steps.general);
    // A list that takes a single value may be given it as plain `value`, which is renamed here to
    // the name the list uses.
    if (taken.size() == 1 && values.Has("value")) *std::ranges::find(values.names, "value") = taken[0];
    for (size_t i = 0; i < values.names.size(); ++i)
        if (!std::ranges::count(taken, values.names[i]))
            Reader::Problem(values.items[i], "'" + object->name + "' takes no '" + values.names[i] + "'");
    for (auto& name : taken)
        if (!values.Has(name)) {
            Reader::Missing(values, "'" + object->name + "'", name);
            // Without all its values the list cannot be filled in, so the caller gets this
            // unfilled one.
            return *this;
        }
    if (taken.empty()) return *this;

    // Has to come before Write: two callers that both say `self` mean different objects and must
    // not share a child.
    NameSelf(values, caller.place->Path());
    const std::string name = Write(values);
    for (auto& child : object->Children())
        if (child->name == name) return *child->Get<NamedSteps>();
    auto& made = object->AddChild(name).Add<NamedSteps>();
    made.origin = this;
    Reader reader = caller;
    // Names inside the list are looked up from the list's own object and folder, not from the
    // caller's.
    reader.place = object;
    reader.folder = object->Folder();
    ReadValue(reader, Give(steps.general, values), made.steps);
    return made;
}

void NamedSteps::Validate(const Data& fields) const {
    if (TakesValues() && !isWanted) Reader::Problem(fields, "nothing does this list with the values that it takes");
}
void NamedSteps::ValidateCall(std::string_view, const Data& arguments) const {
    if (TakesValues()) Reader::Problem(arguments, "this list takes values: `Do: [" + object->name + ", ..]`");
}

Task NamedSteps::PlayUntil(IsCancelled isCancelled) {
    constexpr int deepest = 16;
    // Counts starts nested in one another, not lists that are running: once DoUntil returns, the
    // depth falls again. Sixteen deep means that steps keep starting themselves at once, which
    // would otherwise exhaust the stack.
    if (depth >= deepest) {
        LogError(object->Path() + ": these steps run themselves without ever waiting");
        return {};
    }
    hasRun = true;
    // The copy made for certain values also marks the list it was made from.
    if (origin) origin->hasRun = true;
    ++depth;
    auto task = Item::ActionForStepManager::DoUntil(*this, steps, std::move(isCancelled));
    --depth;
    return task;
}

void NamedSteps::Perform() {
    PlayUntil([] { return false; });
}

void Reaction::Play() { playing = DoAll(*this, steps); }
void Reaction::PlayByItself() {
    playing = Item::ActionForStepManager::DoUntil(*this, steps, [] { return false; });
}

void OnStart::Update() {
    auto handler = object->GetAbove<InteractHandler>();
    if (!handler || !handler->GetActive()) return;
    // Switched off before the steps start, so they play once, and a step that switches this on
    // again is not undone.
    SetEnabled(false);
    PlayByItself();
}

void OnShow::Update() {
    // Cleared before playing, so that a showing made due by the steps themselves is kept for the
    // next update.
    if (std::exchange(isDue, false)) PlayByItself();
}

void Whenever::LateUpdate() {
    const bool holds = condition.Holds(*object);
    // Plays at the change from not holding to holding. For no, yes, yes, no, yes over five frames
    // it plays in the second and the fifth.
    if (holds && !held) Play();
    held = holds;
}

void AnswerUse(const Object& item, const BaseDraggableObject* thing) {
    if (auto reaction = item.Get<OnUse>()) reaction->Play();
    auto move = PlayerMove::Of(item, thing);
    // Plays in addition to the item's own reaction. Line returns just children with an OnUse, so
    // that needs no check here.
    if (auto line = move ? move->Line() : nullptr) line->Get<OnUse>()->Play();
}

// Taps

bool Covers(const Object& object, Vector2 place) {
    if (!object.IsActive() || scene.IsCutOff(object, place)) return false;
    // Where there is a collider, it alone decides, even if the picture reaches farther. The bounds
    // of renderers count just for objects without one.
    if (auto collider = object.Get<Collider>()) return collider->Contains(place);
    return std::ranges::any_of(object.GetAllBelow<Renderer>(false),
                               [&](auto part) { return part->Bounds().Contains(place); });
}

/// By itself, or as a page of moves says.
static bool IsTarget(const Object& object) {
    auto takes = [](auto& part) {
        return part->template Get<PlayerMove>() && part->template Get<BaseDroppableObject>();
    };
    return object.Get<BaseDroppableObject>() || std::ranges::any_of(object.Children(), takes);
}

/// The area of a target is made for what is dropped there; a tap has to meet its picture.
static bool IsTouchedAt(const Object& object, Vector2 place) {
    constexpr float finger = 0.15f;
    // Such a lock is no obstacle to taps: they pass through to whatever else covers the place.
    if (auto lock = object.Get<Locked>(); lock && lock->onlyDrops) return false;
    auto picture = IsTarget(object) ? object.Get<ArtRenderer>() : nullptr;
    // A target without a visible picture of its own is touched by its whole area after all.
    if (!picture || !picture->IsOn() || picture->Alpha() <= 0) return Covers(object, place);
    const Rect seen = picture->Bounds();
    // A picture from 1 to 2 is met from 0.85 to 2.15, in both directions.
    return Rect{seen.min - Vector2{finger, finger}, seen.max + Vector2{finger, finger}}.Contains(place) &&
           !scene.IsCutOff(object, place);
}

static bool Applies(const OnTap& answer) { return answer.IsOn() && answer.onlyIf.Holds(*answer.object); }
// The conditions of a refusal belong to its cases, so FindAnswer checks them later.
static bool Applies(const Refuses& answer) { return answer.IsOn(); }

/// The components of a class that answer now, and whose objects cover the place, topmost first.
template <class T>
static std::vector<T*> AllAt(const Object& level, Vector2 place, bool (*covers)(const Object&, Vector2) = Covers) {
    auto found = level.GetAllBelow<T>(false);
    std::erase_if(found, [&](auto one) { return !Applies(*one) || !covers(*one->object, place); });
    // The swapped arguments put what is drawn last first. Being stable, the sort leaves objects of
    // equal rank in the order in which they were found.
    std::ranges::stable_sort(found, [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
    return found;
}

void OnTap::Answer() {
    // A tap while the steps are still playing is ignored and does not start them again.
    if (!IsPlaying()) Play();
}

void Locked::Answer() {
    constexpr float toastSeconds = 3;
    Wiggle(*object);
    auto screen = GameplayScreen::Current();
    // A named speaker says the text; without one it becomes a toast, if there is a gameplay
    // screen. The steps of the lock follow in any case.
    if (!says.empty() && by)
        Speaker::Of(*by).Say(says);
    else if (!says.empty() && screen)
        screen->ShowToast(says, toastSeconds);
    OnTap::Answer();
}

/// The tap that a page of moves adds to a thing is locked with it.
static Locked* LockOf(const Object& object) {
    auto move = object.Get<PlayerMove>();
    // A move with a thing is about a drop and keeps to the lock of its own object. One without a
    // thing looks to its parent, unless it has a Locked itself.
    const bool isTapOfParent = move && !move->thing && !object.Get<Locked>() && object.Parent();
    auto lock = (isTapOfParent ? *object.Parent() : object).Get<Locked>();
    return lock && lock->IsEnabled() && lock->onlyIf.Holds(object) ? lock : nullptr;
}

bool IsLocked(const Object& object) { return LockOf(object); }

// Not a mere question like IsLocked: it also plays the lock's answer. On true the caller has to
// leave out its own.
bool RefuseIfLocked(const Object& object) {
    auto lock = LockOf(object);
    if (lock) lock->Answer();
    return lock;
}

bool IsAnswerAt(const Object& level, Vector2 place) { return !AllAt<OnTap>(level, place, IsTouchedAt).empty(); }

void AnswerTap(const Object& level, Vector2 place, const Object* item) {
    // With an item given, just the answers on it or below it count; otherwise the whole level is
    // searched.
    auto found = AllAt<OnTap>(item ? *item : level, place, IsTouchedAt);
    auto dragged = item ? item->Get<BaseDraggableObject>() : nullptr;
    if (found.empty()) {
        // A thing to drag answers through its Display, the part of it that follows the finger.
        AnswerByDefault(level, place, dragged ? &dragged->Display() : item);
        if (dragged) return dragged->AskToBeDragged();
        if (auto swiped = item ? item->Get<BaseSwipeableObject>() : nullptr) return swiped->AskToBeSwiped();
        // What has done its work points to it.
        auto seen = item ? nullptr : ThingAt(level, place);
        auto used = seen ? seen->object->Get<BaseDraggableObject>() : nullptr;
        if (used && used->usedOn && used->usedOn->IsActive()) AnswerByDefault(level, place, used->usedOn.Get());
        return;
    }
    // Only the topmost answer has a say: if it is locked, the tap is refused and does not pass to
    // the one beneath.
    if (!RefuseIfLocked(*found.front()->object)) found.front()->Answer();
}

// Wrong drops

void DropAnswers::Case::Read(Reader& reader, const Data& data) {
    // One name with its steps, then at most `onlyIf`, in this order: the first name is always read
    // as the one the case is about.
    if (data.names.empty() || (data.names.size() > 1 && (data.names.size() > 2 || data.names[1] != "onlyIf")))
        return Reader::Problem(data, "a name and its steps are expected: `Girl: [Shake: Girl]`");
    const std::string& name = data.names[0];
    const Data& written = data.items[0];
    isElse = name == "else";
    // Objects are written with a capital, pictures without.
    if (!isElse && !name.empty() && std::islower(static_cast<unsigned char>(name[0])))
        ReadValue(reader, Data{.kind = Data::Text, .text = name, .file = data.file, .line = data.line}, picture);
    else if (!isElse)
        other = reader.FindObject(data, name);
    ReadValue(reader, written, steps);
    if (auto condition = data.Find("onlyIf")) ReadValue(reader, *condition, onlyIf);
}

void DropAnswers::Play(Case& answer) {
    // Kept per case by its address, so the list of cases must not change while one plays.
    // Different cases can play side by side, but a running one is not started again.
    if (!playing[&answer].IsRunning()) playing[&answer] = DoAll(*this, answer.steps);
}

namespace {
/// An answer to a drop, not played yet.
struct Answer {
    // Both pointers are set or neither, so test the answer before calling Play. `what` points into
    // the list of cases and is valid as long as that stays unchanged.
    DropAnswers* from = nullptr;
    DropAnswers::Case* what = nullptr;

    explicit operator bool() const { return from; }
    void Play() const { from->Play(*what); }
};
}  // namespace

template <class Fits>
static Answer FindAnswer(DropAnswers* answers, const Fits& fits) {
    if (!answers || !answers->IsEnabled()) return {};
    // The first fitting case in written order wins. One whose condition does not hold is passed
    // over, so a later case for the same thing can step in.
    auto found = std::ranges::find_if(answers->cases, [&](const DropAnswers::Case& one) {
        return std::invoke(fits, one) && one.onlyIf.Holds(*answers->object);
    });
    return found != answers->cases.end() ? Answer{answers, &*found} : Answer();
}

/// The one for this very thing, of what lies at this place.
static Answer FindNamedAnswer(const Object& level, const BaseDraggableObject& thing, Vector2 place) {
    auto seen = thing.Display().Get<ArtRenderer>();
    auto namesThing = [&](const DropAnswers::Case& one) {
        // A case names the thing itself or the picture that its Display shows now, so the answer
        // can change with the picture.
        return one.other == thing.object || (one.picture && seen && one.picture == seen->art);
    };
    auto covers = [&](const DropAnswers::Case& one) { return one.other && Covers(*one.other, place); };
    // What the thing says about a target goes before what the targets say about the thing.
    if (auto own = FindAnswer(thing.Get<WrongDrop>(), covers)) return own;
    for (auto target : AllAt<Refuses>(level, place))
        if (auto answer = FindAnswer(target, namesThing)) return answer;
    return {};
}

/// The one for anything, of what lies there.
static Answer FindRefusal(const Object& level, const BaseDraggableObject& thing, const std::vector<Vector2>& places) {
    // Nearer places go before topmost objects: everything at the first place is asked before the
    // second. The thing's own refusal is passed over, as it may well cover the place where it was
    // dropped.
    for (Vector2 place : places)
        for (auto target : AllAt<Refuses>(level, place))
            if (auto answer = FindAnswer(target, &DropAnswers::Case::isElse); answer && target->object != thing.object)
                return answer;
    return {};
}

/// Who gives it.
static const Object* Whose(const Answer& answer, const BaseDraggableObject& thing) {
    if (!answer) return nullptr;
    // An answer on the thing itself is given in the name of the object it mentions; any other
    // belongs to the object that carries it.
    return answer.from->object == thing.object ? answer.what->other.Get() : answer.from->object;
}

const Object* WhoAnswersFinger(const Object& level, const BaseDraggableObject& thing,
                               const std::vector<Vector2>& places) {
    auto answering = Whose(FindNamedAnswer(level, thing, places.front()), thing);
    if (!answering) answering = Whose(FindRefusal(level, thing, {places.front()}), thing);
    // `places` must not be empty. The one at the finger is not enough: the object has to cover the
    // middle entry too, which is the third of five.
    return answering && Covers(*answering, places[places.size() / 2]) ? answering : nullptr;
}

static Answer FindNamedAnswer(const Object& level, const BaseDraggableObject& thing,
                              const std::vector<Vector2>& places) {
    const Object* first = WhoAnswersFinger(level, thing, places);
    for (Vector2 place : places) {
        // If something answers right at the finger, the search ends where that object ends, so
        // that a neighbour farther along does not speak in its stead.
        if (first && !Covers(*first, place)) return {};
        if (auto answer = FindNamedAnswer(level, thing, place)) return answer;
    }
    return {};
}

bool IsOnPlaceForOthers(const Object& level, const BaseDraggableObject& thing, const std::vector<Vector2>& places) {
    const Answer refusal = FindRefusal(level, thing, places);
    // The refusal must come from an object that is itself a target, not from mere scenery.
    return refusal && refusal.from->Get<BaseDroppableObject>();
}

const Object* WhoAnswersByName(const Object& level, const BaseDraggableObject& thing,
                               const std::vector<Vector2>& places) {
    return Whose(FindNamedAnswer(level, thing, places), thing);
}

bool AnswersByName(const BaseDraggableObject& thing, const Object& target) {
    // Asks just the thing's own list, conditions included; a refusal on the target does not count.
    return bool(FindAnswer(thing.Get<WrongDrop>(), [&](auto& one) { return one.other == &target; }));
}

void AnswerWrongDrop(const Object& level, const BaseDraggableObject& thing, const std::vector<Vector2>& places) {
    if (auto named = FindNamedAnswer(level, thing, places)) return named.Play();
    // Looked up before any steps play, so those of the thing cannot change who refuses. The
    // default answer depends on this alone: it also comes when the thing has an `else` of its own.
    const Answer refusal = FindRefusal(level, thing, places);
    if (!refusal) RefuseByDefault(level, thing.Display(), places);
    if (auto own = FindAnswer(thing.Get<WrongDrop>(), &DropAnswers::Case::isElse)) own.Play();
    if (refusal) refusal.Play();  // where both speak, the target has the last word
}

}  // namespace Acting

COMPONENT(Acting::NamedSteps, Component)
SHORT_FORM(Acting::NamedSteps, "steps", steps)
COMPONENT(Acting::Reaction, Component)
COMPONENT(Acting::OnStart, Acting::Reaction)
SHORT_FORM(Acting::OnStart, "onStart", steps)
COMPONENT(Acting::OnShow, Acting::Reaction)
SHORT_FORM(Acting::OnShow, "onShow", steps)
COMPONENT(Acting::OnUse, Acting::Reaction)
SHORT_FORM(Acting::OnUse, "onUse", steps)
COMPONENT(Acting::Whenever, Acting::Reaction)
COMPONENT(Acting::OnTap, Acting::Reaction)
SHORT_FORM(Acting::OnTap, "onTap", steps)
COMPONENT(Acting::Locked, Acting::OnTap)
SHORT_FORM(Acting::Locked, "locked", says)
COMPONENT(Acting::DropAnswers, Component)
COMPONENT(Acting::WrongDrop, Acting::DropAnswers)
SHORT_FORM(Acting::WrongDrop, "wrongDrop", cases)
COMPONENT(Acting::Refuses, Acting::DropAnswers)
SHORT_FORM(Acting::Refuses, "refuses", cases)
