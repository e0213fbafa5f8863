// Every unit test meets the same luck, whichever ran before it.
#include <gtest/gtest.h>

#include "engine/base/random.h"

namespace {

class SameLuck : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { SeedRandom(1); }
};
const bool isAdded = (testing::UnitTest::GetInstance()->listeners().Append(new SameLuck), true);

}  // namespace
