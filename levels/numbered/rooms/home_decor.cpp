// HomeDecor/Level90
#include "levels/numbered/rooms/home_decor.h"

#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/level/own_level.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reach.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/random.h"
#include "engine/graphics/camera.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/foundation/player_prefs_util.h"

using Item::ActionForStepManager::DoAll;

static Setting<bool> hasSeenFirstOutline{"fist_tut_fantasy", false};
// Until a room has been won, each piece shows the outline of its spot when it is taken up.
static Setting<bool> hasFurnishedARoom{"tut_fantasy", false};

constexpr int orderOfPieces = 100;  // above the whole room, until they stand in it

// Spots

void HD_ItemDrop::Initialize(Level&) { DoAll(*this, StartActions); }

void HD_ItemDrop::ShowOutline(bool shown) {
    if (spriteRenderer) spriteRenderer->object->SetShown(shown);
}

bool HD_ItemDrop::Covers(Vector2 place) const {
    constexpr float margin = 0.4f;
    if (!spriteRenderer) return false;
    const Rect seen = spriteRenderer->Bounds();
    // The margin is added on all four sides, so a spot 1 by 1 accepts a finger within 1.8 by 1.8.
    return Rect{seen.min - Vector2{margin, margin}, seen.max + Vector2{margin, margin}}.Contains(place);
}

// Other places that count as this spot. Empty entries and inactive objects are passed over.
bool HD_ItemDrop::IsAlsoAt(Vector2 place) const {
    return std::ranges::any_of(
        alsoAt, [&](auto& other) { return other && other->object->IsActive() && other->Bounds().Contains(place); });
}

Task HD_ItemDrop::ActionEnd() {
    co_await DoAll(*this, endActions);
    // ShowTut took the hints popup away; the flag is cleared here, so it is brought back once.
    auto screen = std::exchange(isShowingTut, false) ? GameplayScreen::Current() : nullptr;
    if (screen) screen->SetActiveShowHintsPopup(true);
}

// Pieces

void HD_ItemDrag::Initialize(HD_LevelBase& level, HD_ItemDrop& drop, std::shared_ptr<Art> sprite, int layer) {
    // The spot and the picture have to be set before PutInOrder and OnSpawned, which use them.
    // Without a picture the piece stops here; without a sprite it goes on with a warning.
    hD_LevelBase = &level;
    itemDrop = &drop;
    spriteRenderer = Get<Picture>();
    if (!spriteRenderer) return LogError(object->Path() + " has no picture");
    if (!sprite) LogWarning("⚠️ Sprite is null in Initialize");
    spriteRenderer->art = std::move(sprite);
    // Later pieces lie above earlier ones: the third has layer 2 and order 102.
    PutInOrder(orderOfPieces + layer);
    if (auto outline = drop.spriteRenderer.Get()) {
        // The piece takes the size at which the outline is seen in the world: 2 wide at a scale of
        // 0.5 gives 1.
        Vector2 scale = outline->object->WorldScale();
        spriteRenderer->width = outline->Size().x * scale.x;
        spriteRenderer->height = outline->Size().y * scale.y;
    }
    OnSpawned();
}

void HD_ItemDrag::OnSpawned() {
    // The setting stays false for an inactive spot, so a later piece can still show the first
    // outline.
    if (hasSeenFirstOutline || !itemDrop->isActive) return;  // where it would stay
    itemDrop->ShowOutline(true);
    hasSeenFirstOutline = true;
}

void HD_ItemDrag::PutInOrder(int order) {
    // All parts shift by the same amount and keep their order among themselves: from 0 to 100, a
    // part at -2 goes to 98.
    const int change = order - spriteRenderer->Order();
    for (auto part : object->GetAllBelow<Renderer>()) part->SetOrder(part->Order() + change);
}

