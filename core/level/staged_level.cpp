/*
 * Carries a level from its start to its report. Steps raise currentPoint until the last one leads
 * through Win, ActEnding and Conclude to the delayed Finish; a loss by the clock enters at
 * TryToFinish and may take a shorter way. BeginEnding guards each entrance, so one ending is
 * acted. An ActedStep keeps a step open while it plays, and stepsUnderWay lets a win be settled
 * before that step counts. The ending's list runs on its own, and endingSteps and endingList tell
 * the later waits how far it is.
 */
#include "core/level/staged_level.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/speaker.h"
#include "core/player/user_data.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reactions.h"
#include "core/views/gameplay_screen.h"
#include "engine/screen/input.h"
#include "sdk/foundation/player_prefs_util.h"

StagedLevel::StagedLevel() = default;
StagedLevel::~StagedLevel() { StopWaiting(true); }

void StagedLevel::SetFinalMessage(const FinalMessage& message) { finalMessage = message; }

void StagedLevel::Update() {
    Level::Update();
    const bool isActing = IsActing();  // what was just done may still be there
    const auto sources = HintSources();
    for (auto source : sources) {
        source->Watch();
        if (!isActing) source->NoticeUndone();
    }
    hintHand.Update(*this, sources);
}

// Start

void StagedLevel::Initialize() {
    Level::Initialize();
    interactHandler = &TakeInteractHandler();
    if (losesByActs || !loseActions.empty()) interactHandler->nextHint = [this] { return GetHint(); };
    hintOrder = ListedHints();
    CollectItems();
    for (auto items : {&itemDrags, &itemDrops, &itemTaps, &itemSwipes})
        for (auto& item : *items)
            if (item) item->Initialize(*this);
}

void StagedLevel::CollectItems() {
    auto collect = [&]<class Kind>(std::vector<Ref<BaseInteractableObject>>& items, Kind*) {
        // One authored entry is enough to keep a list as it is; nothing is added to it. The null
        // pointers passed below only carry the type to search for.
        if (!items.empty()) return;
        for (auto item : object->GetAllBelow<Kind>()) items.push_back(item);
    };
    collect(itemDrags, static_cast<BaseDraggableObject*>(nullptr));
    collect(itemDrops, static_cast<BaseDroppableObject*>(nullptr));
    collect(itemTaps, static_cast<BaseTappableObject*>(nullptr));
    collect(itemSwipes, static_cast<BaseSwipeableObject*>(nullptr));
}

void StagedLevel::TryToBegin() {
    Level::TryToBegin();
    TriggerUpdateProgress(currentPoint, levelLength);
}

void StagedLevel::Begin() {
    Level::Begin();
    for (auto& item : itemTaps)
        if (item) item->Begin();
    if (PlayerPrefsUtil::haveNeverOpenedHintPopup && UserData::HintPoints() > 0) {
        stuckTime = float(PlayerPrefsUtil::cf_timeStuckToShowHintRecommendation);
        enableHintRecommendation = true;
        ResetHintRecommendation();
    }
    PlayGame();
}

void StagedLevel::PlayGame() {
    TryToPlayVoice("Intro");
    ShowIntro(introToastSeconds);
    LetPlayAfter(PlayerPrefsUtil::cf_timeDelayPlayGame);
}

void StagedLevel::LetPlayAfter(double seconds) {
    After("ActivateInteractHandler", seconds, [this] {
        interactHandler->Activate();
        OnInputOn();
    });
}

void StagedLevel::AfterIntroVoice(double seconds, std::function<void()> call) {
    // With a wait of 3 seconds, the call comes after 3 when the start delay is 0, and after 0 when
    // there is a delay. The ending is checked when the call is due, as it may have begun
    // meanwhile.
    After(PlayerPrefsUtil::cf_timeDelayPlayGame == 0 ? seconds : 0, [this, call = std::move(call)] {
        if (!IsEnding()) call();
    });
}

// Steps

bool StagedLevel::CountPoint(bool isHeard) {
    if (IsLost()) return false;
    ++currentPoint;
    if (configuration->IsLimitedTime)
        countdown = std::max(countdown, 0.f);  // what came of it is seen before time is up
    if (!pointsFly && interactHandler) interactHandler->SparkleAtLastUse();
    OnPoint();
    if (pointsFly)
        LetPointFly();
    else
        TriggerUpdateProgress(currentPoint, levelLength);
    // Compared after OnPoint, so a change that an override makes to the points or the length is
    // taken into account.
    bool isLast = currentPoint >= levelLength;
    if (isHeard && (!isLast || playsCorrectSoundAtLast)) AudioCtrl::Instance().PlayOneShot(correctSound);
    return isLast;
}

