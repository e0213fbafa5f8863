// For messages about mistyped names: what was probably meant.
//
//     "there is no sound '" + name + "'" + Nearest(name).Among(sounds).Question()
#pragma once

#include <cstddef>
#include <initializer_list>
#include <string>
#include <string_view>
#include <tuple>

class Nearest {
  public:
    explicit Nearest(std::string_view mistyped);

    /// Of a name with parts, such as `Item::ItemDrag` or `Level/Level52`, the last alone may have been meant.
    Nearest& Offer(std::string_view name);
    /// A list of names, or a map by name.
    template <class Names>
    Nearest& Among(const Names& names) {
        for (auto& one : names)
            if constexpr (requires { one.first; })
                Offer(one.first);
            else
                Offer(one);
        return *this;
    }
    /// The files of a data folder and those below it, by their names without ending.
    Nearest& AmongFiles(std::string_view dataFolder, std::initializer_list<std::string_view> endings);

    /// ". Did you mean 'Cup'?", or nothing where no name comes near.
    std::string Question() const;

  private:
    std::string_view mistyped;
    std::string best;
    size_t mistakes;                             // of the best, or one more than are believed
    std::tuple<bool, size_t, size_t> agreement;  // of the best: decides between equals
};
