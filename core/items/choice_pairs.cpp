/*
 * Runs a row of either-or picks. Start hides the pairs, makes their things draggable and opens the
 * first pair. A tap, a drag or PickCorrect ends in ChooseItem, which closes the pair and starts
 * the coroutine Pick. Pick shows the choice, waits, applies its results and lets Advance count the
 * step, then opens the next pair or stops. The flag isOpen admits one pick per shown pair, and the
 * index moves on in Advance alone.
 */
#include "core/items/choice_pairs.h"

#include <algorithm>

#include "core/characters/skin_set.h"
#include "core/items/item_bases.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reactions.h"
#include "core/views/gameplay_screen.h"

using Item::ActionForStepManager::DoAll;

namespace {

/// Chosen by a tap, or by a drag to the wearer. Dragged to who gets the other one, it leaves that one to the wearer.
/// Let go elsewhere, it goes back.
class ChoiceDrag : public Item::NumberedDrag {
  public:
    Ref<ChoicePairs> choices;
    bool isLeft = false;

    bool OnLetGo() override {
        auto& dispatcher = *object->GetAbove<InteractHandler>();
        const auto& touch = dispatcher.CurrentTouch();
        const Object* taker = choices->wearer.Get();
        // A tap skips the search and keeps the wearer as taker. A drag is tested at the finger
        // first, then at the thing's own position, since the two can differ.
        if (!dispatcher.IsTap(touch.position, touch.pressedAt)) {
            taker = TakerAt(dispatcher.GetScreenToWorldPosition(touch.position));
            if (!taker) taker = TakerAt(Display().Position());
            if (!taker) return false;
        }
        // The left thing dropped on who gets the other one picks the right one. The null check
        // matters when neither taker is set: two nulls would compare equal and turn a tap into the
        // opposite choice.
        const bool isForOther = taker && taker == choices->getsOther.Get();
        // Asked before the drag is ended, so a refused pick leaves the drag as it was.
        if (!choices->ChooseItem(isForOther ? !isLeft : isLeft)) return false;
        EndDrag();
        PutBack();
        wasUsed = true;
        Acting::AnswerUse(*object);
        return true;
    }

  private:
    // The wearer is tested first and wins where the two overlap.
    const Object* TakerAt(Vector2 place) const {
        for (const Object* taker : {choices->wearer.Get(), choices->getsOther.Get()})
            if (taker && Acting::Covers(*taker, place)) return taker;
        return nullptr;
    }
};

void SetPairShown(const ChoicePair& pair, bool shown) {
    for (auto& thing : {pair.left, pair.right})
        if (thing) thing->SetShown(shown);
}

void SetHintButtonUsable(bool usable) {
    if (auto screen = GameplayScreen::Current()) screen->SetActiveShowHintsPopup(usable);
}

}  // namespace

void ChoicePairs::Start() {
    for (auto& pair : pairs) {
        SetPairShown(pair, false);
        for (auto& thing : {pair.left, pair.right}) {
            if (!thing || thing->Get<BaseInteractableObject>()) continue;
            auto& choice = thing->Add<ChoiceDrag>();
            choice.choices = this;
            choice.isLeft = thing == pair.left;
        }
    }
    if (!pairs.empty()) ShowPair();
}

// Needs a valid index: Start checks that there are pairs, and Pick returns before this once the
// last is done.
void ChoicePairs::ShowPair() {
    const ChoicePair& pair = pairs[current];
    SetPairShown(pair, true);
    UpdateHint();
    isOpen = true;
}

// Reads the current pair, so Pick calls it before Advance, which may move the index past the end.
// The hint stays empty when a mistake has already ended the try.
void ChoicePairs::UpdateHint() {
    hint = {};
    if (mistakes > 0 && endsAtMistake) return;
    hint.MultiLangKey = IsHintLost() ? lostHint : pairs[current].isCorrectOnTheLeft ? leftHint : rightHint;
}

bool ChoicePairs::ChooseItem(bool isLeft) {
    // Tests and closes the gate in one step, so a second tap during the same pick gets false.
    // ShowPair opens it again.
    if (!std::exchange(isOpen, false)) return false;
    Pick(isLeft);
    return true;
}

