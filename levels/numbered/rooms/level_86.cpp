// HomeDecor/Level86: The class photo under the sea. The photographer darts in and takes a picture of each finished
// scene.
#include "core/audio/audio_ctrl.h"
#include "levels/numbered/rooms/two_scene_room.h"

namespace {

class Level_86 : public TwoSceneRoom {
  public:
    Ref<Object> photographer;
    Ref<Animator> photographerAnim;  // the flash: hidden, with the state TakePhoto
    Sound::Clip captureSound;

    /// Whoever sits there already loses his smile.
    void Jolt(Ref<TapDragHandler> newcomer) {
        for (auto& one : OpenScene())
            if (one.Get() != newcomer.Get()) one->Slip();
    }

    FIELDS(Level_86, photographer, photographerAnim, captureSound)
    REQUIRED(Level_86, photographer, photographerAnim)
    OPERATIONS(Level_86, Jolt)

  protected:
    Task SwitchScene2() override {
        co_await TakePhoto();
        MoveLocalXTo(*photographer, waitingX, 0.1f);
        co_await SlideToScene2();
    }
    void OnWinning() override { TakePhoto(); }

  private:
    static constexpr float shootingX = -3.42f, waitingX = -8.36f;

    Task TakePhoto() {
        MoveLocalXTo(*photographer, shootingX, 0.5f);
        co_await Seconds(0.5);
        photographerAnim->object->Show();
        photographerAnim->Play("TakePhoto");
        AudioCtrl::Instance().PlayOneShot(captureSound);
        co_await Seconds(0.5);
        photographerAnim->object->Hide();
    }
};

COMPONENT(Level_86, TwoSceneRoom)

}  // namespace
