/*
 * Runs a level whose progress is the number of checkpoints done. Initialize gathers hints and
 * checkpoints from the scene, PlayGame sets the timers for voice and tutorial, and
 * CheckIsCompleted recounts and declares the win. Hints come from the level's own solution first
 * and from StagedLevel otherwise. CollectItemLevel holds touch back until its list of items is on
 * the screen.
 */
#include "core/processors/puzzle_level.h"

#include <algorithm>

#include "core/level/level_controller.h"
#include "core/level/screen_pieces.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/random.h"
#include "engine/scene/own.h"
#include "sdk/foundation/player_prefs_util.h"

/// All that are below, where data lists none.
template <class T>
static void Collect(const Object& object, std::vector<Ref<T>>& listed) {
    // A list given in data is kept as it is, and a second call adds nothing.
    if (!listed.empty()) return;
    for (auto found : object.GetAllBelow<T>()) listed.push_back(found);
}

// Hints

void PuzzleLevelHintsHandle::Initialize() {
    // Hints listed in data keep their order; only gathered ones are sorted by Id. The sort is
    // stable, so equal Ids stay in the order in which they were found.
    if (!assignHintProcessors.empty()) return;
    Collect(*object, assignHintProcessors);
    std::stable_sort(assignHintProcessors.begin(), assignHintProcessors.end(),
                     [](auto& a, auto& b) { return a->HintInfo.Id < b->HintInfo.Id; });
}

std::vector<Hint*> PuzzleLevelHintsHandle::GetHints() const {
    std::vector<Hint*> hints;
    for (auto& processor : assignHintProcessors)
        if (processor) hints.push_back(&processor->HintInfo);
    return hints;
}

// The index counts the hints that exist, not the slots of the list: with an empty slot between two
// hints, index 1 is the second hint. An index out of range is ignored.
void PuzzleLevelHintsHandle::SetPassedHint(int index) {
    auto hints = GetHints();
    if (index >= 0 && size_t(index) < hints.size()) hints[size_t(index)]->SetIsPassed(true);
}
void PuzzleLevelHintsHandle::SetPassedHintById(int hintId) {
    for (auto hint : GetHints())
        if (hint->Id == hintId) hint->SetIsPassed(true);
}

// Result

void PuzzleLevelResultHandle::Initialize() { Collect(*object, saveCheckpointProcessors); }
int PuzzleLevelResultHandle::GetPassedItems() const {
    // An empty reference counts as passed, because the total still includes it. With three
    // entries, one empty and two completed, the result is 3 of 3 and the level can be won.
    return int(std::count_if(saveCheckpointProcessors.begin(), saveCheckpointProcessors.end(),
                             [](auto& checkpoint) { return !checkpoint || checkpoint->IsCompleted; }));
}

// Start

void PuzzleLevel::Initialize() {
    if (!Get<InteractHandler>()) object->Add<Processable::ProcessableInteractHandler>();
    StagedLevel::Initialize();
    if (isScaleLevel)  // what they remember has changed
        for (auto root : object->GetAllBelow<Processable::RootProcessor>(false)) root->Initialize();
    hintsHandle = &GetOrAdd<PuzzleLevelHintsHandle>(*object);
    resultHandle = &GetOrAdd<PuzzleLevelResultHandle>(*object);
    finalMessages = &GetOrAdd<LevelFinalMessageHandle>(*object);
    hintsHandle->Initialize();
    resultHandle->Initialize();
    // Read only after resultHandle has gathered its checkpoints; before that the total could be 0.
    levelLength = resultHandle->GetTotalItems();
}

void PuzzleLevel::PlayGame() {
    constexpr float pauseBetweenVoices = 0.5f, tutorialAfter = 3;
    StagedLevel::PlayGame();
    // The second line follows half a second after the first: an Intro of 4 seconds puts SubIntro
    // at 4.5. Without an Intro it is not scheduled.
    if (float length = VoiceLength("Intro"); length > 0)
        After("PlaySubTitle", length + pauseBetweenVoices, [this] { TryToPlayVoice("SubIntro"); });
    TryToActivateInteractHandle();
    After("BeginTutorial", tutorialAfter, [this] {
        // Asked when the timer fires, since the level may be won or lost within those three
        // seconds.
        if (!IsEnding()) BeginTutorial();
    });
}

float PuzzleLevel::VoiceLength(const std::string& voiceId) const {
    auto voices = Get<LevelVoiceHandle>();
    auto voice = voices ? voices->GetVoiceInfo(voiceId) : nullptr;
    return voice ? voices->GetClip(*voice).Length() : 0;
}

void PuzzleLevel::TryToActivateInteractHandle() {
    if (VoiceLength("Intro") <= 0) ActivateInteractHandler();
}

bool PuzzleLevel::WantsTutorial() const {
    constexpr int firstCards = 3;
    // Only levels up to 3 qualify, and none does without a controller.
    return configuration->HasTutorial && controller && controller->level <= firstCards;
}

