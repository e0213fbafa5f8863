// Level/Level74: The scratchy sock: a held finger unravels it while the knitter dozes, and loses while she looks.
#include <algorithm>
#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/speaker.h"
#include "core/items/pressable.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/processors/look_processors.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/format.h"
#include "engine/graphics/picture.h"
#include "engine/physics/collider.h"

class Level_74;

/// How much of the sock is left, as a bar and in per cent.
class Slider_74 : public Component {
  public:
    Ref<Picture> sliderUI;
    Ref<Label> textValue;

    void Start() override { SetValue(1); }
    void SetValue(float value) {
        sliderUI->SetRevealed(value);
        textValue->SetText(Format("{0:0.00%}", value));
    }

    FIELDS(Slider_74, sliderUI, textValue)
    REQUIRED(Slider_74, sliderUI, textValue)
};
COMPONENT(Slider_74, Component)

/// The wobbling thread, from `point_1` over `point_2` to the sock's top edge at the x of `point_3`.
class DrawLine_74 : public Component {
  public:
    Ref<Object> point_1, point_2, point_3;
    Ref<Line> lineRenderer;  // of three points
    Ref<Picture> sockImage;
    float wobbleAmplitude = 0.05f, wobbleFrequency = 10;

    void Initialize() { SetPoints(point_1->Position(), point_2->Position(), point_3->Position()); }
    void DrawLine(float posY);

    FIELDS(DrawLine_74, point_1, point_2, point_3, lineRenderer, sockImage, wobbleAmplitude, wobbleFrequency)
    REQUIRED(DrawLine_74, point_1, point_2, point_3, lineRenderer, sockImage)

  private:
    void SetPoints(Vector2 start, Vector2 middle, Vector2 end);
    bool IsPointInSprite(Vector2 point) const;
    /// The first opaque point from this one leftwards, within 100 pixels of the picture; otherwise the point itself.
    Vector2 FindNearestOpaquePoint(Vector2 point) const;
};

void DrawLine_74::DrawLine(float posY) {
    const Vector2 start = point_1->Position(), end = FindNearestOpaquePoint({point_3->Position().x, posY});
    const Vector2 way = end - start;
    const float length = way.Length();
    const Vector2 across = length > 1e-5f ? Vector2{way.y, -way.x} * (wobbleAmplitude / length) : Vector2{};
    auto wave = [](float frequency) { return float(std::sin(gameTime.now * frequency)); };
    SetPoints(start, point_2->Position() + across * wave(wobbleFrequency),
              end + across * (0.25f * wave(wobbleFrequency + 2)));
}

void DrawLine_74::SetPoints(Vector2 start, Vector2 middle, Vector2 end) {
    size_t index = 0;
    for (Vector2 point : {start, middle, end}) lineRenderer->SetWorldPoint(index++, point);
}

bool DrawLine_74::IsPointInSprite(Vector2 point) const {
    const Rect bounds = sockImage->LocalBounds();
    const Vector2 local = sockImage->object->World().Inverse() * point;
    if (!sockImage->art || !bounds.Contains(local)) return false;
    const Vector2 inside = local - bounds.min, size = bounds.Size();
    return sockImage->art->AlphaAt({inside.x / size.x, inside.y / size.y}) > 0.01f;
}

Vector2 DrawLine_74::FindNearestOpaquePoint(Vector2 point) const {
    constexpr int farthest = 100;
    const Vector2 pixelLeft = sockImage->object->World().Direction({-1 / Art::PixelsPerUnit, 0});
    for (int pixels = 0; pixels <= farthest; ++pixels)
        if (const Vector2 tried = point + pixelLeft * float(pixels); IsPointInSprite(tried)) return tried;
    return point;
}

COMPONENT(DrawLine_74, Component)

/// While it is held, the mask that shows the sock shrinks. A pause ends the hold.
class ItemTap_74 : public Pressable {
  public:
    Ref<Mask> spriteMaskSock;  // its pivot is at its lower edge
    float shrinkSpeed = 1;     // of the mask's vertical scale, per second
    float minScaleY = 0.1f;    // only 0 can be won
    Ref<AnimHander> handAnim;
    Ref<DrawLine_74> drawLine_74;
    Ref<Slider_74> slider_74;
    Ref<Object> woolBall;             // grows to scale 1 as the sock shrinks
    std::vector<Ref<Object>> inside;  // each is shown once the sock's edge is below it

