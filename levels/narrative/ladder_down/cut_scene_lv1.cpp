/*
 * Plays the intro as one timed sequence. For each part PlayScenes hides all scenes, starts one,
 * and waits in BlinkAfter, which ends with a blink of the light; the first scene is used twice,
 * with a different action. A touch can cut a wait short, and the sequence then leaves through the
 * level's SkipIntro instead of calling ShowLevel itself. Initialize has to come first, as it
 * supplies the level that ShowLevel needs.
 */
#include "levels/narrative/ladder_down/cut_scene_lv1.h"

#include "core/audio/audio_ctrl.h"
#include "core/characters/speaker.h"
#include "core/scenery/cam_ctrl.h"
#include "core/views/gameplay_screen.h"
#include "engine/screen/input.h"
#include "levels/narrative/ladder_down/level_ladder_down.h"

// The scenes

void IntroScene::Deactive() {
    textSoundCtrl->StopSound();
    for (auto speaker : object->GetAllBelow<Speaker>()) speaker->Hush();
    object->Hide();
}

void Scene1_1::SetAnim(const std::string& name, bool loop) {
    for (auto& figure : animCouple) figure->SetAnim(name, 0.1f, loop);
}
void Scene1_1::Action1() {
    object->Show();
    SetAnim("Scene_1", true);
    textSoundCtrl->PlayOneShot(0);
    textSoundCtrl->PlayOneShot(1);
}
void Scene1_1::Action2() {
    object->Show();
    textSoundCtrl->PlayOneShot(2);
    Panic();
}
// Counted from the call, the bubbles come at 0.25 seconds, Scene_3_in at 2 and the idle loop at
// 2.25.
Routine Scene1_1::Panic() {
    co_await Seconds(0.25);
    textSoundCtrl->PlayBubbles(0, true);
    co_await Seconds(1.75);
    SetAnim("Scene_3_in", false);
    co_await Seconds(0.25);
    SetAnim("Scene_3_idle", true);
}

void Scene1_2::Action1() {
    object->Show();
    animCouple->SetAnim("Scene_1");
    textSoundCtrl->PlayOneShot(0);
    // Trembles without end, which is why Deactive has to stop the hand's tweens.
    TurnTo(*hand, -1, 0.05f).Ease(Ease::OutSine).Loops(-1, LoopKind::BackAndForth);
}
void Scene1_2::Deactive() {
    StopTweens(*hand);
    IntroScene::Deactive();
}

void Scene1_3::Action1() {
    object->Show();
    animWife->SetAnim("Idle");
    Ring();
}
Routine Scene1_3::Ring() {
    co_await Seconds(1);
    textSoundCtrl->PlayOneShot(0);
}

void Scene1_4::Action1() {
    object->Show();
    animHusband->SetAnim("Scare");
    animGirl->SetAnim("Idle");
    textSoundCtrl->PlayOneShot(0);
    Wobble();
}
Routine Scene1_4::Wobble() {
    co_await Seconds(0.25);
    textSoundCtrl->PlayBubbles(0, true);
    co_await Seconds(2.9);
    // The tween starts from the present angle, so this makes him rock evenly between -10 and 10.
    // It begins 3.15 seconds into the scene.
    animHusband->object->SetLocalAngle(-10);
    TurnTo(*animHusband->object, 10, 0.15f).Ease(Ease::OutSine).Loops(-1, LoopKind::BackAndForth);
    TurnTo(*animGirl->object, -6, 0.05f).Ease(Ease::OutBack).Loops(-1, LoopKind::BackAndForth);
}
void Scene1_4::Deactive() {
    StopTweens(*animHusband->object);
    StopTweens(*animGirl->object);
    IntroScene::Deactive();
}

// Their order

/// To a share of the default size; at once without a time.
static void Zoom(float share, float seconds = 0) {
    auto camera = CamCtrl::Instance;
    if (!camera) return;
    // A zoom that is still running would otherwise go on changing the size against the new one.
    camera->StopTween();
    if (seconds > 0)
        camera->MoveSize(camera->sizeDefault * share, seconds, Ease::OutSine);
    else
        camera->SetSize(camera->sizeDefault * share);
}

