/*
 * Checks the keys and generators that help to author a fill picture. GenObject lays out the cells,
 * GenCat picks some and reports them only in the debug log, and two keys run the fill of the Model
 * forwards and back.
 */
#include "levels/events/fill_pictures.h"

#include <sstream>
#include <string>

#include "tests/support/kit_stage.h"

namespace {

using FillPicturesTest = KitStage;

TEST_F(FillPicturesTest, TheAuthoringAidsLayOutAFieldAndPreviewItsFill) {
    auto& grid = *Build(R"(
object: Field
components: [GenItem: {objctPool: Model, content: Cells, spriteNormal: [cup, pot]}]
children:
  - {object: Model, picture: hat, components: [FillColor: {spriteRenderer: Model}]}
  - {object: Cells}
)")
                      .Get<GenItem>();
    grid.GenObject();
    // The second call must replace the first field: the counts below are for one field, 147 cells
    // of which 119 are special.
    grid.GenObject();
    Pass(0.1f);
    ASSERT_EQ(Thing("Cells").Children().size(), 7u * 10 + 7u * 11);
    ASSERT_EQ(grid.idCatSpecial.size(), 7u * 8 + 7u * 9);
    auto& last = *grid.spriteRenderers.back();
    EXPECT_NEAR(last.object->Position().x, 6.55f, 1e-4);
    EXPECT_NEAR(last.object->Position().y, -8.3f, 1e-4);
    EXPECT_TRUE(last.Get<ItemSetup>()->isBG);
    EXPECT_EQ(last.Get<ItemSetup>()->spriteRenderer->Order(), 27);

    std::string logged;
    ShowDebugLog(true);
    ListenToLog([&](LogLevel, std::string_view text) { logged = text; });
    grid.GenCat();
    ListenToLog({});
    ShowDebugLog(false);
    // The chosen cell indices follow the colon in the log. The twelve cells get orders 0, 2, 4 and
    // so on up to 22.
    std::istringstream chosen(logged.substr(logged.find(':') + 1));
    int row = 0;
    for (size_t cell; chosen >> cell; ++row) {
        EXPECT_EQ(grid.spriteRenderers.at(cell)->Order(), 2 * row);
        EXPECT_FALSE(grid.spriteRenderers.at(cell)->Get<ItemSetup>()->isBG);
    }
    EXPECT_EQ(row, 12);

    EXPECT_EQ(Look("Model.revealed"), "0.0");
    input.Key("a", true);
    Pass(1);
    EXPECT_EQ(Look("Model.revealed"), "1.0");
    input.Key("s", true);
    Pass(0.25f);
    EXPECT_EQ(Look("Model.revealed"), "0.5");
}

}  // namespace
