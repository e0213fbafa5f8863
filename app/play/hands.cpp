#include "app/play/hands.h"

#include <algorithm>

#include "app/play/names.h"
#include "core/level/level.h"
#include "core/touch/reactions.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/format.h"
#include "engine/screen/display.h"
#include "engine/widgets/button.h"

const std::vector<Hands::Slip> Hands::slips{
    {5, &Hands::PutWhereOneWasJustUsed},
    {3, &Hands::PutWhereItDoesNotBelong},
    {2, &Hands::TakeTwice},
    {2, &Hands::LetGoAnywhere},
    {4, &Hands::HoldTheNext},
    {2, &Hands::TapAbout},
    {2, &Hands::TurnPhone},
    {1, &Hands::BeInterrupted},
    {0.3, &Hands::LetTimeRunOut},
};

/// Each player makes only some kinds of slips, and so gets further in them. The first is the most fruitful.
Hands::Hands(Player& player, const Steps& moves, unsigned seed) : player(player), moves(moves), random(seed) {
    std::vector<double> shares{slips[0].share};
    while (shares.size() < slips.size()) shares.push_back(Chance(0.4) ? slips[shares.size()].share : 0.05);
    kind = {shares.begin(), shares.end()};
    hurry = AnyOf<double>({0, 0.35, 1});
    clumsiness = AnyOf<double>({0, 0.3, 0.7});
}

void Hands::Run(const std::vector<PlayStep>& rightWay) {
    if (Chance(0.25) && !rightWay.empty()) return FollowFor(rightWay, random() % rightWay.size() + 1);
    constexpr int most = 16;
    for (int left = int(random() % most) + 1; left > 0 && player.AwaitTurn(); --left) {
        Chance(0.25) ? PlayAsKnown() : UseSomething();
        GoOn();
    }
}

void Hands::FollowFor(const std::vector<PlayStep>& rightWay, size_t count) {
    const bool hasOwnPace = Chance(hurry);
    for (size_t i = 0; i < count && !IsOver(); ++i) {
        auto& step = rightWay[i];
        if (step.words[0] == "wait" && !hasOwnPace) player.Do(step.text);
        if (!Gestures::IsGesture(step) || !IsInLevel(step)) continue;
        Do(step.text);
        if (hasOwnPace || Chance(clumsiness)) GoOn();
    }
}

/// Most slips do no harm, so one try can have many.
void Hands::GoOn() {
    while (Chance(clumsiness) && !IsOver()) {
        PauseBriefly();
        (this->*slips[kind(random)].make)();
    }
    Pause();
}

void Hands::Do(std::string move) {
    if (move.empty() || IsOver()) return;
    const auto step = ParseScript(move)[0];
    const bool isPut = step.words[0] == "drag" && step.Has(2, "to");
    const auto things = isPut ? FindAnywhere(step.words[1]) : std::vector<Object*>();
    const std::string from = things.empty() ? "" : Pixels(TouchPlace(*things[0]));
    if (isPut && step.words.size() == 4 && Chance(hurry / 2)) move += " 0.1";
    if (player.Do(move) && isPut) lastPlaces = {step.Word(3, "where to"), from};
}

void Hands::Drag(const std::string& thing, const std::string& place) {
    if (!thing.empty() && !place.empty() && thing != place) Do(Format("drag {0} to {1}", thing, place));
}

void Hands::Pause() {
    const bool isHurried = Chance(hurry);
    if (isHurried && Chance(0.3)) return PauseBriefly();
    player.Wait(isHurried ? Between(0.4, 2.5) : Chance(0.9) ? Between(1, 3) : Between(5, 8));
}

std::string Hands::Thing() {
    auto thing = AnyOf(AllInReach<BaseDraggableObject>());
    return thing ? NameOf(*thing->object) : "";
}

/// At an edge, behind a button, on scenery that only answers, or in the open.
std::string Hands::Somewhere() {
    const Vector2 size = display.WindowSize();
    const int right = int(size.x) - 1, bottom = int(size.y) - 1;
    const int x = int(Between(0, right)), y = int(Between(0, bottom));
    std::vector<Object*> targets;
    if (auto screen = GameplayScreen::Current(); screen && Chance(0.3))
        for (auto button : screen->object->GetAllBelow<Button>(false)) targets.push_back(button->object);
    else if (Chance(0.6))
        for (auto answer : AnswersInReach()) targets.push_back(answer->object);
    auto target = AnyOf(targets);
    const std::string name = target ? NameOf(*target) : "";
    return !name.empty() ? name
                         : AnyOf<std::string>({Format("{0},{1}", x, y), Format("1,{0}", y), Format("{0},{1}", right, y),
                                               Format("{0},{1}", x, bottom)});
}