void CutScene_Lv1::Initialize(LevelLadderDown& level) {
    if (auto screen = GameplayScreen::Current()) screen->SetActiveBtnSkip(true);
    // Stored before the scenes start, because ShowLevel uses it without a test.
    levelLadderDown = &level;
    PlayScene();
}

void CutScene_Lv1::PlayScene() {
    object->Show();
    PlayScenes();
}

void CutScene_Lv1::DeactiveScene() {
    scene1_1->Deactive();
    scene1_2->Deactive();
    scene1_3->Deactive();
    scene1_4->Deactive();
}

// Waits for the scene's time, scaled by length, and then blinks. With 0 seconds the loop is passed
// over and only the blink is left, which is what ActionSkipCutScene uses.
Routine CutScene_Lv1::BlinkAfter(float seconds) {
    constexpr double shortest = 0.7;
    const double began = gameTime.now;
    while (gameTime.now < began + seconds * length) {
        co_await EndOfFrame();
        const bool isTouched =
            canBeHurried && input.IsPressed() && !input.Touches().empty();  // not on the button that skips all
        // A touch in the first 0.7 seconds of a wait is ignored, so that one tap does not run
        // through several scenes.
        if (!isTouched || gameTime.now < began + shortest) continue;
        isHurried = true;
        break;
    }
    lightObj->Hide();
    co_await Seconds(0.05);
    lightObj->Show();
    co_await Seconds(length);
}

Routine CutScene_Lv1::PlayScenes() {
    DeactiveScene();
    scene1_1->Action1();
    co_await Seconds(0.2);
    Zoom(0.5f, 3);
    co_await BlinkAfter(5.25f);

    DeactiveScene();
    scene1_2->Action1();
    Zoom(1, 6);
    co_await BlinkAfter(6.5f);

    DeactiveScene();
    scene1_3->Action1();
    co_await BlinkAfter(5);

    // Jumps to half size first, because the slow zoom starts from the present size. The last one
    // has normally ended at full size, and there would be no movement to see.
    Zoom(0.5f);
    Zoom(1, 6);
    DeactiveScene();
    scene1_1->Action2();
    co_await BlinkAfter(7);

    DeactiveScene();
    scene1_4->Action1();
    co_await BlinkAfter(8);
    // isHurried stays set once any wait has been cut short, so a single touch is enough to send
    // the ending through SkipIntro.
    isHurried ? SkipCutScene() : ShowLevel();
}

void CutScene_Lv1::SkipCutScene() {
    if (levelLadderDown) levelLadderDown->SkipIntro();
}

Routine CutScene_Lv1::ActionSkipCutScene() {
    // Keeps the camera still during the blink; ShowLevel then sets it to the default size.
    if (auto camera = CamCtrl::Instance) camera->StopTween();
    co_await BlinkAfter(0);
    ShowLevel();
}

// The common end of the full and the skipped intro. The view, the sound and the scenes are cleared
// before the level appears, and SetActiveLevel comes last because it hides the object on which the
// calling sequence runs.
void CutScene_Lv1::ShowLevel() {
    if (auto screen = GameplayScreen::Current()) screen->SetActiveBtnSkip(false);
    Zoom(1);
    AudioCtrl::Instance().StopSound();
    DeactiveScene();
    // Step lists outlive hiding; a skipped scene must not go on talking over the level.
    for (auto scene : object->GetAllBelow<IntroScene>()) scene->object->Destroy();
    startCutScene = 1;
    levelLadderDown->SetActiveLevel(true);  // hides this object, which ends both sequences
}

COMPONENT(CutScene, Component)
COMPONENT(IntroScene, Component)
COMPONENT(Scene1_1, IntroScene)
COMPONENT(Scene1_2, IntroScene)
COMPONENT(Scene1_3, IntroScene)
COMPONENT(Scene1_4, IntroScene)
COMPONENT(CutScene_Lv1, CutScene)
