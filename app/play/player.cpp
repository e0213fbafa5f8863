/*
 * Performs steps given as text and keeps in done those that worked, so that the list can be played
 * again. Do is the centre: all other actions, even waiting and closing popups, are written as
 * steps and go through it. It calls itself to clear popups out of the way before a gesture. When
 * steps are told to the standard error, Told can rebuild the list from that output.
 */
#include "app/play/player.h"

#include <cstdio>
#include <stdexcept>

#include "core/items/pressable.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "ui/gameplay/level_offers.h"

static constexpr std::string_view did = "> ", didNot = "< ";
// Do compares these with the text of a step to know its own answers to the popups. Without that,
// buying time would call TakeMoreTime again without end.
static const std::string buyTime = "tap Confirm", leaveCard = "tap Close";

static UIPopupRevive* Offer() { return UICtrl::Instance->GetPopup<UIPopupRevive>(); }

void Player::Add(const std::string& step) {
    done.push_back(step);
    if (tells == Tells::EachStep) std::fprintf(stderr, "%s%s\n", did.data(), step.c_str());
}

// A step is told before it is tried and taken back by a "< " line if it fails: "> tap A", "> tap
// B", "< " leaves only "tap A".
Steps Player::Told(std::string_view lastWords) {
    Steps steps;
    for (auto line : Split(lastWords, '\n'))
        if (line.starts_with(did))
            steps.emplace_back(line.substr(did.size()));
        else if (line.starts_with(didNot) && !steps.empty())
            steps.pop_back();
    return steps;
}

bool Player::IsTold(std::string_view line) { return line.starts_with(did) || line.starts_with(didNot); }

bool Player::Do(const std::string& steps) {
    for (auto& step : ParseScript(steps)) {
        // Kept from before the step, to know after a failure whether this step has put the finger
        // down.
        const bool wasFingerDown = play.IsFingerDown();
        if (Gestures::IsGesture(step) && !wasFingerDown && step.text != buyTime) TakeMoreTime();
        // Whoever taps on would hit the button of an ad, which never ends in a copy of the game.
        if (Gestures::IsGesture(step) && step.text != leaveCard && UICtrl::Instance->GetPopup<UIPopupSkipLevel>())
            Do(leaveCard + "; wait 0.5");
        try {
            Add(step.text);
            auto offer = step.text == buyTime ? Offer() : nullptr;
            if (offer)
                offer->Revive();  // no ad pays in a copy of the game
            else
                play.RunStep(step);
        } catch (const std::exception&) {
            // What did not work must not stay in the list. But a drag without its target has still
            // touched the thing: "drag Key to Lock" is then remembered as "press Key" and
            // "release".
            done.pop_back();
            if (tells == Tells::EachStep) std::fprintf(stderr, "%s\n", didNot.data());
            if (!play.IsFingerDown()) return false;
            // The finger is on the thing, and has nowhere to go.
            if (!wasFingerDown) Add("press " + step.words[1]);
            LetGo();
            return false;
        }
    }
    return true;
}

void Player::LetGo() {
    if (scene.IsPaused()) Do("resume");
    if (play.IsFingerDown()) Do("release");
}

// The time is rounded to hundredths before it is waited, so what is done and what is remembered
// are the same.
void Player::Wait(double seconds) { Do(Format("wait {0:0.00}", seconds)); }

bool Player::AwaitTurn() {
    // In game seconds, of which only the waits of this loop count. Buttons and held-up things are
    // considered from 4.25 on, after 17 waits, so that a scene which soon goes on by itself is
    // left alone.
    constexpr double longest = 75, patience = 4, step = 0.25;
    for (double waited = 0; waited < longest && !IsOver(); waited += step) {
        ClosePopup();
        if (Conditions::TakesInput() || (waited > patience && !ButtonsInReach().empty())) return true;
        if (auto held = waited > patience ? HeldUp() : nullptr) Do("rub " + NameOf(*held->object));
        Wait(step);
    }
    return false;
}

void Player::ClosePopup() {
    TakeMoreTime();
    if (UICtrl::Instance->GetPopup<PopupUI>()) Do(leaveCard + "; wait 0.5");  // a thing lay behind one of the buttons
}

void Player::TakeMoreTime() {
    if (Offer()) Do("wait 1; " + buyTime + "; wait 1");
}

// "wait 0.50", "wait 0.25", "tap Door" becomes "wait 0.75", "tap Door". The sum is itself a wait,
// so longer runs shrink to one too. "wait for input" holds no number and stays as it is.
Steps Merged(const Steps& steps) {
    Steps merged;
    for (auto& step : steps) {
        auto seconds = [](const std::string& text) {
            return text.starts_with("wait ") ? ParseNumber<float>(text.substr(5)) : std::nullopt;
        };
        auto now = seconds(step), before = merged.empty() ? std::nullopt : seconds(merged.back());
        if (now && before)
            merged.back() = Format("wait {0:0.00}", *now + *before);
        else
            merged.push_back(step);
    }
    return merged;
}