void HD_ItemDrag::Update() {
    // Stands before the check of isStart, which is false while a spot throws the piece out again.
    if (thrownBy) {
        object->SetPosition(thrownBy->object->Position());
        object->SetLocalAngle(thrownBy->object->LocalAngle());
        object->SetLocalScale(thrownBy->object->LocalScale());
    }
    if (!isStart || isComplete) return;
    // Input comes before Fly, so a piece let go at its spot sets out in the same update.
    // StayInReach leaves a held or flying piece alone.
    HandleInput();
    Fly();
    if (enableDrag && !isDragging) StayInReach(*object);
}

void HD_ItemDrag::GrowToFullSize() { ScaleTo(*object, {1, 1}, 0.2f).Ease(Ease::OutBack); }

void HD_ItemDrag::HandleInput() {
    auto& touches = input.Touches();
    const bool isPlaying = OwnLevel::IsPlaying(*object);
    // A pause or an ending takes the piece out of the hand; LetGo then judges nothing.
    if (isDragging && !isPlaying) return LetGo();
    if (!isPlaying || !enableDrag || touches.empty()) return;
    auto& touch = touches.front();
    finger = Camera::Main()->ToWorld(touch.position);
    // Each piece asks this in its own update, and the topmost one under the finger takes the
    // touch.
    if (touch.phase == Touch::Began && IsTopSpriteAtPosition(finger)) {
        isDragging = true;
        currentDraggingObject = this;
        GrowToFullSize();
        OnTakenUp();
    }
    if (!isDragging || currentDraggingObject != this) return;
    if (touch.phase == Touch::Moved || touch.phase == Touch::Stationary) Follow(finger);
    if (touch.phase == Touch::Ended || touch.phase == Touch::Canceled) LetGo();
}

void HD_ItemDrag::SetLift(float lift) const {
    if (auto dispatcher = OwnLevel::Dispatcher(*object)) dispatcher->SetLift(lift);
}

void HD_ItemDrag::Follow(Vector2 place) {
    constexpr float speed = 15;
    SetLift(Lift());
    Vector2 wanted = ClampPositionWithinBG(place + Vector2{0, Lift()});
    // Covers a share of the remaining way per frame: 15 / 60 = 0.25 at 60 frames per second. The
    // clamp keeps a long frame from carrying it past the finger.
    object->SetPosition(Mix(object->Position(), wanted, std::clamp(gameTime.delta * speed, 0.f, 1.f)));
}

void HD_ItemDrag::LetGo() {
    isDragging = false;
    currentDraggingObject = nullptr;
    SetLift(0);
    const bool isPlayersDoing = OwnLevel::IsPlaying(*object);  // not a pause or an ending
    // While held, the piece hangs above the finger by its lift, so either of the two may be at the
    // place.
    const bool isThere = IsNearSpot(completeDistance) || itemDrop->Covers(finger) || itemDrop->IsAlsoAt(finger) ||
                         itemDrop->IsAlsoAt(object->Position());
    const bool isAtSpot = isPlayersDoing && isThere && itemDrop->isActive;
    itemDrop->wasUsed |= isAtSpot;  // nobody else takes the place while it is on its way there
    if (isAtSpot) PlayTut();
    OnLetGo(isAtSpot);
    // There are three ways to go wrong: at its own spot while that is not active, on a decoy, or
    // nowhere, which passes null and counts as a miss.
    if (isPlayersDoing && !isAtSpot) GoWrong(isThere ? itemDrop.Get() : hD_LevelBase->DecoyAt(finger));
}

