#include "core/characters/bubbles_ctrl.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "core/scenery/clear_view.h"
#include "core/scenery/object_pool.h"
#include "core/scenery/stage.h"
#include "engine/base/numbers.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/mutil_language.h"

std::string ContentBubble::GetContentMulti() const {
    return MultiLangKey.empty() ? DemoValue : MutilLanguage::getStringWithKeyNormal(MultiLangKey);
}

BubblesCtrl* BubblesCtrl::Spawn(Object* place) {
    auto pool = MyPool::PoolManager::Pool();
    auto bubble = pool && place ? pool->Spawn("Bubbles", place->Position(), place) : nullptr;
    if (!bubble) return nullptr;
    bubble->SetLocalScale({1, 1});
    return bubble->Get<BubblesCtrl>();
}

void BubblesCtrl::Awake() {
    if (!contentRect) return;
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
        tailAt.x = isRight ? fromCorner : -fromCorner;
        tail->SetAt({tailAt.x, tail->At().y});  // for Awake, which may come later
        tail->object->SetLocalScale({isRight ? 1.f : -1.f, 1});
    }
    if (contentRect) contentRect->SetPivot({side, 0});
    timeDeactive = seconds;
    isPlaced = false;

    std::string text = content.GetContentMulti() + " ";
    for (int emoji : ParseNumbers<int>(content.IdEmojis)) text += "<sprite=" + std::to_string(emoji) + ">";
    if (textContent) textContent->SetText(text);
}

void BubblesCtrl::SetSide(bool isRight) {
    if (!contentRect || !tail) return;
    const float side = isRight ? 0 : 1;
    contentRect->SetPivot({side, 0});
    isPlaced = false;
    if (isRight == (tail->object->LocalScale().x > 0)) return;
    bodyPlace.x = -bodyPlace.x;
    tailAt.x = -tailAt.x;
    tail->SetAnchor({.point = {side, 0}});
    tail->object->SetLocalScale({isRight ? 1.f : -1.f, 1});
}

void BubblesCtrl::Update() {
    if (timeDeactive <= 0) return;
    timeDeactive -= gameTime.delta;
    if (timeDeactive > 0) return;
    if (auto pool = MyPool::PoolManager::Pool()) pool->Despawn(*object);
    object->Hide();  // the level's own
}

void BubblesCtrl::LateUpdate() {
    if (!contentRect || !Camera::Main()) return;
    if (!std::exchange(isPlaced, true)) away = FreePlace();
    PutBody(away);
    PutTail();
}

Vector2 BubblesCtrl::FreePlace() {
    constexpr float otherBubble = 4, gap = 0.05f, costOfDistance = 0.1f, costOfMissing = 10;
    constexpr float tolerable = 0.6f, worthIt = 0.5f, nearby = 1;  // where it only hides faces and things
    auto stage = object->GetAbove<Stage>();
    const Object& around = stage ? *stage->object : object->Root();
    ClearView view(around);
    PutBody({});
    const float hidden = view.HiddenBy(body);
    bool isFree = true;
    std::vector<BubblesCtrl*> others;
    crossed = nullptr;
    for (auto other : around.GetAllBelow<BubblesCtrl>(false)) {
        if (other == this || !other->contentRect) continue;
        others.push_back(other);
        view.Add({other->body.min - Vector2{0, gap}, other->body.max + Vector2{0, gap}}, otherBubble);
        isFree &= !other->body.Overlaps(body);
    }
    if (isFree && hidden < tolerable) return {};  // as authored
    Vector2 best;
    float least = isFree ? worthIt * hidden : std::numeric_limits<float>::max();
    for (float up : {0.f, 0.4f, 0.8f, 1.2f, 1.6f}) {
        for (float aside : {0.f, -0.5f, 0.5f, -1.f, 1.f, -1.5f, 1.5f}) {
            if (isFree && (up > nearby / 2 || std::abs(aside) > nearby)) continue;
            PutBody({aside, up});
            const float miss = TailMisses();
            const float cost =
                costOfDistance * Vector2{aside, up}.Length() + view.HiddenBy(body) + costOfMissing * miss * miss;
            if (cost >= least) continue;
            least = cost;
            best = {aside, up};
        }
    }
    PutBody(best);
    const Vector2 tip = object->Position();
    const Rect between{tip, {tip.x, body.min.y}};
    for (auto other : others)
        if (other->body.Overlaps(between)) crossed = other;
    return best;
}

void BubblesCtrl::PutBody(Vector2 offset) {
    const Rect view = Camera::Main()->View(), area = contentRect->Area();
    const Vector2 scale = object->WorldScale(), size = scale * bodyScale;
    const float hudUnit = view.Size().x * std::min(1.f, 9 / 16.f / Camera::Aspect());  // the HUD's width

    // A speaker near the top has the bubble lowered to below the HUD's bar; one out of view takes it along.
    const float top = object->Position().y + bodyPlace.y * scale.y + area.max.y * size.y + offset.y;
    const float drop = object->Position().y < view.max.y ? std::max(0.f, top - (view.max.y - 0.2f * hudUnit)) : 0;

    // The further it reaches up between the HUD's buttons, the further it keeps from them.
    const float overlap = top - drop - (view.max.y - 0.46f * hudUnit);
    const float margin = std::max(0.12f, std::min(3 * overlap, 0.155f * hudUnit));
    const float at = object->Position().x + bodyPlace.x * scale.x + offset.x;
    const float left = at + area.min.x * size.x, right = at + area.max.x * size.x;
    const float shift = std::max(view.min.x + margin - left, std::min(0.f, view.max.x - margin - right));
    body = {{left + shift, top - drop - area.Size().y * size.y}, {right + shift, top - drop}};
    moved = {offset.x + shift, offset.y - drop};
    contentRect->object->SetLocalPosition(bodyPlace + Vector2{moved.x / scale.x, moved.y / scale.y});
}

float BubblesCtrl::SpeakersX() const { return tailAt.x - moved.x / (object->WorldScale().x * bodyScale.x); }

float BubblesCtrl::TailX() const {
    constexpr float corner = 20;
    const float inwards = tailAt.x < 0 ? -1.f : 1.f, room = contentRect->Area().Size().x - tailSize.x - corner;
    return inwards * std::clamp(inwards * SpeakersX(), corner, std::max(corner, room));
}

float BubblesCtrl::TailMisses() const {
    return tail ? std::abs(TailX() - SpeakersX()) * object->WorldScale().x * bodyScale.x : 0;
}

void BubblesCtrl::PutTail() {
    if (!tail) return;
    constexpr float root = 4, shortest = 0.5f, tolerable = 1;  // the root lies in the body's outline
    const float length = root - tailAt.y, unit = object->WorldScale().y * bodyScale.y;
    const float needed = 1 + moved.y / (length * unit), stretch = std::max(shortest, needed);
    const float tooLow = (stretch - needed) * length * unit;  // where the screen has pushed the body over the speaker
    const bool isCrossing = crossed && crossed->object->IsShown();
    tail->object->SetShown(!isCrossing && TailMisses() < tolerable && tooLow < speakersHeight);
    tail->SetSize({tailSize.x, tailSize.y * stretch});
    tail->SetAt({TailX(), root - length * stretch});
}

COMPONENT(BubblesCtrl, Component)
