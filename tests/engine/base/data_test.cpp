/*
 * Parses YAML into Data trees and compares them in a compact written form, then feeds the parser
 * broken, oversized and unreadable input. A failed read yields a value of kind None and logs an
 * error with its place, which ExpectErrors looks for. The file tests first set the folders that
 * Files searches, as these are shared by the whole program.
 */
#include "engine/base/data.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "tests/support/world.h"

namespace {

std::string Shown(const Data& data) {
    // A missing value is written as a word, which tells it from an empty text.
    std::string text = data.kind == Data::None ? "nothing" : data.text;
    for (size_t i = 0; i < data.items.size(); ++i)
        text += (i ? " " : "") + (data.kind == Data::Map ? data.names[i] + "=" : "") + Shown(data.items[i]);
    return data.kind == Data::Map ? "{" + text + "}" : data.kind == Data::List ? "[" + text + "]" : text;
}

TEST(Data, ReadsTreesWithTheirLines) {
    const Data data = Data::Parse("# note\na: [1, 'two']\nb:\n  c: &one {x: ~, y: '~'}\n  d: *one\n", "f.yaml");
    EXPECT_EQ(Shown(data), "{a=[1 two] b={c={x=nothing y=~} d={x=nothing y=~}}}");
    EXPECT_EQ(data["b"]["d"].Where(), "f.yaml:4");
    EXPECT_EQ(data["a"].items[1].Where(), "f.yaml:2");
    EXPECT_EQ(Shown(Data::Parse("", "f.yaml")), "nothing");
}

TEST(Data, SaysWhereAFileIsWrong) {
    struct Case {
        std::string yaml, error;
    };
    std::string laughs = "a0: &a0 ha\n";  // each line holds the one before ten times
    for (int line = 1; line < 12; ++line) {
        const std::string before = "*a" + std::to_string(line - 1) + ",";
        laughs += "a" + std::to_string(line) + ": &a" + std::to_string(line) + " [";
        for (int i = 0; i < 10; ++i) laughs += before;
        laughs += "]\n";
    }
    for (auto& [yaml, error] : {Case{"a: 1\nb: [1,\n", "f.yaml:3: "},
                                {"a: 1\nb: *none\n", "f.yaml:2: there is no anchor 'none'"},
                                {"a:\n  " + std::string(200'000, '['), "f.yaml:2: nested too deeply"},
                                {laughs, "f.yaml:7: the file holds too much"}}) {
        EXPECT_EQ(Data::Parse(yaml, "f.yaml").kind, Data::None) << yaml.substr(0, 50);
        ExpectErrors({error});
    }
    // A repeated key is reported but does not spoil the file: the first value stays.
    EXPECT_EQ(Data::Parse("a: 1\na: 2\n", "f.yaml").Find("a")->text, "1");
    ExpectErrors({"f.yaml:2: 'a' stands here twice"});
}

TEST(Data, AFileThatCannotBeReadIsNotTakenForAnEmptyOne) {
    // On Linux this file can be opened, but reading it from its start fails. /dev/null below reads
    // without error and is truly empty.
    Files::SetDataFolders({"/proc/self"});
    EXPECT_EQ(Data::Load("mem").kind, Data::None);
    ExpectErrors({"/proc/self/mem cannot be read"});
    EXPECT_EQ(Files::Read("/dev/null"), "");
}

TEST(Data, AFileWithASlipLeavesTheOneBeneathItInForce) {
    const std::string shipped = testing::TempDir() + "/shipped", download = testing::TempDir() + "/download";
    Files::Write(shipped + "/texts.yaml", "play: Play");
    // The indented second line makes this no valid YAML, so the shipped file has to answer
    // instead.
    Files::Write(download + "/texts.yaml", "play: Go\n  stop: Halt");
    Files::SetDataFolders({shipped});
    Files::SetOverlayFolders({download});
    EXPECT_EQ(Data::Load("texts.yaml")["play"].text, "Play");
    ExpectErrors({"texts.yaml:2"});
}

TEST(Data, KnowsWhatIsANumber) {
    // A leading zero does not mean octal: 014 is 14, not 12.
    for (auto [text, number] : {std::pair{"014", 14.0}, {"+2.5", 2.5}, {"-1e2", -100.0}})
        EXPECT_EQ(Data::Parse(text, "").Number(), number) << text;
    for (const char* text : {"nan", "inf", "1px", "''"}) EXPECT_FALSE(Data::Parse(text, "").Number()) << text;
}

}  // namespace