    void Initialize(Level_74& level);

    FIELDS(ItemTap_74, spriteMaskSock, shrinkSpeed, minScaleY, handAnim, drawLine_74, slider_74, woolBall, inside)
    REQUIRED(ItemTap_74, spriteMaskSock, handAnim, drawLine_74, slider_74)

  protected:
    void Pressed(Vector2 place) override;
    void Held(Vector2 place) override;
    void Released(Vector2 place, bool isCancelled) override;

  private:
    /// Returns the part of the sock that is left.
    float Unravel();
    /// Above the sock's edge there is nothing to pull, for a collider with points. A finger finds it to the last.
    void LowerCollider();
    float GetTopEdgeY() const { return spriteMaskSock->Bounds().max.y; }

    Ref<Level_74> level_74;
    float startScaleY = 1, startBallScale = 1;
};

/// She dozes for 8 seconds, stirs for 2 and watches for 3, over and over.
class ControlGirl_74 : public Component {
  public:
    Ref<AnimHander> girlAnim;
    Ref<Object> waringGameObject;  // the warning sign; it stays up while she watches
    Sound::Clip warningSound;
    Item::StepList WatchActions;  // as she begins to watch

    void Initialize(Level_74& level);
    void Update() override;
    /// Something has disturbed her: she stirs now, if she dozes.
    void Disturb() {
        if (currentState == GirlState::Warning) stateTimer = 0;
    }

    FIELDS(ControlGirl_74, girlAnim, waringGameObject, warningSound, WatchActions)
    REQUIRED(ControlGirl_74, girlAnim, waringGameObject)
    OPERATIONS(ControlGirl_74, Disturb)

  private:
    enum class GirlState { Idle, Warning, Angry };

    void Schedule(GirlState next, float seconds) {
        currentState = next;
        stateTimer = seconds;
    }

    Ref<Level_74> level_74;
    GirlState currentState = GirlState::Idle;  // the phase that begins when the timer runs out
    float stateTimer = 0;
};

class Level_74 : public StagedLevel {
  public:
    using Fades = std::vector<Ref<Processable::ChangeSpriteAlphaProcessor>>;

    Hint hint;
    Ref<DrawLine_74> drawLine_74;
    Ref<ItemTap_74> itemTap_74;
    Ref<ControlGirl_74> controlGirl_74;
    Ref<Object> character, slider;  // hidden when an outro begins
    Ref<Object> outroWin, outroLose;
    Fades changeAlphaWin, changeAlphaLose;
    Ref<BubblesCtrl> loseBubbleCtrl;
    Sound::Clip audioWin, audioLose, bgm;

    bool isChecking = false;  // she is watching

    Level_74() {
        secondsAfterWin = secondsAfterLose = 5;
        losesAlike = true;
    }
    void Initialize() override;
    void TryToBegin() override;
    void PlayGame() override;
    std::vector<Hint*> GetHints() override;

    FIELDS(Level_74, hint, drawLine_74, itemTap_74, controlGirl_74, character, slider, outroWin, outroLose,
           changeAlphaWin, changeAlphaLose, loseBubbleCtrl, audioWin, audioLose, bgm)
    REQUIRED(Level_74, drawLine_74, itemTap_74, controlGirl_74, character, slider, outroWin, outroLose, loseBubbleCtrl)

  protected:
    void OnWon() override;
    void OnLost() override;

  private:
    void ShowOutro(Object& outro, const Fades& fades);
};

// The level

void Level_74::Initialize() {
    StagedLevel::Initialize();
    itemTap_74->Initialize(*this);
    drawLine_74->Initialize();
    controlGirl_74->Initialize(*this);
    if (auto hud = GameplayScreen::Current()) hud->ActiveProgressBar(false);
}

void Level_74::TryToBegin() {
    Level::TryToBegin();
    AudioCtrl::Instance().PlayMusic(bgm, 0.5f, true);
}

void Level_74::PlayGame() {
    TryToPlayVoice("Intro");
    ShowIntro(3.5f);
    LetPlayAfter(0);
}

