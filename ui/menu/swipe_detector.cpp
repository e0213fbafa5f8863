/*
 * Follows a press that begins inside swipeArea until its release, and logs the drag if it went
 * mainly sideways.
 */
#include "ui/menu/swipe_detector.h"

#include "engine/base/log.h"
#include "engine/screen/input.h"
#include "ui/menu/ui_screen_main_menu_book.h"

void SwipeDetector::Init(UIScreenMainMenuBook& screen) { uIScreenMainMenuBook = &screen; }

void SwipeDetector::Update() {
    if (input.IsPressed() && swipeArea && swipeArea->Contains(input.PointerInWorld())) {
        isSwiping = true;
        startPos = input.Pointer();
    }
    if (!input.IsReleased() || !std::exchange(isSwiping, false)) return;
    const Vector2 way = input.Pointer() - startPos;
    // Sideways travel must exceed both limits: with a minimum of 100, 120 across and 80 down
    // counts, 120 across and 130 down does not.
    if (std::abs(way.x) <= std::max(minSwipeDistance, std::abs(way.y))) return;
    LogDebug(way.x > 0 ? "swiped right" : "swiped left");
}

COMPONENT(SwipeDetector, Component)
