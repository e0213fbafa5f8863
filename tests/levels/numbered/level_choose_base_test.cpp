// A dinner of two turns: an apple comes from the left and a boot from the right. Who has eaten an apple gets the cake.
#include "levels/numbered/level_choose_base.h"

#include "tests/support/kit_stage.h"

namespace {

// The verdict needs both a last turn and an Apple. A test that ends the turns during the first
// pair loses whatever was eaten.
class Dinner : public LevelChooseBase {
  public:
    // Null until the first pair has stopped, and overwritten by each later pair.
    Ref<Object> eaten;

    // The null check comes before the name is read, because the Cake can end the turns before
    // anything was eaten.
    void CheckResult() override { turnControl->IsLastTurn() && eaten && eaten->name == "Apple" ? Win() : Lose(); }
};
COMPONENT(Dinner, LevelChooseBase)

class DinnerTurns : public TurnControlBase {
  public:
    Ref<Object> guest, apple, boot;

    FIELDS(DinnerTurns, guest, apple, boot)

  protected:
    std::vector<Pair> Pairs() const override { return {{apple, boot}, {apple, boot}}; }
    // The side is read at the moment the pair stops, so moving the Guest earlier has no effect by
    // itself. An x of exactly 0 counts as the right side and gives the Boot.
    void OnPairStopped(size_t) override { static_cast<Dinner&>(*level).eaten = guest->Position().x < 0 ? apple : boot; }
};
COMPONENT(DinnerTurns, TurnControlBase)

class ChoiceLevels : public KitStage {
  protected:
    ChoiceLevels() {
        auto& root = Build(R"(
object: Level
components:
  - Dinner: {hints: [careful, hm]}
  - DinnerTurns:
      {leftPos: [FarLeft, Left], rightPos: [FarRight, Right], lastTurnObject: Cake, centerDestination: Table,
       guest: Guest, apple: Apple, boot: Boot}
children:
  - {object: Strip, scale: [6, 1], picture: pot}
  - {object: FarLeft, at: [-4, 2]}
  - {object: Left, at: [-1, 2]}
  - {object: Right, at: [1, 2]}
  - {object: FarRight, at: [4, 2]}
  - {object: Table, at: [0, 1]}
  - object: Food
    hidden: true
    children: [{object: Apple}, {object: Boot}]
  - {object: Guest, picture: hat, collider: {}, components: [CharacterBase: {bound: Strip}]}
  - {object: Cup, at: [-2, -3], picture: cup, collider: {}, components: [SpecialHalf: {bound: Strip, anotherFood: Pot}]}
  - {object: Pot, at: [2, -3], picture: pot, collider: {}, components: [SpecialHalf: {bound: Strip, anotherFood: Cup}]}
  - {object: Cake, hidden: true}
)");
        level = root.Get<Dinner>();
        level->Initialize();
        // No time passes here, so the seconds in the tests count from the start of the first turn.
        level->TryToBegin();
    }

    Dinner* level;
};

// The Apple is eaten in the first turn and the halves are joined in the second, which is the last.
// That meets both conditions for a win.
TEST_F(ChoiceLevels, TheRightSideAndTheSpecialThingWin) {
    Press("Guest");
    Point(&Input::Move, {-9, 0}, 2);
    EXPECT_EQ(Look("Guest.at"), "-3.0 0.0") << "no further than the strip";
    Pass(3);
    level->Pause();
    const auto onItsWay = Look("Apple.at");
    // The four seconds under pause do not count: 3 before and 3 after make the six that a pair
    // needs.
    Pass(4);
    EXPECT_EQ(Look("Apple.at"), onItsWay);
    level->Resume();
    Pass(3);
    EXPECT_EQ(level->eaten->name, "Apple");
    EXPECT_EQ(level->turn, 2);
    Point(&Input::Release, {-3, 0}, 2);
    EXPECT_EQ(Look("Guest.at"), "0.0 0.0");

    Pass(2);
    Press("Cup");
    const auto waiting = Look("Apple.at");
    Point(&Input::Move, {-1, -3}, 60);
    EXPECT_EQ(Look("Pot.at"), "1.0 -3.0") << "the halves mirror each other";
    EXPECT_EQ(Look("Apple.at"), waiting) << "the turn waits for a busy hand";
    Point(&Input::Release, {-1, -3}, 2);
    EXPECT_EQ(Look("Cup.at") + Look("Pot.at"), "-2.0 -3.02.0 -3.0");

    Drag("Pot", "Cup");
    EXPECT_EQ(Look("Cake.shown"), "yes");
    EXPECT_EQ(level->Result(), LevelResult::None);
    // The verdict waits until the Cake has reached the Table at 0, 1, which is the
    // centerDestination.
    Pass(4 * 1.2f + 0.1f);
    EXPECT_EQ(Look("Cake.at"), "0.0 1.0");
    EXPECT_EQ(level->Result(), LevelResult::Win);
}

TEST_F(ChoiceLevels, TheLastPairEndsThemForGood) {
    // Two pairs take six seconds each with one second between them. The Guest stands at x 0 and so
    // gets the Boot.
    Pass(6 + 1 + 6 + 0.2f);
    EXPECT_EQ(level->eaten->name, "Boot");
    EXPECT_EQ(level->Result(), LevelResult::Lose);
    Drag("Cup", "Pot");
    EXPECT_EQ(Look("Cake.shown"), "no") << "too late";
}

TEST_F(ChoiceLevels, TheSpecialThingEndsTheTurnsAlsoWhenItComesTooEarly) {
    Press("Cup");
    Point(&Input::Move, {2, -3}, 60);  // a finger that stays down joins the halves only once
    Pass(4 * 1.2f + 0.1f);
    // Only 4.9 seconds have gone, less than the six of the first pair, so nothing was eaten.
    EXPECT_EQ(level->eaten, nullptr);
    EXPECT_EQ(level->Result(), LevelResult::Lose);
}

// A hint is skipped when it is suggested or passed, and null means that none is left. The full
// list keeps both.
TEST_F(ChoiceLevels, HintsPassOverWhatWasSuggested) {
    EXPECT_EQ(level->GetHint(), &level->hints[0]);
    level->hints[0].SetIsSuggested(true);
    EXPECT_EQ(level->GetHint(), &level->hints[1]);
    level->hints[1].SetIsPassed(true);
    EXPECT_EQ(level->GetHint(), nullptr);
    EXPECT_EQ(level->GetHints().size(), 2);
}

}  // namespace