std::vector<Hint*> Level_74::GetHints() {
    if (hint.OrNone()) return {&hint};
    LogError("Hint is not set for Level_74");
    return {};
}

void Level_74::OnWon() {
    After("Outro", 1, [this] {
        ShowOutro(*outroWin, changeAlphaWin);
        AudioCtrl::Instance().PlayOneShot(audioWin);
    });
}

void Level_74::OnLost() {
    After("Outro", 1, [this] { ShowOutro(*outroLose, changeAlphaLose); });
    After("LoseLine", 2, [this] { Speaker::Of(*loseBubbleCtrl->object).Say({"sub_des_074_1", 0, audioLose}); });
}

void Level_74::ShowOutro(Object& outro, const Fades& fades) {
    outro.Show();
    for (auto& fade : fades)
        if (fade) fade->Do();
    slider->Hide();
    character->Hide();
}

COMPONENT(Level_74, StagedLevel)

// The hold

void ItemTap_74::Initialize(Level_74& level) {
    level_74 = &level;
    startScaleY = spriteMaskSock->object->LocalScale().y;
    if (woolBall) startBallScale = woolBall->LocalScale().x;
    drawLine_74->object->Hide();
}

void ItemTap_74::Pressed(Vector2 place) {
    Pressable::Pressed(place);
    handAnim->SetAnim("rut_day");
    drawLine_74->object->Show();
}

void ItemTap_74::Held(Vector2 place) {
    Pressable::Held(place);
    const bool isCaught = level_74->isChecking;
    if (!isCaught && Unravel() > 0) return;
    handAnim->SetSpeed(0);
    if (isCaught)
        level_74->Lose();
    else
        level_74->Win();
}

float ItemTap_74::Unravel() {
    auto& mask = *spriteMaskSock->object;
    const float height = std::max(minScaleY, mask.LocalScale().y - shrinkSpeed * gameTime.delta);
    mask.SetLocalScale({mask.LocalScale().x, height});
    drawLine_74->DrawLine(GetTopEdgeY());
    LowerCollider();
    for (auto& found : inside)
        if (found && found->Position().y > GetTopEdgeY()) found->Show();

    const float left = startScaleY > 0 ? height / startScaleY : 0;
    slider_74->SetValue(left);
    const float ballScale = Mix(1.f, startBallScale, left);
    if (woolBall) woolBall->SetLocalScale({ballScale, ballScale});
    return left;
}

void ItemTap_74::LowerCollider() {
    constexpr float finger = 0.9f;
    const float top = std::max(GetTopEdgeY(), spriteMaskSock->object->Position().y + finger);
    for (auto& point : Get<Collider>()->points) point.y = std::min(point.y, top - object->Position().y);
}

void ItemTap_74::Released(Vector2 place, bool isCancelled) {
    Pressable::Released(place, isCancelled);
    if (level_74->IsEnding()) return;
    handAnim->SetAnim("doc_bao");
    drawLine_74->object->Hide();
}

COMPONENT(ItemTap_74, Pressable)

// The watcher

void ControlGirl_74::Initialize(Level_74& level) {
    level_74 = &level;
    girlAnim->SetActiveSlot("tat_chan", false);
}

void ControlGirl_74::Update() {
    if (!level_74 || !OwnLevel::IsPlaying(*object)) return;
    stateTimer -= gameTime.delta;
    if (stateTimer > 0) return;
    switch (currentState) {
        case GirlState::Idle:
            waringGameObject->Hide();
            level_74->isChecking = false;
            girlAnim->SetAnim("idle");
            return Schedule(GirlState::Warning, 8);
        case GirlState::Warning:
            waringGameObject->Show();
            AudioCtrl::Instance().PlayOneShot(warningSound);
            return Schedule(GirlState::Angry, 2);
        case GirlState::Angry:
            level_74->isChecking = true;
            girlAnim->SetAnim("tuc_gian");
            AudioCtrl::Instance().PlayOneShot("girl_angry");
            Item::ActionForStepManager::DoAll(*this, WatchActions);
            return Schedule(GirlState::Idle, 3);
    }
}

COMPONENT(ControlGirl_74, Component)
