// Counters follow what the player owns, and rewards fly into them.
#include <limits>

#include "engine/base/data.h"
#include "tests/support/game_test.h"
#include "ui/common/money_fx.h"
#include "ui/common/resources_controller.h"

namespace {

class ResourcesTest : public GameTest {
  protected:
    // The scene's root adopts the object, so the reference holds until the scene is cleared.
    template <class T>
    T& Add(const std::string& yaml) {
        return *scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")).Get<T>();
    }
};

TEST_F(ResourcesTest, GoldCountsWhenTheCoinsArrive) {
    auto& gold =
        Add<ResourcesController>("{object: Gold, label: {}, components: [ResourcesController: {coinText: self}]}");
    game->DataController->AddCoin(300, 0, "", nullptr);
    // Calling it twice must do no harm: the text still has to read 300.
    gold.Initialize();
    gold.Initialize();
    auto& text = gold.Get<Label>()->text;
    EXPECT_EQ(text, "300");
    // These land after 1 + 1.5 = 2.5 seconds: 2.4 is too early, and 2.4 + 0.7 = 3.1 leaves time to
    // count up.
    game->DataController->AddCoin(100, 1, "", nullptr);
    Wait(2.4);
    EXPECT_EQ(text, "300") << "they fly for a second and a half after their delay";
    Wait(0.7);
    EXPECT_EQ(text, "400");
    // 400 + 500 makes 900, but that count is not over when 200 is spent. The spending ends it at
    // once, then runs down to 700.
    game->DataController->AddCoin(500, 0, "", nullptr);
    game->DataController->AddCoin(-200, 0, "", nullptr);
    EXPECT_EQ(text, "900") << "a new change ends the count before it";
    Wait(0.25);
    EXPECT_NE(text, "900") << "spending counts at once";
    Wait(0.3);
    EXPECT_EQ(text, "700");
    // 700 plus the largest int would overflow, so the sum has to stop at a limit, which shows as
    // 2B.
    game->DataController->AddCoin(std::numeric_limits<int>::max(), 0, "", nullptr);
    Wait(2.1);
    EXPECT_EQ(text, "2B") << "a purse holds no more";
}

TEST_F(ResourcesTest, EveryRewardLandsOnce) {
    auto& fx = Add<MoneyFx>("{object: Fx, components: [MoneyFx], children: [{object: A}, {object: B}, {object: C}]}");
    Object& counter = scene.Root().AddChild("Counter");
    counter.SetPosition({2, 3});
    int landed = 0, later = 0;
    // Three pictures for three rewards: the first lands between 1.4 and 1.55 seconds, the last by
    // 1.67.
    fx.PlayFx2({-1, -1}, counter, 3, [&] { ++landed; });
    Wait(1.4);
    EXPECT_EQ(landed, 0);
    Wait(0.15);
    EXPECT_EQ(landed, 1);
    Wait(0.12);
    EXPECT_EQ(landed, 3);
    EXPECT_EQ(fx.object->Find("A")->Position(), counter.Position());
    EXPECT_FALSE(fx.object->Find("A")->IsShown());

    // Seven rewards share three pictures. When the next call cuts them off, the callbacks still
    // due run at once, so landed goes from 3 to 3 + 7 = 10 and stays there.
    fx.PlayFx2({}, counter, 7, [&] { ++landed; });
    Wait(0.5);
    fx.PlayFx2({}, counter, 2, [&] { ++later; });
    EXPECT_EQ(landed, 10) << "more than there are pictures, and cut short by the next";
    Wait(2);
    EXPECT_EQ(landed, 10);
    EXPECT_EQ(later, 2);

    fx.PlayFx({-3, 0});
    Wait(0.7);
    for (auto coin : {"A", "B", "C"}) EXPECT_EQ(fx.object->Find(coin)->Position(), counter.Position());
}

TEST_F(ResourcesTest, StarsCountUpWithinASecond) {
    const std::string yaml =
        "{object: Stars, label: {text: '-'}, image: {}, components: [UIResourceStars: {starFillImg: self, starsText: "
        "self}]}";
    auto& stars = Add<UIResourceStars>(yaml);
    Wait(0.5);
    EXPECT_EQ(stars.Get<Image>()->amount, 1) << "without stars there is nothing to wait for";
    EXPECT_EQ(stars.Get<Label>()->text, "-");
    UserData::OnChangeUserStars(120);
    Wait(0.2);
    EXPECT_LT(stars.Get<Image>()->amount, 1);
    Wait(0.9);
    EXPECT_EQ(stars.Get<Label>()->text, "120");
    EXPECT_EQ(stars.Get<Image>()->amount, 1);
}

}  // namespace