void StagedLevel::LetPointFly() {
    constexpr float flightSeconds = 1;
    constexpr Vector2 aboveFinger{0, 0.5f};
    if (auto hud = GameplayScreen::Current())
        hud->SpawnFxToProgressBar(input.PointerInWorld() + aboveFinger, flightSeconds);
    // The points are read on arrival: if points 3 and 4 leave half a second apart, the first
    // arrival already reports 4.
    After(flightSeconds, [this] { TriggerUpdateProgress(currentPoint, levelLength); });
}

void StagedLevel::CompleteStep(int /*step*/) {
    // An ordinary point can also settle the win: with length 5, a fourth point while one step is
    // open makes 4 + 1.
    if (!CountPoint())
        WinEarly();
    else if (lastStepWins)
        Win();
}

ActedStep::ActedStep(const Object& piece, std::optional<int> number) {
    // The temporary hands over its open step, so there is still one to count. Without a level
    // nothing is open and Count does nothing.
    if (auto level = piece.GetAbove<StagedLevel>()) *this = ActedStep(*level, number);
}
ActedStep::ActedStep(StagedLevel& level, std::optional<int> number)
    : open(std::make_shared<Open>(&level, number, level.HoldClock())) {
    // Raised before the check, so that this step is part of the sum: with length 5 and 4 points,
    // the win is settled here, before the step counts.
    ++level.stepsUnderWay;
    level.WinEarly();
}
// All copies share one open step. The level is cleared before the step is finished, so neither a
// second Count nor the destructor can count it again.
void ActedStep::Count() const {
    if (!open || !open->level) return;
    open->clockHold = nullptr;
    std::exchange(open->level, nullptr)->FinishStep(open->number);
}
ActedStep::Open::~Open() {
    if (level) level->FinishLostStep(number);
}

void StagedLevel::FinishStep(std::optional<int> number) {
    // Lowered first, or the step would be counted twice: with length 5 and 3 points, the new point
    // makes 4, and a step still listed as open would settle the win one step early.
    --stepsUnderWay;
    AddPoint(number);
}
/// What should have counted it was cut off, perhaps because the level itself is going.
Task StagedLevel::FinishLostStep(std::optional<int> number) {
    co_await EndOfFrame();
    if (IsStarted()) FinishStep(number);
}
void StagedLevel::WinEarly() {
    if (lastStepWins && stepsUnderWay > 0 && currentPoint + stepsUnderWay >= levelLength) Settle(LevelEnding::Won);
}

// End

void StagedLevel::Win() {
    if (BeginEnding(LevelResult::Win)) ActEnding();
}
void StagedLevel::Lose() {
    if (BeginEnding(LevelResult::Lose)) ActEnding();
}

Task StagedLevel::ActEnding() {
    const bool isWin = !IsLost();
    if (isWin) OnWinning();
    // A loss by the clock without timeoutActions falls back to loseActions.
    const bool hasOwnList = IsLostByClock() && !timeoutActions.empty();
    ActList(isWin ? winActions : hasOwnList ? timeoutActions : loseActions);
    // Unless the list is awaited, Conclude runs at once, and the seconds to the report pass while
    // the list plays.
    if ((isWin ? listAtWin : listAtLose) == ListAtEnd::Awaited) co_await endingList;
    Conclude();
}

void StagedLevel::Conclude() {
    const bool isWin = !IsLost();
    SetOver();
    // Set before OnWon and OnLost, so an override of these can still replace the message.
    SetFinalMessage(isWin ? finalMessageWin : IsLostByClock() ? TimeoutMessage() : finalMessageLose);
    if (isWin) {
        if (playsWinSound) AudioCtrl::Instance().PlayOneShot(winSound);
        OnWon();
    } else {
        OnLost();
    }
    FinishAfter(isWin ? secondsAfterWin : secondsAfterLose);
}

void StagedLevel::ActList(Item::StepList& list) {
    // Only the address is kept, so the list must outlive the ending, as the level's own lists do.
    endingSteps = &list;
    endingList = Item::ActionForStepManager::DoUntil(*this, list, [] { return false; });
}

/// The mark of the result comes up while the last step still plays. Where that is made of steps, it waits for the last
/// of them, unless the ending has taken some time already: the popup follows two seconds later.
Task StagedLevel::ReachLastAct() {
    constexpr double patience = 4;
    while (endingList.IsRunning() && !Item::ActionForStepManager::IsAtLast(*endingSteps)) {
        // The limit applies only once the last step has begun. If the result was settled at second
        // 10 and that step begins at 12, the wait ends just after 14; a last step that has not
        // begun is waited for without limit.
        if (endingSteps->back().hasBegun && gameTime.now - SettledAt() > patience) co_return;
        co_await NextFrame();
    }
}

Task StagedLevel::FinishAfter(float seconds) {
    // The seconds are a minimum: the wait for the last act begins after them and can only add to
    // them.
    co_await Seconds(seconds);
    auto lastAct = ReachLastAct();
    co_await lastAct;
    Finish();
}

