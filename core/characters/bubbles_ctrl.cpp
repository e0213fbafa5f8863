/*
 * Places a speech bubble near its speaker, keeps it on the screen and takes it away when its time
 * is over. SetInfo stores the line, and Write clears isPlaced, which makes the next LateUpdate
 * search with FreePlace. After that LateUpdate eases `away` towards `restsAt`. PutBody turns this
 * offset into the clamped `body` and `moved`, which PutTail reads, so PutTail has to run second.
 * Bubbles under the same stage know each other's `body`, to avoid it or to make way.
 */
#include "core/characters/bubbles_ctrl.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "core/scenery/clear_view.h"
#include "core/scenery/object_pool.h"
#include "core/scenery/stage.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/numbers.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/mutil_language.h"

std::string ContentBubble::GetContentMulti() const {
    return MultiLangKey.empty() ? DemoValue : MutilLanguage::getStringWithKeyNormal(MultiLangKey);
}

namespace {
/// What the screen's bars and buttons leave of the view.
struct Frame {
    float top;                // below the bar
    float buttonsBegin;       // above this height there are buttons at both sides,
    float buttonsWidth = 0;   // which reach so far in
    std::vector<Rect> loose;  // over the scene, such as a toast
};
}  // namespace

// Sorts the screen's panels by shape. One wider than 90% of the view in its upper half lowers the
// top; a narrow one less than 0.3 from a side counts as a button; the rest are loose. A button 1
// wide and 0.2 from the side gives a buttonsWidth of 0.2 + 1 + 0.09 = 1.29.
static Frame FrameOf(const Rect& view) {
    constexpr float edge = 0.3f, gap = 0.09f;
    Frame frame{.top = view.max.y, .buttonsBegin = view.max.y};
    auto screen = GameplayScreen::Current();
    for (auto& panel : screen ? screen->Panels() : std::vector<Rect>()) {
        const Vector2 size = panel.Size();
        const float toLeft = panel.min.x - view.min.x, toRight = view.max.x - panel.max.x;
        if (size.x > 0.9f * view.Size().x && panel.Center().y > view.Center().y) {
            frame.top = std::min(frame.top, panel.min.y);
        } else if (size.x < view.Size().x / 2 && std::min(toLeft, toRight) < edge) {
            frame.buttonsBegin = std::min(frame.buttonsBegin, panel.min.y);
            frame.buttonsWidth = std::max(frame.buttonsWidth, std::min(toLeft, toRight) + size.x + gap);
        } else {
            frame.loose.push_back(panel);
        }
    }
    return frame;
}

BubblesCtrl* BubblesCtrl::Spawn(Object* place) {
    auto pool = MyPool::PoolManager::Pool();
    auto bubble = pool && place ? pool->Spawn("Bubbles", place->Position(), place) : nullptr;
    if (!bubble) return nullptr;
    bubble->SetLocalScale({1, 1});
    return bubble->Get<BubblesCtrl>();
}

void BubblesCtrl::Awake() {
    MutilLanguage::Instance().OnLanguageChanged.Add(this, [this] { Write(); });
    if (!contentRect) return;
    // PutBody overwrites the local position, so the authored layout is kept here as the base for
    // its offsets.
    bodyPlace = contentRect->object->LocalPosition();
    bodyScale = contentRect->object->LocalScale();
    if (!tail) return;
    tailAt = tail->At();
    tailSize = tail->Size();
}

void BubblesCtrl::SetInfo(const ContentBubble& content, float seconds, bool isRight, bool isAutoAnchorTail) {
    const float side = isRight ? 0 : 1;
    if (isAutoAnchorTail && tail) {
        constexpr float fromCorner = 78;
        tail->SetAnchor({.point = {side, 0}});
        // The sign matters beyond this line: TailX takes from it which way along the edge leads
        // into the body.
        tailAt.x = isRight ? fromCorner : -fromCorner;
        tail->SetAt({tailAt.x, tail->At().y});  // for Awake, which may come later
        tail->object->SetLocalScale({isRight ? 1.f : -1.f, 1});
    }
    if (contentRect) contentRect->SetPivot({side, 0});
    timeDeactive = seconds;
    makesWay = false;
    said = content;
    Write();
}

void BubblesCtrl::Write() {
    // New text can change the body's size, so its place is searched again. "Hi" with the pictures
    // "3, 5" becomes "Hi <sprite=3><sprite=5>".
    isPlaced = false;
    std::string text = said.GetContentMulti() + " ";
    for (int emoji : ParseNumbers<int>(said.IdEmojis)) text += "<sprite=" + std::to_string(emoji) + ">";
    if (textContent) textContent->SetText(text);
}

