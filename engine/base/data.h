// Authored data: YAML files read into plain trees that remember where each value stands.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Data {
  public:
    enum Kind { None, Text, List, Map };

    Kind kind = None;
    std::string text;                // of a Text
    std::vector<std::string> names;  // of a Map, in authored order
    std::vector<Data> items;         // of a List, or the values of a Map
    std::shared_ptr<const std::string> file;
    int line = 0;

    /// Cached until the data folders change. Errors are logged with file and line; then the file that this one hides
    /// counts, such as the shipped one beneath a download, or else a value of kind None.
    static const Data& Load(std::string_view dataPath);
    /// Frees what Load has kept of a folder; references into those files dangle from then on.
    static void Forget(const std::string& dataFolder);
    static Data Parse(std::string_view yaml, std::string fileName);

    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    const Data* Find(std::string_view name) const;
    /// A value of kind None when it is missing.
    const Data& operator[](std::string_view name) const;

    /// Always decimal, whatever zeros lead; nullopt when the text is no such number.
    std::optional<int> Int() const;
    std::optional<double> Number() const;
    std::optional<bool> Bool() const;

    std::string Where() const;
};