bool StagedLevel::IsActedOut() const {
    constexpr double longest = 20;  // for what an author lets go on for ever
    if (gameTime.now - SettledAt() > longest) return true;
    return !endingList.IsRunning() && (!endingSteps || Item::ActionForStepManager::IsTold(*endingSteps)) &&
           !Speaker::IsAnyoneSpeaking(*object);
}

void StagedLevel::TryToFinish() {
    // A result that is settled already is passed on, so time running out during the winning step
    // does not turn the win into a loss.
    if (!BeginEnding(IsEnding() ? Result() : LevelResult::Lose)) return;
    if (IsLostByClock()) OnTimeUp();
    if (!IsLostByClock() || losesAlike) return void(ActEnding());
    // This way bypasses Conclude, so the message is set here, and neither OnLost nor
    // secondsAfterLose plays a part.
    SetFinalMessage(TimeoutMessage());
    FinishByTimeout();
}

Task StagedLevel::FinishByTimeout() {
    ActList(timeoutActions);
    auto lastAct = ReachLastAct();
    co_await lastAct;
    Level::TryToFinish();
}

void StagedLevel::StopSound() { AudioCtrl::Instance().StopSound(); }

// Hints

std::vector<Hint*> StagedLevel::PointersTo(std::vector<Hint>& hints) {
    // These point into the caller's vector and hold only until it is resized or destroyed.
    std::vector<Hint*> pointers;
    for (auto& hint : hints) pointers.push_back(&hint);
    return pointers;
}

StagedLevel::HintOrder StagedLevel::ByKey(HintOrder order) {
    // Empty references must go first, because the sort reads the hint of every entry.
    std::erase(order, nullptr);
    std::ranges::stable_sort(order, HintSort::IsBefore, &HintSource::hint);
    return order;
}

/// Of the scene and of the item bar.
std::vector<HintSource*> StagedLevel::HintSources() const {
    auto sources = inScene.Below(*object);
    if (auto screen = GameplayScreen::Current())
        for (auto slot : inBar.Below(*screen->object)) sources.push_back(slot);
    // Removed before the sort by key, which dereferences every hint.
    std::erase_if(sources, [](auto source) { return !source->GetHint(); });
    // Unlisted sources all compare as last and keep their order. The stable sort by key that
    // follows makes this order decide only between equal keys.
    std::ranges::stable_sort(sources, {}, [&](auto source) { return std::ranges::find(hintOrder, source); });
    std::ranges::stable_sort(sources, HintSort::IsBefore, [](auto source) -> Hint& { return *source->GetHint(); });
    return sources;
}

std::vector<Hint*> StagedLevel::GetHints() {
    std::vector<Hint*> hints;
    for (auto source : HintSources())
        if (source->IsStep()) hints.push_back(source->GetHint());
    return hints;
}

std::shared_ptr<Art> StagedLevel::SignOf(const Hint& hint) const {
    for (auto source : HintSources())
        if (source->GetHint() == &hint) return source->Sign();
    return nullptr;
}

bool StagedLevel::IsHintInHand() const { return std::ranges::any_of(inScene.Below(*object), &HintSource::IsInHand); }

/// Those that the scene lists change places among themselves.
static void PutInOrder(std::vector<HintSource*>& sources, const std::vector<const HintSource*>& order) {
    auto place = [&](auto source) { return std::ranges::find(order, source); };
    auto isListed = [&](auto source) { return place(source) != order.end(); };
    // Listed sources are sorted among themselves and put back into the places they held together:
    // A B C D with the order D, B becomes A D C B.
    std::vector<HintSource*> listed;
    std::ranges::copy_if(sources, std::back_inserter(listed), isListed);
    std::ranges::stable_sort(listed, {}, place);
    for (auto next = listed.begin(); auto& source : sources)
        if (isListed(source)) source = *next++;
}

Hint* StagedLevel::GetHint() {
    auto sources = HintSources();
    if (sources.empty()) return Hint::FirstOpen(GetHints());  // some levels keep a list of their own
    PutInOrder(sources, hintOrder);
    // A thing already in the hand comes before any order, even before the check for being open.
    if (auto inHand = std::ranges::find_if(sources, &HintSource::IsInHand); inHand != sources.end())
        return (*inHand)->GetHint();
    Hint* first = nullptr;
    for (auto source : sources) {
        if (!source->IsOpen()) continue;
        auto hint = source->GetHint();
        // A source that gives no answer counts as due only if no open one came before it. If A is
        // open but not due, B without an answer is passed over, and a due C is returned; without C
        // it is A.
        if (source->IsDue().value_or(!first)) return hint;
        if (!first) first = hint;
        // Nothing beyond an open checkpoint is suggested, even if it is due.
        if (hint->IsCheckpointHint) break;
    }
    return first;
}

COMPONENT(StagedLevel, Level)
