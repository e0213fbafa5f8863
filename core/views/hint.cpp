/*
 * Tracks which hints are passed, puts their keys in natural order and shows final messages.
 * Sorting cuts both keys into runs of digits and non-digits and compares them pair by pair until
 * one differs.
 */
#include "core/views/hint.h"

#include <algorithm>
#include <charconv>

#include "core/views/gameplay_screen.h"
#include "core/views/ui_ctrl.h"
#include "sdk/foundation/mutil_language.h"

void Hint::SetIsPassed(bool passed) {
    IsPassed = passed;
    // The mark is set before the key is tested, so a hint passed without a key stays silent even
    // if it gets one later.
    if (passed && !std::exchange(wasPassed, true) && !MultiLangKey.empty()) OnPassed(MultiLangKey);
}

Hint* Hint::FirstOpen(const std::vector<Hint*>& hints) {
    auto open = std::ranges::find(hints, false, &Hint::IsPassed);
    return open == hints.end() ? nullptr : *open;
}

static std::string_view TakeRun(std::string_view& text) {
    auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    // Starting at 1 takes at least one character, so the caller's loop ends; the text must not be
    // empty.
    size_t length = 1;
    while (length < text.size() && isDigit(text[length]) == isDigit(text[0])) ++length;
    auto run = text.substr(0, length);
    text.remove_prefix(length);
    return run;
}

static bool ReadsAsNumber(std::string_view run, int& number) {
    auto [end, error] = std::from_chars(run.data(), run.data() + run.size(), number);
    return error == std::errc{} && end == run.data() + run.size();
}

int HintSort::Compare(std::string_view key1, std::string_view key2) {
    while (!key1.empty() && !key2.empty()) {
        auto run1 = TakeRun(key1), run2 = TakeRun(key2);
        int number1 = 0, number2 = 0;
        // Digits too long for an int fail to read, and the pair is compared as text.
        bool areNumbers = ReadsAsNumber(run1, number1) && ReadsAsNumber(run2, number2);
        // For "step_2" and "step_10" the first runs are equal, then 2 < 10 gives -1. "02" and "2"
        // count as equal.
        int order = areNumbers ? (number1 > number2) - (number1 < number2) : run1.compare(run2);
        if (order) return order;
    }
    // When one key is the beginning of the other, the shorter comes first.
    return int(!key1.empty()) - int(!key2.empty());
}

bool HintSort::IsBefore(const Hint& a, const Hint& b) {
    if (a.MultiLangKey.empty() || b.MultiLangKey.empty()) return !a.MultiLangKey.empty() && b.MultiLangKey.empty();
    return Compare(a.MultiLangKey, b.MultiLangKey) < 0;
}

std::string FinalMessage::GetContentMulti() const {
    return MultiLangKey.empty() ? DemoValue : MutilLanguage::getStringWithKeyNormal(MultiLangKey);
}
std::string FinalMessage::GetContentDefault() const {
    return MultiLangKey.empty() ? std::string() : MutilLanguage::getStringDefaultWithKeyNormal(MultiLangKey);
}

void FinalMessage::Toast(float seconds) const {
    auto screen = UICtrl::Instance ? UICtrl::Instance->GetScreen<GameplayScreen>() : nullptr;
    if (!screen || GetContentMulti().empty()) return;
    MultiLangKey.empty() ? screen->ShowToastText(DemoValue, seconds) : screen->ShowToast(MultiLangKey, seconds);
}
