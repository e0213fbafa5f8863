/*
 * Counts tapped items against the number of items in the level, and points out those still
 * missing. Initialize gathers the taps before it sets the progress length, because the list and
 * the total both come from them. Found and the hints share the isTut flag of each marker: Found
 * clears it, and StillHidden passes over markers where it is clear, so the next hint moves on by
 * itself.
 */
#include "core/items/find_object_level.h"

#include <algorithm>

#include "core/level/screen_pieces.h"
#include "core/views/gameplay_screen.h"
#include "engine/graphics/picture.h"

void ShowTut::EnableTut() {
    if (!tut) return;
    tut->Hide();  // one that was out of view calls attention again
    tut->Show();
}

FindObjectLevel::FindObjectLevel() { secondsAfterWin = 1; }

void FindObjectLevel::Initialize() {
    StagedLevel::Initialize();
    if (itemTap.empty())
        for (auto mark : object->GetAllBelow<::ShowTut>())
            if (auto item = mark->Get<Item::ItemTap>()) itemTap.push_back(item);
    levelLength = int(itemTap.size());
    if (showsList && !Get<FindList>()) AddList();
    TriggerUpdateProgress(0, levelLength);
}

// The list

void FindObjectLevel::AddList() {
    auto& list = object->Add<FindList>();
    // An unset item still adds a null picture, so the list has one entry per tap, in the same
    // order.
    for (auto& item : itemTap) list.itemSprites.push_back(item ? HintSource::PictureOf(*item->object) : nullptr);
}

void FindObjectLevel::Found(Ref<Object> thing) {
    // A thing already hidden is ignored, so a second call for it adds no point.
    if (!thing || !thing->IsShown()) return;
    if (auto mark = thing->Get<::ShowTut>()) mark->PassStep();
    thing->Hide();
    if (auto list = Get<FindList>())
        list->Collect(thing->Position(), HintSource::PictureOf(*thing));
    else if (auto screen = GameplayScreen::Current())
        screen->SpawnFxFindItem(thing->Position(), HintSource::PictureOf(*thing));
    AddPoint();
}

// Hints

std::vector<::ShowTut*> FindObjectLevel::StillHidden() const {
    std::vector<::ShowTut*> marks;
    for (auto& item : Hidden())
        if (auto mark = item ? item->Get<::ShowTut>() : nullptr; mark && mark->isTut) marks.push_back(mark);
    return marks;
}

bool FindObjectLevel::ShowTut() {
    if (auto marks = StillHidden(); !marks.empty()) marks.front()->EnableTut();
    return true;
}
bool FindObjectLevel::IsHintMarked() const {
    auto marks = StillHidden();
    return !marks.empty() && marks.front()->IsMarked();
}
std::string FindObjectLevel::HelpInScene() const {
    auto marks = StillHidden();
    // Empty once the first marker is shown, or when nothing is left to find.
    return marks.empty() || IsHintMarked() ? "" : marks.front()->object->name;
}
bool FindObjectLevel::ShowTutAll() {
    for (auto mark : StillHidden()) mark->EnableTut();
    return true;
}

COMPONENT(ShowTut, Component)
COMPONENT(FindObjectLevel, StagedLevel)
