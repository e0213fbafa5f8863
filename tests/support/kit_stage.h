// A small scene that kit tests act on, with a screen over it that only writes down what it is told.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/staged_level.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/graphics/picture.h"
#include "engine/physics/collider.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/foundation/mutil_language.h"
#include "tests/support/tone.h"
#include "tests/support/world.h"

/// Writes down what levels and items ask of the screen.
class HeardScreen : public GameplayScreen {
  public:
    // Entries stand in call order, joined by commas. Look("screen") hands the text out and empties
    // it, so a test sees only what was asked since its last look.
    std::string heard;
    std::vector<Rect> panels;

    void UpdateProgress(int current, int max) override { Hear("progress {0}/{1}", current, max); }
    void SetTitle(const std::string& key) override { Hear("title {0}", key); }
    void AddTime(float) override {}
    void SetClockPause(bool) override {}
    void ShowToast(const std::string& key, float) override { Hear("toast {0}", key); }
    void ShowToastText(const std::string& text, float) override { Hear("toast {0}", text); }
    void ReloadToast() override {}
    void HideToast() override { Hear("no toast"); }
    std::vector<Rect> Panels() const override { return panels; }
    void LockInteract(bool) override {}
    void GetTimeStar(float, float) override {}
    void SetActivateClock(bool) override {}
    void SetClockTime(float) override {}
    int CheckStar() const override { return 2; }
    void ShowResult(bool) override {}
    void HideResult() override {}
    void Refresh() override {}
    void UpdateHint() override {}
    void SetActiveShowHintsPopup(bool) override {}
    void ShowHintButton() override { Hear("hint button"); }
    void HideHintButton() override { Hear("no hint button"); }
    void SetActiveBtnSkip(bool) override {}
    void ActiveProgressBar(bool shown) override { Hear("bar {0}", int(shown)); }
    void ActiveProgressText(bool shown) override { Hear("text {0}", int(shown)); }
    void SetProgressText(const std::string& text) override { Hear("text {0}", text); }
    Object* ProgressBarParent() override { return object; }
    void ShowHintRecommendation() override {}
    void ActiveHandMoveTut(const Object& from, const Object& to, Vector2) override {
        Hear("hand {0} {1}", from.name, to.name);
    }
    void ActiveHandTapTut(const Object& place) override { Hear("hand {0}", place.name); }
    void DeactiveHandTut() override { Hear("no hand"); }
    bool isActiveHandTut() const override { return false; }
    void AddCountItemFind(int count) override { Hear("find {0}", count); }
    void AddCountItemFind(const std::vector<std::shared_ptr<Art>>& art) override { Hear("find {0} art", art.size()); }
    void ClearItemFind() override {}
    void AddCountItemDrag(const std::vector<ContentItemDrag>&) override {}
    void AddCountItemDrop(const std::vector<ContentItemDrop>&) override {}
    void DeactiveDrags(const std::vector<int>&) override {}
    Hint* GetHint() override { return nullptr; }
    std::vector<Hint*> GetListHints() override { return {}; }
    void SpawnFxFindItem(Vector2, std::shared_ptr<Art>) override { Hear("found"); }
    void SpawnFxCollectFindItem(Vector2, std::shared_ptr<Art>, int id) override { Hear("collected {0}", id); }
    void SpawnFxToProgressBar(Vector2, float) override {}
    // Calls onDone before returning, so what follows the dragging happens within the caller's own
    // call. It must hold a function, since calling an empty one throws.
    void ActiveDraggableAndDroppable(std::function<void()> onDone) override { Hear("dragging"), onDone(); }
    void DeactivateDraggableAndDroppable() override { Hear("no dragging"); }

  private:
    template <class... Values>
    void Hear(const char* text, const Values&... values) {
        // The comma goes before every entry but the first: after "hint button", Hear("find {0}",
        // 3) leaves "hint button, find 3".
        heard += (heard.empty() ? "" : ", ") + Format(text, values...);
    }
};