// Plays the answer to a wrong place. Unless dropsToFloor is set, that is all, and the piece stays
// where it was let go.
Task HD_ItemDrag::GoWrong(Ref<HD_ItemDrop> where) {
    constexpr float toSpot = 0.15f;  // seconds
    if (!where) DoAll(*itemDrop, itemDrop->missActions);
    if (where && !hD_LevelBase->dropsToFloor) DoAll(*where, where->earlyActions);
    if (!hD_LevelBase->dropsToFloor) co_return;
    // Keeps Update from reading the finger or flying until the piece lies on the floor.
    isStart = false;
    if (where) {
        Object& spot = *where->object;
        // The actions below may move, turn or scale the spot, and the piece copies that through
        // thrownBy. The spot gets its old pose back afterwards.
        const Vector2 place = spot.LocalPosition();
        const Vector2 scale = spot.LocalScale();
        const float angle = spot.LocalAngle();
        where->isBusy = true;
        TurnTo(*object, angle, toSpot);
        ScaleTo(*object, scale, toSpot);
        co_await MoveTo(*object, spot.Position(), toSpot);
        // Set once the piece has arrived; earlier, Update would snap it to the spot and spoil the
        // short move.
        thrownBy = where;
        co_await DoAll(*where, where->earlyActions);
        thrownBy = nullptr;
        spot.SetLocalPosition(place);
        spot.SetLocalAngle(angle);
        spot.SetLocalScale(scale);
        where->isBusy = false;
    }
    if (IsFlying())  // a hint has sent it to its own spot meanwhile
        GrowToFullSize();
    else
        co_await hD_LevelBase->DropToFloor(*this);
    // From here on Update reads the finger again, or goes on with a flight that began meanwhile.
    isStart = true;
}

bool HD_ItemDrag::IsNearSpot(float distance) const {
    return itemDrop && Distance(object->Position(), itemDrop->object->Position()) <= distance;
}

// Being near is not enough: a piece waits at an inactive spot until that opens.
bool HD_ItemDrag::CanLandFrom(float distance) const { return IsNearSpot(distance) && itemDrop->isActive; }

void HD_ItemDrag::OnTakenUp() {
    if (!hasFurnishedARoom) itemDrop->ShowOutline(true);
    TurnTo(*object, 0, 0.2f).Ease(Ease::OutSine);
}
void HD_ItemDrag::OnLetGo(bool isAtSpot) {
    // The piece itself is seen from now on, so the whole spot goes, outline included.
    if (isAtSpot) return itemDrop->object->Hide();
    // An outline shown by ShowTut stays until the piece is in place.
    if (!hasFurnishedARoom && !itemDrop->isShowingTut) itemDrop->ShowOutline(false);
    constexpr float tilt = 25;
    TurnTo(*object, RandomInt(0, 1) ? tilt : -tilt, 0.5f).Ease(Ease::OutSine);
}

bool HD_ItemDrag::IsTopSpriteAtPosition(Vector2 place) const {
    const HD_ItemDrag* top = nullptr;
    for (auto& piece : hD_LevelBase->Pieces())
        if (piece && piece->spriteRenderer && piece->spriteRenderer->Bounds().Contains(place) &&
            (!top || piece->spriteRenderer->Order() > top->spriteRenderer->Order()))
            top = piece.Get();
    return top == this;
}

Vector2 HD_ItemDrag::ClampPositionWithinBG(Vector2 place) const {
    if (!bgArea) return place;
    const Rect room = bgArea->Bounds();
    // A quarter of the size lets the piece hang over the edge by another quarter. In a room from
    // -5 to 5, a piece 2 wide stops at 4.5 and reaches 5.5.
    const Vector2 margin = spriteRenderer->Bounds().Size() / 4;
    // std::clamp is undefined when the lowest bound exceeds the highest, as happens when the room
    // is smaller than the margins. Here the lowest wins.
    auto clamp = [](float value, float lowest, float highest) { return std::max(lowest, std::min(value, highest)); };
    return {clamp(place.x, room.min.x + margin.x, room.max.x - margin.x),
            clamp(place.y, room.min.y + margin.y, room.max.y - margin.y)};
}

// Sends the piece to its own spot, from wherever it is; Fly does the moving. The clock is held and
// the finger is ignored on the way.
void HD_ItemDrag::PlayTut() {
    flight = hD_LevelBase->HoldClock();
    enableDrag = false;
    GrowToFullSize();
}

