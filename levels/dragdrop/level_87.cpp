// Level/Level87: A skeleton is rebuilt through a chain of swaps in the ItemBar. The repairs are step lists in the
// scene.
#include "core/level/level_drag_drop.h"
#include "sdk/foundation/sdk_util.h"

namespace DragDrop {

class Level_87 : public LevelDragDrop {
  public:
    Ref<Renderer> realBGRenderer;  // replaces targetCam on phones

    Level_87() {
        secondsAfterWin = 2;
        secondsAfterLose = 1.5f;
    }
    void Initialize() override {
        if (!SdkUtil::isiPad()) targetCam = realBGRenderer;
        LevelDragDrop::Initialize();
    }

    FIELDS(Level_87, realBGRenderer)
    REQUIRED(Level_87, realBGRenderer)
};

}  // namespace DragDrop

COMPONENT(DragDrop::Level_87, DragDrop::LevelDragDrop)
