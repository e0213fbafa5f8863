/*
 * Loads a settings file with two mistakes in it and then data/services.yaml, checking what is
 * reported and what is applied all the same.
 */
#include "sdk/foundation/service_settings.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "tests/support/world.h"

TEST(ServiceSettings, MistakesNameTheirLineButNoValue) {
    const std::string path = testing::TempDir() + "services.yaml";
    Files::Write(path, "country: VN\ningest_kye: secret\ngame_id: secret\nattribution: campaign.json\n");
    EXPECT_FALSE(Services::Load(path));
    EXPECT_EQ(TakeErrors(), path + ":2: there is no service setting 'ingest_kye'\n" + path +
                                ":3: 'game_id' has a value of the wrong kind\n");
    // A failed load still applies the good lines, and a relative path counts from the settings
    // file's own folder.
    EXPECT_EQ(Services::country.Get(), "VN");
    EXPECT_EQ(Services::PathOf(Services::attribution.Get()), testing::TempDir() + "campaign.json");

    EXPECT_TRUE(Services::Load("data/services.yaml"));
    EXPECT_EQ(Services::country.Get(), "");
}
