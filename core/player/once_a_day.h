// What is given once a day: once for each date that is later than all before. A clock that is set to and fro gives
// nothing twice, and one that was wrong bars none of the days to come.
#pragma once

#include <vector>

class OnceADay {
  public:
    /// Under this key the day of the month is stored when it was taken last, and beside it the dates that count.
    explicit constexpr OnceADay(const char* key) : key(key) {}

    bool IsDue() const;
    void Take() const;

  private:
    std::vector<int> Taken() const;
    void Store(std::vector<int> taken) const;

    const char* const key;
};