void HD_ItemDrag::Fly() {
    if (!IsFlying() || !itemDrop) return;
    // Read anew in each update, so a spot that moves is still met.
    const Vector2 target = itemDrop->object->Position(), way = target - object->Position();
    if (CanLandFrom(0.01f)) {
        object->SetPosition(target);
        isComplete = itemDrop->isComplete = true;
        // The flight ends here, but its hold on the clock lasts in this local until CompleteDrag
        // has been called.
        const auto acted = std::exchange(flight, nullptr);
        CompleteDrag();
        return;
    }
    // The step is cut to what is left, so the piece does not overshoot: with 0.05 to go and a full
    // step of 0.17 it moves 0.05 and lands in the next update.
    const float left = way.Length(), step = std::min(left, moveSpeed * gameTime.delta);
    // Nothing is left while it waits on top of an inactive spot, and dividing by 0 would spoil its
    // position.
    if (left > 0) object->SetPosition(object->Position() + way * (step / left));
}

Task HD_ItemDrag::CompleteDrag() {
    // Pieces read the finger themselves: the dispatcher knows only of the tap on the box.
    if (hD_LevelBase && hD_LevelBase->interactHandler)
        hD_LevelBase->interactHandler->NoteUse(*itemDrop, itemDrop->object->Position());
    // The piece stays above the room while its own actions run. After them the spot's actions
    // start, without being waited for, and the piece sinks to the order of the spot.
    co_await DoAll(*this, endActions);
    itemDrop->ActionEnd();
    if (itemDrop->spriteRenderer) PutInOrder(itemDrop->spriteRenderer->Order());
    TurnTo(*object, 0, 0.5f).Ease(Ease::Linear);
}

// What they look like in the room

void HD_ItemDrag::SwitchSprite() {
    if (!iconSwitch || !itemDrop->isSwitchSprite || !itemDrop->spriteSwitch) return;
    iconSwitch->object->SetLocalPosition(itemDrop->posSpriteSwitch);
    iconSwitch->art = itemDrop->spriteSwitch;
    iconSwitch->width = spriteRenderer->width;
    iconSwitch->SetOrder(spriteRenderer->Order() - 1);
    iconSwitch->object->Show();
    spriteRenderer->SetEnabled(itemDrop->isShowBaseIcon);
}

void HD_ItemDrag::ShowShadow(bool isChangeLayer) {
    if (!iconShadow || !itemDrop->spriteShadow) return;
    iconShadow->art = itemDrop->spriteShadow;
    iconShadow->object->SetLocalPosition(itemDrop->posSpriteShadow);
    // Meant for a piece that is still raised by orderOfPieces: at 105 its shadow gets 3. Once
    // CompleteDrag has lowered the piece, pass false, or the shadow sinks far below the room.
    if (isChangeLayer) iconShadow->SetOrder(spriteRenderer->Order() - orderOfPieces - 2);
    iconShadow->object->Show();
}

void HD_ItemDrag::PlayAnimator(std::string state) {
    if (!animator) return;
    animator->SetEnabled(true);
    animator->Play(std::move(state));
}

Task HD_ItemDrag::PlayAnimSpine(bool isChangeLayer) {
    if (!skeletonAnimation || !itemDrop->isAnim) co_return;
    spriteRenderer->SetEnabled(false);
    skeletonAnimation->object->Show();
    if (isChangeLayer) skeletonAnimation->SetOrder(spriteRenderer->Order() - orderOfPieces);
    // The stretches play one after the other, each for its timeDelay. The last one stays on show.
    for (auto& stretch : itemDrop->animDragData) {
        spriteRenderer->SetEnabled(stretch.isShowSprite);
        skeletonAnimation->Become(stretch.skeletonAnimation.data);
        // Fetched after Become, which gives the skeleton the data of this stretch.
        auto& body = skeletonAnimation->Body();
        body.SetSkin(stretch.skinName);
        body.RestSlots();
        body.Play(stretch.animName, stretch.isLoop);
        skeletonAnimation->object->SetLocalPosition(stretch.vector2);
        co_await Seconds(stretch.timeDelay);
    }
}

// The room

void HD_LevelBase::Initialize() {
    DecorRoom::Initialize();
    // Decoys take a piece for a moment but do not count as spots. The order of `spots` matters:
    // piece, landing and entry in itemSprites are matched to a spot by index.
    for (auto& drop : itemDrops)
        if (auto spot = dynamic_cast<HD_ItemDrop*>(drop.Get()); spot && !std::ranges::count(decoys, spot))
            spots.push_back(spot);
    levelLength = int(spots.size());
    // Celebrate takes 1.1 seconds and 0.1 for each piece. With 12 pieces that is 2.3 of the 4.3
    // seconds here, which leaves 2 to look at the room.
    secondsAfterWin = 3.1f + 0.1f * float(spots.size());
}

