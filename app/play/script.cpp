/*
 * Cuts the text of a play into steps and words, and hands the words out by index. ParseScript
 * takes the comment off each line, splits the rest at semicolons and then at blanks. It checks no
 * meaning: a missing word or a bad number throws when an accessor asks for it.
 */
#include "app/play/script.h"

#include <charconv>
#include <cmath>
#include <sstream>
#include <stdexcept>

const std::string& PlayStep::Word(size_t i, const char* what) const {
    if (i >= words.size()) throw std::runtime_error(std::string("missing: ") + what);
    return words[i];
}

double PlayStep::Number(size_t i, const char* what) const {
    auto& word = Word(i, what);
    double value = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    // from_chars stops at the first foreign character, so "3px" fails on `end`; it also reads
    // "inf" and "nan", which isfinite refuses.
    if (error != std::errc{} || end != word.data() + word.size() || !std::isfinite(value))
        throw std::runtime_error("'" + word + "' is no number");
    return value;
}

std::string PlayStep::Rest(size_t i) const {
    std::string rest;
    for (; i < words.size(); ++i) rest += (rest.empty() ? "" : " ") + words[i];
    return rest;
}

std::vector<PlayStep> ParseScript(std::string_view script) {
    std::vector<PlayStep> steps;
    std::istringstream lines{std::string(script)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        // The comment goes before the split, so a semicolon in it begins no step.
        std::istringstream parts(line.substr(0, line.starts_with('#') ? 0 : line.find(" #")));
        for (std::string part; std::getline(parts, part, ';');) {
            PlayStep step;
            std::istringstream words(part);
            for (std::string word, more; words >> word;) {
                while (word.find('(') != word.npos && !word.ends_with(')') && words >> more) word += " " + more;
                step.words.push_back(word);  // "Stop(Level 1)" is one
            }
            step.text = step.Rest(0);
            step.line = number;
            if (!step.words.empty()) steps.push_back(std::move(step));
        }
    }
    return steps;
}
