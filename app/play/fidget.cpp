/*
 * Plays a level with one random finger. Run alternates touches and pauses until the time is up or
 * the level is left, and each pause, even within a drag, goes through Wait. Wait runs the frames
 * and keeps the three counters: one ends the run, the other two throw when the level is stuck. The
 * seed settles the random draws, so their order matters for repeating a run.
 */
#include "app/play/fidget.h"

#include <algorithm>
#include <random>
#include <stdexcept>

#include "app/play/conditions.h"
#include "app/play/names.h"
#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/views/gameplay_screen.h"
#include "engine/graphics/camera.h"
#include "engine/physics/collider.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"
#include "engine/widgets/button.h"

namespace {

constexpr double longestWithoutInput = 75;  // longer than any comic or ending
// Leaves 35 seconds in which taps alone may get the level going before Wait gives up.
constexpr double onlyTapsAfter = 40;        // without input: a comic may be waiting for its button
constexpr double longestStandstill = 5;

class Fingers {
  public:
    Fingers(unsigned seed, const std::function<void(double)>& wait) : random(seed), wait(wait) {}

    void Run(double seconds) {
        while (!IsInLevel()) Wait(0.1);  // it is still loading; Wait gives up in the end
        // The time spent loading is already part of `passed`.
        while (passed < seconds && IsInLevel()) {
            Touch();
            Wait(Chance(0.7f) ? Between(0.02f, 0.3f) : Between(0.5f, 2));
        }
    }

  private:
    static bool IsInLevel() { return DavirGameCtrl::CurrentLevel() && !UICtrl::Instance->GetPopup<PopupUI>(); }

    float Between(float low, float high) { return std::uniform_real_distribution(low, high)(random); }
    bool Chance(float share) { return Between(0, 1) < share; }

    Vector2 Anywhere() { return {Between(0, device.screenSize.x), Between(0, device.screenSize.y)}; }

    /// One of the things that can be touched now, in screen pixels; sometimes any place.
    Vector2 Somewhere() {
        std::vector<Vector2> places;
        scene.Root().Visit(false, [&](const Object& object) {
            auto collider = object.Get<Collider>();
            auto control = object.Get<Control>();
            const bool isWaiting = withoutInput >= onlyTapsAfter;  // for a comic's button, perhaps
            if (!(collider && collider->IsOn() && !isWaiting) && !(control && control->IsUsable())) return;
            const Vector2 place = Camera::Main()->ToScreen(TouchPlace(object));
            if (Rect{{}, device.screenSize}.Contains(place)) places.push_back(place);
        });
        // Without places the first test decides, so the modulo by zero is never reached.
        return places.empty() || Chance(0.15f) ? Anywhere() : places[random() % places.size()];
    }

    static bool IsOnHudButton(Vector2 place) {
        auto hud = GameplayScreen::Current();
        const Vector2 world = Camera::Main()->ToWorld(place);
        return hud && std::ranges::any_of(hud->object->GetAllBelow<Button>(false),
                                          [&](auto button) { return button->Contains(world); });
    }

    void Touch() {
        const Vector2 from = Somewhere();
        if (IsOnHudButton(from)) return;
        input.Press(0, from);
        Wait(Chance(0.1f) ? Between(0.5f, 2) : 0.05);
        Vector2 to = from;
        if (Chance(0.7f) && withoutInput < onlyTapsAfter) {
            input.Move(0, from + Vector2{20, 20});  // a target may open only once its thing is dragged
            Wait(0.05);
            // Chosen only now, so that targets opened by the first small movement are among the
            // places.
            to = Somewhere();
            const int frames = Chance(0.3f) ? 4 : 16;
            for (int i = 1; i <= frames; ++i) {
                // Sets out from `from` again and ends exactly on `to`: in 4 frames from x = 100 to
                // 500 it passes 200, 300 and 400.
                input.Move(0, Mix(from, to, float(i) / float(frames)));
                Wait(Startup::frameSeconds);
            }
        }
        input.Release(0, to);
    }

    void Wait(double seconds) {
        wait(seconds);
        passed += seconds;
        // Input is checked once, after the frames. A wait of 2 seconds that ends without input
        // adds all 2; one that ends with input resets the count.
        withoutInput = Conditions::TakesInput() ? 0 : withoutInput + seconds;
        standstill = gameTime.IsStill() ? standstill + seconds : 0;
        if (withoutInput > longestWithoutInput) throw std::runtime_error("the level takes no input and does not end");
        if (standstill > longestStandstill) throw std::runtime_error("time stands still for " + gameTime.Holders());
    }

    std::mt19937 random;
    // A reference, so the function must outlive this object. In Fidget the object lives for just
    // one statement.
    const std::function<void(double)>& wait;
    double passed = 0, withoutInput = 0, standstill = 0;
};

}  // namespace

void Fidget(double seconds, unsigned seed, const std::function<void(double)>& wait) {
    Fingers(seed, wait).Run(seconds);
}