void HD_LevelBase::Begin() {
    DecorRoom::Begin();
    if (itemTap) itemTap->Begin();
}

void HD_LevelBase::PlayGame() { LetPlayAfter(PlayerPrefsUtil::cf_timeDelayPlayGame); }

void HD_LevelBase::GenItemDrag(Ref<Object> posStart) {
    // Silent when nothing came out.
    if (Spawn(posStart)) AudioCtrl::Instance().PlayOneShot("pop");
}

// Takes the next piece out of the box. Null when all are out, or when the piece to copy or the
// place to start from is not set.
HD_ItemDrag* HD_LevelBase::Spawn(Ref<Object> posStart) {
    if (pieces.size() >= spots.size() || !itemDrag || !posStart) return nullptr;
    constexpr float seconds = 0.5f;
    const size_t id = pieces.size();
    auto& spot = *spots[id];
    auto& thing = Clone(*itemDrag->object, *object);
    auto piece = thing.Get<HD_ItemDrag>();
    thing.SetPosition(posStart->Position());
    thing.SetLocalScale({0, 0});
    thing.Show();
    // The landing is chosen before the new piece joins `pieces`, so it is not measured against
    // itself. Both lists have the same length again at the end.
    landedAt.push_back(NextLanding());
    MoveTo(thing, landedAt.back(), seconds).Ease(Ease::OutBack);
    TurnTo(thing, float(RandomInt(-15, 14)), seconds).Ease(Ease::OutBack).OnDone(piece, [piece] {
        // Until the turn is over the piece cannot be caught in the air, because Update does
        // nothing.
        piece->isStart = true;
    });
    auto sprite = spot.spriteRenderer ? spot.spriteRenderer->art : nullptr;
    // An entry in itemSprites goes before the picture of the outline.
    if (id < itemSprites.size()) sprite = itemSprites[id];
    piece->Initialize(*this, spot, std::move(sprite), int(id));
    // Has to follow Initialize: PackedScale needs the spot and the size of the picture.
    ScaleTo(thing, PackedScale(*piece), seconds).Ease(Ease::OutBack);
    pieces.push_back(piece);
    if (pieces.size() == spots.size()) posStart->Hide();
    DoAll(spot, spot.outActions);
    return piece;
}

Vector2 HD_LevelBase::PackedScale(const HD_ItemDrag& piece) const {
    if (!piece.itemDrop->isPacked) return {1, 1};
    const Vector2 size = piece.spriteRenderer ? piece.spriteRenderer->Size() : Vector2{};
    // The side is that of a square with the same area: 4 by 1 gives 2, and a packedSize of 1 then
    // gives a scale of 0.5. Smaller pieces, or a packedSize of 0, keep full size.
    const float side = std::sqrt(size.x * size.y), scale = packedSize > 0 && side > packedSize ? packedSize / side : 1;
    return {scale, scale};
}

Tween HD_LevelBase::DropToFloor(HD_ItemDrag& piece) {
    constexpr float seconds = 0.5f, height = 0.6f;
    // The piece must be one of `pieces`, as its index finds the place where it first landed.
    const auto index = std::ranges::find(pieces, &piece, &Ref<HD_ItemDrag>::Get) - pieces.begin();
    ScaleTo(*piece.object, PackedScale(piece), seconds);
    TurnTo(*piece.object, 0, seconds);
    // The caller waits for the jump; the turn and the scaling take the same time beside it.
    return JumpTo(*piece.object, landedAt[size_t(index)], height, 1, seconds);
}

HD_ItemDrop* HD_LevelBase::DecoyAt(Vector2 place) const {
    // A decoy that is throwing out one piece does not take another.
    auto isThere = [&](auto& decoy) { return decoy->object->IsActive() && !decoy->isBusy && decoy->Covers(place); };
    auto found = std::ranges::find_if(decoys, isThere);
    return found == decoys.end() ? nullptr : found->Get();
}

