// HomeDecor/Level89: Spot the difference: two pictures hold the same things in pairs, and zoom and move together.
#include <algorithm>
#include <utility>

#include "core/items/find_object_level.h"
#include "core/touch/reactions.h"
#include "core/touch/zoom_map.h"
#include "engine/graphics/camera.h"
#include "engine/screen/input.h"

class Level_89;

/// One of a pair. Tapping either finds both, for one point.
class Level89_ItemTap : public Item::ItemTap {
  public:
    Ref<Renderer> boundSpriteRenderer;  // the window of its picture: a tap outside does not count

    void Init(Level_89& level, Ref<Level89_ItemTap> partner) {
        level_89 = &level;
        another = partner;
        boxCollider2D = Get<Collider>();
    }

    void TapOn() override {
        if (callFirst && !IsTouchOnSprite()) return;
        Find();
    }

    bool IsTouchOnSprite() const {
        auto camera = Camera::Main();
        if (!boundSpriteRenderer || !camera) return false;
        for (auto& touch : input.Touches())
            if (touch.id == 0) return boundSpriteRenderer->Bounds().Contains(camera->ToWorld(touch.position));
        return false;
    }

    FIELDS(Level89_ItemTap, boundSpriteRenderer)

  private:
    Task Find();
    void Close() {
        if (boxCollider2D) boxCollider2D->Off();
    }

    Ref<Level89_ItemTap> another;
    Ref<Level_89> level_89;
    Ref<Collider> boxCollider2D;
    bool callFirst = true;  // false once the partner was tapped
};
COMPONENT(Level89_ItemTap, Item::ItemTap)

/// A picture that is seen through the window `spriteRenderer`, and takes its partner along.
class Level89_Zoom : public ZoomMap, public Surround {
  public:
    Ref<Level89_Zoom> otherZoom;
    bool zoomsInPlace = false;  // the partner zooms about the same spot of its own window, to show the same detail

    std::optional<Rect> Clip() const override {
        return spriteRenderer ? std::optional(spriteRenderer->Bounds()) : std::nullopt;
    }

    FIELDS(Level89_Zoom, otherZoom, zoomsInPlace)

  protected:
    Vector2 LocalPlaceAtRest() const override { return {}; }
    Vector2 Middle() const override { return spriteRenderer ? spriteRenderer->Bounds().Center() : object->Position(); }

    void ScaleAbout(Vector2 pivot, float scale, float ratio) override {
        ZoomMap::ScaleAbout(pivot, scale, ratio);
        if (!otherZoom) return;
        const Vector2 toPartner = zoomsInPlace ? otherZoom->Middle() - Middle() : Vector2();
        otherZoom->ZoomMap::ScaleAbout(pivot + toPartner, scale, ratio);
    }

    void ApplyDrag(Vector2 delta) override {
        ZoomMap::ApplyDrag(delta);
        if (otherZoom) otherZoom->ZoomMap::ApplyDrag(delta);
    }
};
COMPONENT(Level89_Zoom, ZoomMap)

class Level_89 : public FindObjectLevel {
  public:
    std::vector<Ref<Level89_ItemTap>> itemTapTop, itemTapBot;  // partners have the same index
    Item::StepList guessActions;

    void Initialize() override {
        itemTap.assign(itemTapTop.begin(), itemTapTop.end());
        FindObjectLevel::Initialize();
        for (size_t i = 0; i < itemTapTop.size(); ++i) {
            auto top = itemTapTop[i], bottom = PartnerOf(i);
            if (!top || !bottom) LogError(object->Path() + ": pair " + std::to_string(i + 1) + " is incomplete");
            if (top) top->Init(*this, bottom);
            if (bottom) bottom->Init(*this, top);
        }
    }

    /// Waits until there is something to mark.
    bool ShowTut() override { return FindObjectLevel::ShowTut() && IsHintMarked(); }

    /// Something that is no difference is touched. A tap is a guess; a drag or a pinch moves the pictures.
    /// `somebody` pays for it: he has a named list for `Charm`.
    Task JudgeTouch(Ref<Object> somebody) {
        constexpr float furthest = 0.3f;
        std::optional<Vector2> pressedAt;
        while (!input.Touches().empty()) {
            const Vector2 finger = Camera::InWorld(input.Touches().front().position);
            if (!pressedAt) pressedAt = finger;
            if (input.Touches().size() > 1 || Distance(finger, *pressedAt) > furthest) co_return;
            co_await NextFrame();
        }
        guessed = somebody;
        Item::ActionForStepManager::DoAll(*this, guessActions);
    }
    /// Whoever was guessed last plays his list, and is back in his place after it, wherever the pictures have moved.
    Task Charm() {
        auto somebody = guessed;
        auto charm = somebody ? somebody->Get<Acting::NamedSteps>() : nullptr;
        if (!charm || std::ranges::find(charmed, somebody) != charmed.end()) co_return;
        charmed.push_back(somebody);
        const Vector2 home = somebody->LocalPosition();
        co_await charm->PlayUntil([] { return false; });
        if (somebody) somebody->SetLocalPosition(home);
        std::erase(charmed, somebody);
    }

    FIELDS(Level_89, itemTapTop, itemTapBot, guessActions)
    OPERATIONS(Level_89, JudgeTouch, Charm)

  protected:
    /// Without those that are not changed yet.
    std::vector<Ref<Item::ItemTap>> Hidden() const override {
        std::vector<Ref<Item::ItemTap>> pairs;
        for (size_t i = 0; i < itemTapTop.size(); ++i) {
            if (itemTapTop[i] && Acting::IsLocked(*itemTapTop[i]->object)) continue;
            pairs.push_back(itemTapTop[i]);
            pairs.push_back(PartnerOf(i));
        }
        return pairs;
    }

  private:
    Ref<Object> guessed;               // the last one
    std::vector<Ref<Object>> charmed;  // they float now

    Ref<Level89_ItemTap> PartnerOf(size_t index) const {
        return index < itemTapBot.size() ? itemTapBot[index] : nullptr;
    }
};

Task Level89_ItemTap::Find() {
    hint.SetIsPassed(true);
    Close();
    // The partner closes now: a tap on it while these steps run would count the pair twice.
    if (callFirst && another) another->Close();
    co_await Item::ActionForStepManager::DoAll(*this, TapOnActions);
    if (!callFirst) co_return;
    if (level_89) level_89->AddPoint();
    if (!another) co_return;
    another->callFirst = false;
    another->TapOn();
}

COMPONENT(Level_89, FindObjectLevel)
