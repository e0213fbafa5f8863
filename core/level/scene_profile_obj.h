// A panel that introduces a character: a name, and six lines that are typed out.
#pragma once

#include "core/level/cut_scene_controller.h"
#include "engine/widgets/label.h"

class SceneProfileObj : public SceneObj {
  public:
    std::string charName;  // "Anna": Height_Anna, Career_Anna, ... are the texts about her
    Ref<Label> charNameText, desText;
    float durationPerText = 1.5f;

    void Setup() override;
    Task ActionScene(float timeAction) override;
    void CancelTween();
    void OnDisable() override { CancelTween(); }

    FIELDS(SceneProfileObj, charName, charNameText, desText, durationPerText)

  private:
    std::string GenDesText() const;
};