// What they do

void Hands::PlayAsKnown() {
    const std::string move = AnyOf(moves);
    if (!move.empty() && IsInLevel(ParseScript(move)[0])) Do(move);
}

/// Drops that an act has still to let the target take.
static Steps DropsOnBusy() {
    Steps drops;
    for (auto thing : AllInReach<BaseDraggableObject>())
        for (auto target : TargetsOf(*thing))
            if (target->locks.Hold()) drops.push_back(Drag(*thing->object, *target->object));
    return drops;
}

/// Rather too soon than in peace, and rather something new than the same again.
void Hands::UseSomething() {
    constexpr int looks = 4;
    const auto items = AllInReach<BaseInteractableObject>();
    if (const auto soon = DropsOnBusy(); !soon.empty() && Chance(0.8)) return Do(AnyOf(soon));
    std::string use;
    for (int i = 0; i < looks && !items.empty(); ++i) {
        auto item = AnyOf(items);
        auto thing = dynamic_cast<BaseDraggableObject*>(item);
        auto target = thing ? AnyOf(TargetsOf(*thing)) : nullptr;
        use = target ? ::Drag(*thing->object, *target->object) : UseOf(*item);
        if (!use.empty() && used.insert(use).second) break;
    }
    Do(use);
}

void Hands::PutWhereItDoesNotBelong() {
    const std::string thing = Thing();
    if (auto other = AnyOf(AllInReach<BaseInteractableObject>())) Drag(thing, NameOf(*other->object));
}

/// On the same target, or on the place that has become free.
void Hands::PutWhereOneWasJustUsed() {
    if (!lastPlaces.empty()) Drag(Thing(), AnyOf(lastPlaces));
}

void Hands::TakeTwice() {
    auto thing = AnyOf(AllInReach<BaseDraggableObject>());
    if (!thing) return;
    const std::string name = NameOf(*thing->object), use = UseOf(*thing);
    const std::string aside = Format("drag {0} by {1:0.0} {2:0.0} 0.1", name, Between(-1.5, 1.5), Between(-1.5, 1.5));
    Do(Chance(0.5) ? use : aside);
    PauseBriefly();
    Do(use.empty() ? "tap " + name : use);
}

void Hands::LetGoAnywhere() { Drag(Thing(), Somewhere()); }

/// Taken up while what the last one has begun still plays, which may move or put in order what is around it.
void Hands::HoldTheNext() {
    const std::string thing = Thing();
    if (thing.empty()) return;
    Do(Format("press {0}; move to {1} 0.2; wait {2:0.00}; release", thing, Somewhere(), Between(0.1, 2.5)));
}

/// As a child does: all of a kind, one after the other, and what comes of each. So they are soon used up.
void Hands::TapAbout() {
    Steps taps = TapsInReach();
    const std::string one = AnyOf(taps), kind = one.substr(0, one.find_last_not_of("#0123456789") + 1);
    std::erase_if(taps, [&](auto& tap) { return !tap.starts_with(kind); });
    std::ranges::shuffle(taps, random);
    for (auto& tap : taps) {
        const Steps before = TapsInReach();
        Do(tap);
        Pause();
        if (IsOver()) return;
        for (auto& next : TapsInReach())
            if (!std::ranges::count(before, next)) Do(next);
        Pause();
    }
}

void Hands::TurnPhone() {
    const std::string tilt = Format("tilt {0} {1:0} {2:0.0}", AnyOf<std::string>({"left", "right", "up"}),
                                    Between(20, 180), Between(0.5, 6));
    const std::string turn = AnyOf<std::string>({tilt, tilt, tilt, "shake", "charge on", "charge off"});
    const std::string thing = Chance(0.3) ? Thing() : "";
    Do(thing.empty() ? turn : Format("press {0}; move by 0.5 0.5; {1}; release", thing, turn));
}

/// A call comes in, or a card is open: for a moment, or for a quarter of an hour, which takes long to try.
void Hands::BeInterrupted() {
    const std::string call = "pause; wait 1; resume", card = "tap Pause; wait {0}; tap Continue; wait 0.5";
    const std::string thing = Chance(0.3) ? Thing() : "";
    if (!thing.empty()) return Do(Format("press {0}; move by 0.5 0.5; {1}; release", thing, call));
    Do(Chance(0.3) ? call : Format(card, Chance(0.85) ? 1 : 900));
}

/// The next moves fall into the last second, and a minute more is bought in the middle of them.
void Hands::LetTimeRunOut() {
    const float left = DavirGameCtrl::CurrentLevel()->countdown;
    if (left > 1) player.Wait(left - 1);
    for (int i = 0; i < 3 && !IsOver(); ++i) {
        UseSomething();
        PauseBriefly();
    }
}
