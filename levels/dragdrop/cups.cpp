/*
 * Runs two cup animations: a tip that shows water at its end, and a rattle with a camera zoom.
 */
#include "levels/dragdrop/cups.h"

#include "core/audio/audio_ctrl.h"
#include "core/scenery/cam_ctrl.h"

namespace DragDrop {

void PourFrom(Object& cup, Object& water, Sound::Clip sound, std::function<void()> onPouring) {
    cup.Show();
    // `water` is held by reference and must outlive the turn.
    TurnTo(cup, 90, 0.15f).OnDone(&water, [&water, sound, onPouring] {
        AudioCtrl::Instance().PlayOneShot(sound);
        water.Show();
        if (onPouring) onPouring();
    });
}

Tween ZoomOnShakingCup(Object& cup, float zoom, Vector2 centre) {
    if (auto camera = CamCtrl::Instance) {
        // A zoom of 2 goes to half the default size.
        camera->MoveSize(camera->sizeDefault / zoom, 3, Ease::OutSine);
        camera->MoveCam(centre, 3, Ease::OutSine);
    }
    return ShakeAngle(cup, 30, 10, 50, 50);
}

}  // namespace DragDrop
