/*
 * Checks the calls that reach outside the process: handing a link to the desktop, reading the
 * locale and free memory, and running a function in a copy of the process.
 */
#include "engine/platform/system.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/base/files.h"

TEST(SystemTest, LinksGoToTheDesktopsOpenerAsTheyAre) {
    const auto folder = std::filesystem::temp_directory_path() / ("desktop_" + std::to_string(getpid()));
    const std::string before = std::getenv("PATH"), opened = folder / "opened";
    Files::Write(folder / "xdg-open",
                 "#!/bin/sh\nprintf %s \"$1\" >" + opened + ".new; mv " + opened + ".new " + opened);
    setenv("PATH", folder.c_str(), 1);
    EXPECT_FALSE(System::OpenWithDesktop("https://example.org")) << "it may not be run";
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    // The old PATH stays behind the folder because the script itself needs mv. The address holds
    // characters that a shell would expand or split on, so it must arrive without passing through
    // one.
    setenv("PATH", (folder.string() + ":" + before).c_str(), 1);
    const std::string address = "https://example.org/?a=$(b)&c='d'";
    EXPECT_TRUE(System::OpenWithDesktop(address));
    for (int tries = 0; tries < 500 && !std::filesystem::exists(opened); ++tries) usleep(10000);
    EXPECT_EQ(Files::Read(opened), address);
    setenv("PATH", before.c_str(), 1);
    std::filesystem::remove_all(folder);
}

TEST(SystemTest, TheSystemTellsItsLanguage) {
    setenv("LANG", "pt_BR.UTF-8", 1);
    unsetenv("LANGUAGE");
    const System::Locale locale = System::UserLocale();
    EXPECT_EQ(locale.language + locale.country, "ptBR");
    EXPECT_GT(System::FreeMemoryMegabytes(), 0);
}

TEST(SystemTest, ACopyThatBreaksDownLeavesItsLastWords) {
    std::string lastWords;
    auto breakDown = []() -> std::string {
        std::fputs("tap Hat\n", stderr);
        std::_Exit(3);
    };
    EXPECT_EQ(System::InCopy(breakDown, &lastWords), std::nullopt);
    EXPECT_TRUE(lastWords.starts_with("tap Hat\n")) << lastWords;

    // The increment happens in the copy's memory, so the variable here stays 0.
    int felt = 0;
    EXPECT_EQ(System::InCopy([&] { return ++felt, "well"; }), "well");
    EXPECT_EQ(felt, 0);
}