// Sets up the shared scene, clock and data folder anew for each test. The helpers are mostly
// static because they act on those globals; a test builds things from YAML, touches them by name,
// lets frames pass and compares the words from Look.
class KitStage : public testing::Test {
  protected:
    KitStage() {
        // The folder already has its value here, though it is declared further down, because
        // member initializers run before the constructor's body.
        Files::SetDataFolders({folder});
        for (auto name : {"pop", "splash", "correct"}) Files::Write(folder + "/sounds/" + name + ".wav", Tone(1));
        for (auto name : {"cup", "pot", "hat"}) Files::Write(folder + "/art/" + name + ".svg", Svg());
        // The texts with a placeholder are quoted because a bare brace would open a nested map in
        // YAML.
        Files::Write(folder + "/stage/texts.yaml",
                     "{careful: Careful!, hm: Hm., wait: Please wait for me!, level_38_weight: \"{0} kg\", "
                     "level_41_speed: \"{0} km/h\"}");
        MutilLanguage::Instance().UseTextsOf("stage");
        device.UseSteppedClock(0);
        device.screenSize = {1000, 1000};
        scene.Root().AddChild("Camera").Add<Camera>();
        AudioCtrl::Instance().StopMusic();

        auto& game = scene.Root().AddChild("Game");
        auto& control = game.Add<DavirGameCtrl>();
        // The controller is disabled here; AskFor calls its Update by hand.
        control.SetEnabled(false);
        control.UIController = &game.Add<UICtrl>();
        control.LevelCtrl = &game.Add<LevelController>();
        screen = &game.Add<HeardScreen>();
        control.UIController->AddCurScreen(screen);
    }
    /// How the game's things move when they are touched.
    void TakeGameMotions() {
        // The stage's own folder is the only data folder set above, so the game's files are copied
        // into it under the same names.
        for (std::string file : {"/clips.yaml", "/touch.yaml"})
            Files::Write(folder + file, Files::Read("data" + file).value());
    }
    // The world is reset while the files it was built from still exist; the folder goes last.
    ~KitStage() override {
        ResetWorld();
        std::filesystem::remove_all(folder);
    }

