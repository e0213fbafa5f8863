// The text of a scripted play, split into steps and words.
#pragma once

#include <string>
#include <string_view>
#include <vector>

/// One step, such as "drag Key to Lock". The accessors throw a message for the play's author; `what` names the word.
struct PlayStep {
    std::string text;
    std::vector<std::string> words;
    int line = 0;

    bool Has(size_t i, std::string_view word) const { return i < words.size() && words[i] == word; }
    const std::string& Word(size_t i, const char* what) const;
    double Number(size_t i, const char* what) const;
    double NumberOr(size_t i, double otherwise) const { return i < words.size() ? Number(i, "") : otherwise; }
    /// The words from this one to the end, joined by blanks.
    std::string Rest(size_t i) const;
};

/// Steps are separated by line breaks or ";". A "#" at the start of a word begins a comment.
std::vector<PlayStep> ParseScript(std::string_view script);