Vector2 HD_LevelBase::NextLanding() {
    constexpr float clearance = 1;
    auto isFree = [this](Vector2 place) {
        for (size_t i = 0; i < pieces.size(); ++i) {
            // With dropsToFloor an unfinished piece keeps its landing even while it is elsewhere.
            // Otherwise the landing is kept just until the piece has landed, and then the place
            // where it really lies counts.
            const bool isKept = dropsToFloor ? !pieces[i]->isComplete : !pieces[i]->isStart;  // for when it comes back
            const Vector2 taken = isKept ? landedAt[i] : pieces[i]->object->Position();
            if (Distance(taken, place) < clearance) return false;
        }
        return true;
    };
    for (auto& landing : landings)
        if (landing && isFree(landing->Position())) return landing->Position();
    // With every landing taken, any place from -4 to 3.99 will do, even on top of another piece.
    return {float(RandomInt(-400, 399)) * 0.01f, float(RandomInt(-400, 399)) * 0.01f};
}

void HD_LevelBase::EndTut() {
    if (handTut) handTut->Hide();
}

// Chooses what a hint points to: first an open, active spot whose piece is out; then the box, told
// by null, if pieces are left in it and handTut is set; then any open spot, even an inactive one.
// Null also when all are complete.
HD_ItemDrop* HD_LevelBase::NextSpot() const {
    auto isUnpacked = [this](auto& spot) {
        return std::ranges::any_of(pieces, [&](auto& piece) { return piece->itemDrop == spot; });
    };
    auto isOpen = [](auto& spot) { return !spot->isComplete; };
    auto open =
        std::ranges::find_if(spots, [&](auto& spot) { return isOpen(spot) && spot->isActive && isUnpacked(spot); });
    if (open == spots.end() && pieces.size() < spots.size() && handTut) return nullptr;  // what is missing lies there
    if (open == spots.end()) open = std::ranges::find_if(spots, isOpen);
    return open == spots.end() ? nullptr : open->Get();
}

std::string HD_LevelBase::HelpInScene() const {
    if (auto spot = NextSpot()) return spot->object->name;
    return handTut && !handTut->IsShown() ? "box" : "";
}

bool HD_LevelBase::ShowTut() {
    auto spot = NextSpot();
    auto screen = GameplayScreen::Current();
    // NextSpot answers null for the box where handTut is set, so the hand can point there.
    if (!spot && pieces.size() < spots.size()) handTut->Show();
    if (!spot || !screen) return true;
    screen->SetActiveShowHintsPopup(false);
    spot->ShowOutline(true);
    // ActionEnd reads this to bring the popup back, and OnLetGo to leave the outline on.
    spot->isShowingTut = true;
    return true;
}

/// The pieces hop one after the other, and some come to life.
Task HD_LevelBase::Celebrate() {
    constexpr float beat = 0.1f;
    co_await Seconds(1);
    // All get ready together, then "Win" runs through them in a wave: with 10 pieces the last
    // begins after 2 seconds.
    for (auto& piece : pieces) piece->PlayAnimator("BeginWin");
    co_await Seconds(beat);
    for (auto& piece : pieces) {
        piece->PlayAnimator("Win");
        // Not waited for, or a long animation would hold up the wave. The pieces already stand in
        // the order of the room, hence false.
        piece->PlayAnimSpine(false);
        piece->ShowShadow(false);
        co_await Seconds(beat);
    }
    if (blinkFx) blinkFx->Show();
}

void HD_LevelBase::Finish() {
    // A lost level leaves the outlines on for the next try.
    if (Result() == LevelResult::Win) hasFurnishedARoom = true;
    DecorRoom::Finish();
}

COMPONENT(DecorRoom, StagedLevel)
COMPONENT(HD_ItemDrop, BaseDroppableObject)
COMPONENT(HD_ItemDrag, Component)
COMPONENT(HD_LevelBase, DecorRoom)