void BubblesCtrl::SetSide(bool isRight) {
    if (!contentRect || !tail) return;
    const float side = isRight ? 0 : 1;
    contentRect->SetPivot({side, 0});
    isPlaced = false;
    // The sign of the tail's x scale records the present side. Without this return, a second call
    // for the same side would mirror the layout back.
    if (isRight == (tail->object->LocalScale().x > 0)) return;
    bodyPlace.x = -bodyPlace.x;
    tailAt.x = -tailAt.x;
    tail->SetAnchor({.point = {side, 0}});
    tail->object->SetLocalScale({isRight ? 1.f : -1.f, 1});
}

void BubblesCtrl::Update() {
    if (timeDeactive <= 0) return;
    timeDeactive -= gameTime.delta;
    if (timeDeactive <= 0 || (makesWay && IsCovered())) Leave();
}

bool BubblesCtrl::IsCovered() const {
    // Bubbles that make way do not count, so two of them that overlap do not send each other off.
    return std::ranges::any_of(Others(), [this](auto other) { return !other->makesWay && other->body.Overlaps(body); });
}

const Object& BubblesCtrl::Around() const {
    auto stage = object->GetAbove<Stage>();
    return stage ? *stage->object : object->Root();
}

std::vector<BubblesCtrl*> BubblesCtrl::Others() const {
    std::vector<BubblesCtrl*> others;
    for (auto other : Around().GetAllBelow<BubblesCtrl>(false))
        if (other != this && other->contentRect) others.push_back(other);
    return others;
}

void BubblesCtrl::Leave() {
    if (auto pool = MyPool::PoolManager::Pool()) pool->Despawn(*object);
    object->Hide();  // the level's own
}

void BubblesCtrl::LateUpdate() {
    if (!contentRect || !Camera::Main()) return;
    const Vector2 tip = object->Position();
    const Rect speaker{tip - Vector2{0.5f, speakersHeight}, tip + Vector2{0.5f, 0}};
    const bool isInView = Camera::Main()->View().Overlaps(speaker);
    // The first frame after isPlaced was cleared jumps straight to the new place. When the bubble
    // that stood in the way has gone, only the target changes, and the body glides there.
    if (!std::exchange(isPlaced, true)) {
        wasInView = false;
        away = restsAt = FreePlace();
    } else if (inItsPlace && !inItsPlace->object->IsShown()) {
        restsAt = FreePlace();
    }
    constexpr float quickly = 8;
    // At 60 frames a second this covers about 13% of the remaining way per frame. The limit of 1
    // keeps a frame longer than 1/8 s from overshooting.
    away = Mix(away, restsAt, std::min(1.f, quickly * float(gameTime.delta)));
    wasInView |= isInView;
    // Hidden only when the speaker has been in view since the last placing and has left it.
    contentRect->object->SetShown(isInView || !wasInView);
    PutBody(away);
    PutTail();
}

Vector2 BubblesCtrl::FreePlace() {
    constexpr float otherWords = 40, speaker = 2, gap = 0.05f, tolerable = 0.5f;
    constexpr float costOfDistance = 0.15f, costOfMissing = 10, costOfLeaving = 10;
    ClearView view(Around());
    const Vector2 tip = object->Position(), head{0.4f, std::min(1.f, speakersHeight)};
    view.Add({tip - head, {tip.x + head.x, tip.y}}, speaker);
    const auto others = Others();
    for (auto other : others)
        view.Add({other->body.min - Vector2{0, gap}, other->body.max + Vector2{0, gap}}, otherWords);
    const Rect screen = Camera::Main()->View();
    for (auto& panel : FrameOf(screen).loose) view.Add(panel, otherWords);

    // Measures the body at its authored place first, since the height for standing below needs its
    // size. With a speaker 0.5 tall, a body 1 high and a tail room of 0.4, that height is -(0.5 +
    // 1 + 0.8) = -2.3.
    PutBody({});
    std::vector<float> heights{0, 0.4f, 0.8f, 1.2f, 1.6f};
    if (standsBelow) heights.push_back(-(speakersHeight + body.Size().y + 2 * TailRoom()));
    std::vector<Vector2> places;
    for (float up : heights)
        for (float aside : {0.f, -0.5f, 0.5f, -1.f, 1.f, -1.5f, 1.5f}) places.push_back({aside, up});
    const Vector2 best = ClearView::FindPlace(places, tolerable, [&](Vector2 place) {
        // Each trial really moves the body, so the cost is judged after the screen has pushed it.
        // A tail that misses by 0.2 costs 10 * 0.04 = 0.4, more than a step of 1 aside at 0.15.
        PutBody(place);
        const float miss = TailMisses(), below = std::max(0.f, screen.min.y - body.min.y);
        return view.HiddenBy(body) + costOfDistance * std::abs(place.x) + costOfDistance * std::max(0.f, place.y) +
               costOfMissing * miss * miss + costOfLeaving * below;
    });

    // Back at the authored place to see who occupies it; LateUpdate searches again once that
    // bubble is hidden. PutBody(best) must follow, because the trials and this call leave the body
    // elsewhere.
    PutBody({});
    inItsPlace = crossed = nullptr;
    for (auto other : others)
        if (other->body.Overlaps(body)) inItsPlace = other;
    PutBody(best);
    const Rect between{tip, {tip.x, body.min.y}};
    for (auto other : others) {
        if (other->body.Overlaps(body)) other->Leave();  // the newest can be read
        if (other->body.Overlaps(between)) crossed = other;
    }
    return best;
}