// True past the end means that nothing is left to ask for. The hint button goes off here and comes
// back in Pick, once the choice has been shown.
bool ChoicePairs::PickCorrect() {
    if (current >= pairs.size()) return true;
    if (!isOpen || !OwnLevel::IsInputOn(*object)) return false;
    SetHintButtonUsable(false);
    ChooseItem(pairs[current].isCorrectOnTheLeft);
    return true;
}

Task ChoicePairs::Pick(bool isLeft) {
    // This reference is used across the waits, so the list must not be resized while a pick runs.
    auto& pair = pairs[current];
    // Lives in the coroutine's frame, and so lasts through the waits until Pick ends.
    const auto acted = Stage::HoldClockOf(*object);
    const bool isCorrect = isLeft == pair.isCorrectOnTheLeft;
    const bool hasLine = isCorrect && wearer && (!pair.line.key.empty() || pair.line.voice);
    // Taken as the pick begins, but counted in Advance after it has been shown. It is a real step
    // just for a correct last pick without earlier mistakes; in the other cases Advance does not
    // reach its Count.
    const ActedStep last = IsLast() && isCorrect && mistakes == 0 ? ActedStep(*object) : ActedStep();
    if (isCorrect) PassHint();
    DoAll(*this, isLeft ? LeftActions : RightActions);
    const float lineSeconds = hasLine ? Speaker::Of(*wearer).Say(pair.line) : 0;
    Picked(isLeft);
    // A spoken line sets the length: one of 2.5 seconds holds the pick for 2.5. Without a line, or
    // with a length of 0, the fixed time applies.
    co_await Seconds(lineSeconds > 0 ? lineSeconds : seconds);

    DoAll(*this, PickedActions);
    if (auto& skin = isLeft ? pair.leftSkin : pair.rightSkin; wearer && !skin.empty())
        SkinSet::Of(*wearer).AddSkin(skin);
    DoAll(*this, isLeft ? pair.LeftActions : pair.RightActions);
    SetPairShown(pair, false);
    SetHintButtonUsable(true);
    if (!isCorrect) {
        // Counted before Advance, so that a mistake at the last pair is seen there too.
        ++mistakes;
        UpdateHint();
    }
    if (mistakes > 0 && endsAtMistake) co_return Fail();
    Advance(last);
    if (current >= pairs.size()) co_return;
    if (pair.pause > 0) co_await Seconds(pair.pause);
    ShowPair();
}

void ChoicePairs::Advance(const ActedStep& last) {
    auto level = object->GetAbove<StagedLevel>();
    // Read before the index moves. With three pairs and index 2, 2 + 1 equals 3, so this is the
    // last; afterwards the index is 3 and the test would fail.
    const bool isLast = IsLast();
    ++current;
    if (isLast && mistakes > 0) {
        // The bar fills, but the step must not count: it would win.
        if (level) level->TriggerUpdateProgress(level->currentPoint + 1, level->levelLength);
        return Fail();
    }
    if (!isLast) return OwnLevel::AddPoint(*object);
    last.Count();
    DoAll(*this, DoneActions);
}

// MistakeActions replace the loss instead of adding to it, so they must end the try themselves if
// it should end.
void ChoicePairs::Fail() {
    if (!MistakeActions.empty())
        DoAll(*this, MistakeActions);
    else if (auto level = object->GetAbove<StagedLevel>())
        level->Lose();
}

// The left list sets the number of pairs. Surplus entries in the other lists are dropped, and
// missing ones keep the defaults: with three left things and two flags, the third pair counts the
// right side as correct.
ChoicePairs& ChoiceLists::MakePairs(Object& level, Object& wearer) const {
    auto& choices = level.AddChild("Choices").Add<ChoicePairs>();
    choices.wearer = &wearer;
    choices.pairs.resize(leftItems.size());
    auto fill = [&](auto ChoicePair::* member, const auto& values) {
        for (size_t i = 0; i < std::min(values.size(), choices.pairs.size()); ++i) choices.pairs[i].*member = values[i];
    };
    fill(&ChoicePair::left, leftItems);
    fill(&ChoicePair::right, rightItems);
    fill(&ChoicePair::isCorrectOnTheLeft, isCorrectOnTheLeft);
    fill(&ChoicePair::leftSkin, leftSkinName);
    fill(&ChoicePair::rightSkin, rightSkinName);
    return choices;
}

COMPONENT(ChoicePairs, Component)