void PuzzleLevel::BeginTutorial() {
    auto tutorial = WantsTutorial() ? object->Find("Tutorial") : nullptr;
    if (auto steps = tutorial ? tutorial->Get<Processable::RootProcessor>() : nullptr) steps->Do();
}

// End

void PuzzleLevel::CheckIsCompleted() {
    if (!resultHandle) return;  // a checkpoint that was done as the scene woke counts with the next one
    if (!IsEnding()) interactHandler->SparkleAtLastUse();
    // Counted afresh instead of raised by one, so a checkpoint reported twice does not count
    // twice.
    currentPoint = resultHandle->GetPassedItems();
    if (resultHandle->IsCompleted()) Win();
    TriggerUpdateProgress(currentPoint, levelLength);
}

void PuzzleLevel::NotifyWin() {
    if (winProcessor) winProcessor->Do();
    if (secondsOfWin <= 0) return Level::NotifyWin();
    // Calls the base directly; calling the override again would rerun winProcessor and start
    // another wait.
    After("NotifyWin", secondsOfWin, [this] { Level::NotifyWin(); });
}
void PuzzleLevel::NotifyLose() {
    if (loseProcessor) loseProcessor->Do();
    Level::NotifyLose();
}

// Offers the open hints up to and including the first open checkpoint hint. If hint 1 is passed, 2
// is open, 3 is an open checkpoint and 4 is open, the choice is 2 and 3. With different keys, the
// first call gives 2, the next 3, and later ones either at random.
Hint* PuzzleLevelHintsHandle::GetHint() {
    const auto hints = GetHints();
    std::vector<Hint*> open;
    for (auto hint : hints) {
        if (!hint->IsPassed) open.push_back(hint);
        if (!hint->IsPassed && hint->IsCheckpointHint) break;
    }
    const auto isNew = std::ranges::find(open, false, &Hint::IsSuggested);
    if (isNew == open.end()) {
        // Once every hint is passed, the random choice is made from all of them. The empty case is
        // tested before indexing.
        auto& known = open.empty() ? hints : open;
        return known.empty() ? nullptr : known[size_t(RandomInt(0, int(known.size()) - 1))];
    }
    Hint* next = *isNew;
    // Hints with the same Key are marked together, so that the same advice does not count as new
    // next time.
    for (auto hint : open)
        if (hint == next || hint->Key() == next->Key()) hint->SetIsSuggested(true);
    return next;
}

Hint* PuzzleLevel::SuggestHint() {
    // Falls back only when the solution has no hints at all, whereas GetHint below also does so
    // when none of them is open.
    return hintsHandle->GetHints().empty() ? StagedLevel::SuggestHint() : hintsHandle->GetHint();
}
Hint* PuzzleLevel::GetHint() {
    auto hint = Hint::FirstOpen(hintsHandle->GetHints());
    return hint ? hint : StagedLevel::GetHint();
}
std::vector<Hint*> PuzzleLevel::GetHints() {
    auto hints = hintsHandle->GetHints(), others = StagedLevel::GetHints();
    hints.insert(hints.end(), others.begin(), others.end());
    return hints;
}
FinalMessage PuzzleLevel::GetFinalMessage() {
    auto message = finalMessages->GetFinalMessage();
    return message ? *message : FinalMessage();
}

// The given text is ignored: a SetProgressTextValueProcessor on the level, if there is one, writes
// its own.
void PuzzleLevel::SetUIProgressText(const std::string&) {
    if (auto text = Get<Processable::SetProgressTextValueProcessor>()) text->Do();
}

// Things to collect

namespace Processable {

void CollectItemLevel::PlayGame() {
    PuzzleLevel::PlayGame();
    // Must follow the base call, which activates touch at once when there is no Intro. ShowItems
    // activates it again.
    interactHandler->Deactivate();
    ShowRequireItems();
}

void CollectItemLevel::ShowRequireItems() {
    if (VoiceLength("Intro") + VoiceLength("SubIntro") > 0)
        After("ShowItems", PlayerPrefsUtil::cf_timeDelayPlayGame, [this] { ShowItems(); });
}

void CollectItemLevel::ShowItems() {
    if (auto screen = GameplayScreen::Current()) {
        if (hideItems)
            screen->AddCountItemFind(int(itemSprites.size()));
        else
            screen->AddCountItemFind(itemSprites);
    }
    // Stands outside the test for a screen, so play opens even where there is nowhere to list the
    // items.
    ActivateInteractHandler();
}

}  // namespace Processable

COMPONENT(PuzzleLevelHintsHandle, Component)
COMPONENT(PuzzleLevelResultHandle, Component)
COMPONENT(PuzzleLevel, StagedLevel)
COMPONENT(Processable::CollectItemLevel, PuzzleLevel)
