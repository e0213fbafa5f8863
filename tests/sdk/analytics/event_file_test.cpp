/*
 * Writes game events to a temporary file through EventFile, then reads them back as one JSON
 * object per line. It also checks the rule text that picks the levels to report, where a range and
 * a step are joined by a colon.
 */
#include "sdk/analytics/event_file.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/json_decoder.h"

TEST(EventFile, KeepsEveryEventAsALine) {
    std::string path = std::filesystem::temp_directory_path() / ("events_" + std::to_string(getpid()));
    {
        EventFile events(path);
        events.logEvent("play_first");
        events.OnEndGame(false, true, "lose", "", "out \"of\" time\xff");
        // A negative amount is written as a resource_sink of 20. It reaches the file without a
        // call on events, so the object must still be alive here.
        GameRes::AddRes(RES_type::GOLD, -20, "skin", true);
    }
    // Opening the path again appends. This one call writes two lines, af_level and
    // Level_success_0003.
    EventFile(path).logLevelAchieve(3, "1-5:1");
    std::string text = *Files::Read(path);
    std::filesystem::remove(path);
    settings.DeleteAll();

    std::vector<JsonValue> lines;
    for (auto line : Split(text, '\n')) lines.push_back(JsonDecoder::DecodeText(line));
    ASSERT_EQ(lines.size(), 6u) << text;  // the last is empty
    EXPECT_EQ(lines[0]["event"].Text(), "play_first");
    EXPECT_EQ(lines[1]["reason_lose"].Text(), "out \"of\" time\uFFFD");
    EXPECT_EQ(lines[2]["event"].Text(), "resource_sink");
    EXPECT_EQ(lines[2]["resource_amount"].Int(), 20);
    EXPECT_EQ(lines[3]["af_level"].Int(), 3);
    EXPECT_EQ(lines[4]["event"].Text(), "Level_success_0003");
}

TEST(EventFile, ReportsOnlyTheLevelsOfItsRules) {
    // In 10-80:5 the levels 10, 15 and 80 fit the step, 11 and 79 do not, and 85 lies past the
    // end. The broken part in the middle does not spoil its neighbours.
    auto matches = [](int level) { return EventFile::isMatchRules(level, "1-5:1,broken,10-80:5"); };
    for (int level : {1, 2, 5, 10, 15, 80}) EXPECT_TRUE(matches(level)) << level;
    for (int level : {0, 6, 11, 79, 81, 85}) EXPECT_FALSE(matches(level)) << level;
    EXPECT_TRUE(EventFile::isMatchRules(7, "5:-1"));
    EXPECT_FALSE(EventFile::isMatchRules(7, "5:0"));
}