void BubblesCtrl::PutBody(Vector2 offset) {
    const Rect view = Camera::Main()->View(), area = contentRect->Area();
    const Vector2 scale = object->WorldScale(), size = scale * bodyScale;
    const Frame frame = FrameOf(view);

    // A speaker near the top has the bubble lowered to below the screen's bar; one out of view takes it along.
    const float top = object->Position().y + bodyPlace.y * scale.y + area.max.y * size.y + offset.y;
    const float drop = object->Position().y < view.max.y ? std::max(0.f, top - frame.top) : 0;

    // The further it reaches up between the buttons, the further it keeps from them.
    const float overlap = top - drop - frame.buttonsBegin;
    // An overlap of 0.2 with buttons 1.29 wide gives a margin of 0.6. Below the buttons it is
    // 0.12.
    const float margin = std::max(0.12f, std::min(3 * overlap, frame.buttonsWidth));
    const float at = object->Position().x + bodyPlace.x * scale.x + offset.x;
    const float left = at + area.min.x * size.x, right = at + area.max.x * size.x;
    // With a view that ends at x = 5 and a margin of 0.12, a right edge at 5.5 shifts the body by
    // -0.62. Where the body is too wide for both margins, the left one wins.
    const float shift = std::max(view.min.x + margin - left, std::min(0.f, view.max.x - margin - right));
    body = {{left + shift, top - drop - area.Size().y * size.y}, {right + shift, top - drop}};
    moved = {offset.x + shift, offset.y - drop};
    contentRect->object->SetLocalPosition(bodyPlace + Vector2{moved.x / scale.x, moved.y / scale.y});
}

// Runs against the body's movement so that the tail stays at the speaker. With tailAt.x 78 and a
// scale of 0.01, a body moved 0.5 to the right gives 78 - 50 = 28.
float BubblesCtrl::SpeakersX() const { return tailAt.x - moved.x / (object->WorldScale().x * bodyScale.x); }

float BubblesCtrl::TailX() const {
    constexpr float corner = 20;
    const float inwards = tailAt.x < 0 ? -1.f : 1.f, room = contentRect->Area().Size().x - tailSize.x - corner;
    // Multiplying by `inwards` lets one clamp serve both sides. The inner max keeps the upper
    // bound from falling below the lower one on a narrow body, which std::clamp does not allow.
    return inwards * std::clamp(inwards * SpeakersX(), corner, std::max(corner, room));
}

float BubblesCtrl::TailMisses() const {
    return tail ? std::abs(TailX() - SpeakersX()) * object->WorldScale().x * bodyScale.x : 0;
}

float BubblesCtrl::TailRoom() const { return bodyPlace.y * object->WorldScale().y; }

void BubblesCtrl::PutTail() {
    if (!tail) return;
    constexpr float root = 4, shortest = 0.5f, tolerable = 1;  // the root lies in the body's outline
    const float length = root - tailAt.y, unit = object->WorldScale().y * bodyScale.y, tip = object->Position().y;
    const bool isBelow = standsBelow && body.max.y < tip - speakersHeight;
    const float distance = isBelow ? tip - speakersHeight - body.max.y : body.min.y - tip;
    // A tail 0.4 long in the world, with a room of 0.4 and a distance of 0.8, needs 1 + 0.4 / 0.4
    // = 2 times its length. It is never squeezed below half; what it then reaches too far is
    // tooLow.
    const float needed = 1 + (distance - TailRoom()) / (length * unit), stretch = std::max(shortest, needed);
    const float tooLow = (stretch - needed) * length * unit;  // where the screen has pushed the body over the speaker
    const bool isCrossing = crossed && crossed->object->IsShown();
    const float way = isBelow ? -1 : 1;
    tail->object->SetShown(!isCrossing && TailMisses() < tolerable && tooLow < speakersHeight);
    tail->SetSize({tailSize.x, tailSize.y * stretch});
    // For a body below its speaker the tail hangs on the top edge instead, flipped and with its
    // offset reversed.
    tail->SetAnchor({.point = {tail->GetAnchor().point.x, isBelow ? 1.f : 0.f}});
    tail->object->SetLocalScale({tail->object->LocalScale().x, way});
    tail->SetAt({TailX(), way * (root - length * stretch)});
}

COMPONENT(BubblesCtrl, Component)