    Object& Build(const std::string& yaml) {
        return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""));
    }
    /// Builds a level, and begins it.
    StagedLevel& Play(const std::string& yaml, float seconds = 0.1f) {
        // The outermost object of the YAML must itself carry the StagedLevel.
        auto& level = *Build(yaml).Get<StagedLevel>();
        level.Initialize();
        level.TryToBegin();
        Pass(seconds);
        return level;
    }
    // Runs whole frames and rounds up: 0.1 seconds make 6 frames, 0.11 make 7, and zero makes
    // none.
    static void Pass(float seconds) {
        constexpr double frame = 1 / 60.0;
        // The tolerance absorbs rounding. 20 frames given as a float are slightly more than 20/60
        // seconds, and a comparison with zero would run a 21st.
        for (double left = seconds; left > 1e-4; left -= frame) {
            // The clock moves first, so that the scene's frame already sees the new time.
            device.Step(frame);
            scene.Frame(frame);
        }
    }

    // A misspelt name ends the test with a message that contains it, instead of a null
    // dereference.
    static Object& Thing(std::string_view name) {
        auto found = scene.Root().FindBelow(name);
        if (!found) throw std::runtime_error("there is no '" + std::string(name) + "' on the stage");
        return *found;
    }

    // Touch

    static void Press(std::string_view thing) { Point(&Input::Press, Thing(thing).Position(), 2); }
    // The position is looked up again after the press, so the finger lifts where the thing is by
    // then, even if the press moved it.
    static void Tap(std::string_view thing) {
        Press(thing);
        Point(&Input::Release, Thing(thing).Position(), 2);
    }
    // The way is measured from where the thing stood before the press. The finger jumps there in
    // one event and rests for 20 frames before it lifts, which gives followers time to catch up.
    static void Swipe(std::string_view thing, Vector2 way) {
        Vector2 from = Thing(thing).Position();
        Press(thing);
        Point(&Input::Move, from + way, 20);
        Point(&Input::Release, from + way, 3);
    }
    // With the thing at (1, 2) and the target at (4, 6) the way is (3, 4), so the finger ends on
    // the target's position from before the press.
    static void Drag(std::string_view thing, std::string_view target) {
        Swipe(thing, Thing(target).Position() - Thing(thing).Position());
    }
    // Takes a place in the scene and converts it for the input, which needs the camera that the
    // constructor added. The frames run after the event.
    static void Point(void (Input::*event)(int, Vector2), Vector2 place, int frames) {
        (input.*event)(0, Camera::Main()->ToScreen(place));
        Pass(float(frames) / 60);
    }

    /// Asks the game for help that the level shows in its scene.
    static void AskFor(bool DavirGameCtrl::* help, Level& level) {
        // The level is current only during this one Update. The flag must be down afterwards,
        // which shows that the controller has taken the request.
        auto& game = *DavirGameCtrl::Instance;
        game.*help = true;
        game.LevelCtrl->currentLevel = &level;
        game.Update();
        game.LevelCtrl->currentLevel = nullptr;
        EXPECT_FALSE(game.*help);
    }

    // What there is to see, as one word: "Cup.at", "Cup.shown", ...

    std::string Look(std::string_view what) const {
        // These two words name no thing and have no dot, so they are answered before the text is
        // split.
        if (what == "screen") return std::exchange(screen->heard, "");
        if (what == "sounds") return Join(Sound::Playing());
        // The last dot splits, so a thing's name may contain dots. Without a dot npos + 1 is 0 and
        // both halves are the whole text: "Cup" finds the cup and then reaches the exception at
        // the end.
        auto dot = what.rfind('.');
        auto& thing = Thing(what.substr(0, dot));
        // Each of these is used only by the values that need it: "art" needs an ArtRenderer,
        // "plays" a Skeleton.
        auto picture = thing.Get<ArtRenderer>();
        auto renderer = thing.Get<Renderer>();
        auto figure = thing.Get<Skeleton>();
        auto value = what.substr(dot + 1);
        if (value == "shown") return thing.IsShown() ? "yes" : "no";
        if (value == "at") return Write(thing.Position());
        // This is the thing's own scale, while "size" includes its parents: 0.5 inside a parent
        // scaled by 2 has the size 1.
        if (value == "scale") return Write(thing.LocalScale());
        if (value == "size") return Write(thing.WorldScale());
        if (value == "angle") return Format("{0:0}", thing.Angle());
        if (value == "parent") return thing.Parent()->name;
        if (value == "touchable") return thing.Get<Collider>()->IsEnabled() ? "yes" : "no";
        if (value == "art") return NameOf(picture->art);
        // Red and alpha only; a change of green or blue does not show here.
        if (value == "color") return Format("{0:0.0} {1:0.0}", renderer->GetColor().r, renderer->GetColor().a);
        if (value == "order") return Format("{0}", renderer->Order());
        if (value == "mask") return Format("{0}", int(renderer->maskInteraction));
        if (value == "revealed") return Format("{0:0.0}", thing.Get<Picture>()->revealed);
        if (value == "plays") return std::string(figure->Body().Playing());
        if (value == "loops") return figure->Body().IsLooping() ? "yes" : "no";
        if (value == "skin") return figure->Body().GetSkin().name;
        if (value == "speed") return Format("{0:0.0}", figure->Body().timeScale);
        if (value == "state") return std::string(thing.Get<Animator>()->Current());
        throw std::runtime_error("nobody knows how to look at " + std::string(what));
    }

    // The process number keeps test programs that run side by side out of each other's files.
    std::string folder = testing::TempDir() + "kit_stage_" + std::to_string(getpid());
    // Owned by the "Game" object in the scene, not by the fixture.
    HeardScreen* screen = nullptr;

  private:
    static std::string Write(Vector2 value) { return Format("{0:0.0} {1:0.0}", value.x, value.y); }
    static std::string Join(const std::vector<std::string>& words) {
        std::string all;
        for (auto& word : words) all += (all.empty() ? "" : " ") + word;
        return all;
    }
    // Compares the shared pointers, not the drawings: the three files have the same content, so
    // only identity tells a cup from a pot.
    static std::string NameOf(const std::shared_ptr<Art>& art) {
        for (auto name : {"cup", "pot", "hat"})
            if (Art::Find(name) == art) return name;
        return art ? "another" : "none";
    }
    static const char* Svg() { return R"(<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"/>)"; }
};
