/*
 * Publishes labelled sets of files on a local server, starts the game against them again and
 * again, and checks which data the game then reads and which requests it made. The map of labels
 * is the server's side: a test edits it, publishes it together with a version number, and calls
 * StartGame. What earlier starts stored on the device remains, so the order of publishing and
 * starting within a test is its scenario.
 */
#include "engine/base/encoding.h"
#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/scene/template.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/web/content_download_manager.h"
#include "tests/support/web_test.h"

namespace {
struct ContentTest : WebTest {
    using Folder = std::map<std::string, std::string>;

    void SetUp() override {
        WebTest::SetUp();
        Services::content_address = server.Url("/");
        labels["winter"] = {{"clips.yaml", "one"}, {"deep/a b.txt", "same"}};
        labels["extra"] = {{"extra.txt", "on demand"}};
    }

    // The flag goes to winter alone. Since extra carries none, it is not fetched at a start but
    // has to be asked for.
    void Publish(int version, const char* flag = "autoDownload") {
        const JsonWriter infos[] = {JsonWriter().Add("label", "winter").Add(flag, true),
                                    JsonWriter().Add("label", "extra")};
        labels["Config"] = {{"Config.json", JsonWriter().Add("version", version).Add("labelInfos", infos).Text()}};
        PublishLabels();
    }

    // The catalog states size and hash of the content held in labels. A test that wants the server
    // to lie must therefore replace the answer after this call, so that the catalog keeps the true
    // values.
    void PublishLabels() {
        JsonWriter listed;
        for (auto& [label, folder] : labels) {
            std::vector<JsonWriter> files;
            for (auto& [name, content] : folder) {
                files.emplace_back().Add("name", name).Add("size", content.size()).Add("sha256", Sha256Hex(content));
                server.Answer("/" + label + "/" + name, {.body = content});
            }
            listed.Add(label, files);
        }
        server.Answer("/catalog.json", {.body = JsonWriter().Add("labels", listed).Text()});
    }

    // Stands for a fresh process. The requests are forgotten so that a test counts those of this
    // start only, and the data folders are set anew before the stored content is mounted over
    // them. OnStarted reports that the start succeeded. With 0 seconds the update is left for the
    // test to step through or interrupt.
    void StartGame(double seconds = 2) {
        Kill();
        server.ForgetRequests();
        Files::SetDataFolders({"data", "build/made"});
        ContentStore::MountForStart();
        ContentStore::OnStarted();
        MutilLanguage::Instance().initRes();
        manager = Instantiate("views/Popup/ContentDownload.yaml", scene.Root())->Get<ContentDownloadManager>();
        Wait(seconds);
    }

    void Download(const std::string& label) {
        manager->DownloadAssetsWithLabel(label, {}, [this](bool ok) { results.push_back(ok); });
    }
    // Gives an empty text for a file that is not found, so the tests can join several contents and
    // still see which one is absent.
    static std::string Content(const char* dataPath) {
        return Files::Read(Files::Find(dataPath).value_or("")).value_or("");
    }

    std::map<std::string, Folder> labels;
    ContentDownloadManager* manager = nullptr;
    std::vector<bool> results;
};

TEST_F(ContentTest, ALabelLiesOverTheDataAndOnlyChangesAreFetched) {
    Publish(1);
    StartGame(0.5);
    EXPECT_EQ(Content("clips.yaml"), "one");
    EXPECT_EQ(Content("extra.txt"), "");
    EXPECT_EQ(manager->downloadText->text, "Komplete");
    EXPECT_TRUE(manager->downloadHolder->IsShown());
    Wait(1);
    EXPECT_FALSE(manager->downloadHolder->IsShown());
    EXPECT_TRUE(manager->isInitialized);

    labels["winter"]["clips.yaml"] = "two";
    // The content has changed but the version has not, so the start stops after reading the
    // configuration. With version 2 only the file whose hash differs is fetched, and forceUpdate
    // fetches both files although neither has changed.
    Publish(1);
    StartGame();
    EXPECT_EQ(Paths(), (Texts{"/catalog.json", "/Config/Config.json"}));
    Publish(2);
    StartGame();
    EXPECT_EQ(Paths(), (Texts{"/catalog.json", "/Config/Config.json", "/winter/clips.yaml"}));
    Publish(3, "forceUpdate");
    StartGame();
    EXPECT_EQ(server.Requests("/winter").size(), 2u);
    manager->DownloadAssetsWithLabel("extra", {}, {});
    Wait(0.5);
    EXPECT_EQ(Content("extra.txt"), "on demand");

    server.Stop();
    StartGame();
    EXPECT_EQ(Content("clips.yaml") + Content("deep/a b.txt"), "twosame");
    Download("winter");
    EXPECT_EQ(results, std::vector{true});
}

TEST_F(ContentTest, ARefusedFileLeavesTheOldContentAndIsTriedAtTheNextStart) {
    Publish(1);
    StartGame();
    labels["winter"]["clips.yaml"] = "two";
    // The catalog promises the 4 bytes "same". These replies fail in turn by hash at the right
    // size, by being too short, by being too long, by status and by a broken connection. The new
    // clips.yaml is good each time but must not show, because a label changes as a whole.
    const LoopbackServer::Reply lies[] = {
        {.body = "evil"},
        {.body = "sam"},
        {.body = "same and more"},
        {.status = 404},
        {.body = "same", .fault = LoopbackServer::Fault::CutShort},
    };
    for (auto& lie : lies) {
        Publish(2, "forceUpdate");
        server.Answer("/winter/deep/a b.txt", lie);
        StartGame();
        EXPECT_EQ(manager->downloadText->text, "Failed");
        EXPECT_EQ(Content("clips.yaml") + Content("deep/a b.txt"), "onesame") << lie.body;
    }
    // Names that could lead out of the label's folder or are not plain relative paths. One of them
    // stops the whole label before any file is requested. The last needs its length given, since
    // the text would otherwise end at the zero byte.
    for (auto& name :
         Texts{"../../../escaped", home + "/escaped", "a/../../b", "a\\b", "", "a//b", std::string("a\0b", 3)}) {
        labels["winter"][name] = "evil";
        Publish(2);
        StartGame();
        labels["winter"].erase(name);
        EXPECT_TRUE(server.Requests("/winter").empty()) << name;
        EXPECT_EQ(Content("clips.yaml"), "one");
    }
    // The version is recorded only after a complete update, which is what makes the next start try
    // again.
    EXPECT_EQ(manager->versionUpdated, 1);

    Publish(2);
    StartGame();
    EXPECT_EQ(Content("clips.yaml"), "two");
    EXPECT_EQ(manager->versionUpdated, 2);
}

TEST_F(ContentTest, ALabelThatCannotBeHadDoesNotFetchTheOthersAgain) {
    const JsonWriter infos[] = {JsonWriter().Add("label", "winter").Add("forceUpdate", true),
                                JsonWriter().Add("label", "missing").Add("autoDownload", true)};
    labels["Config"]["Config.json"] = JsonWriter().Add("version", 1).Add("labelInfos", infos).Text();
    PublishLabels();
    // The first start fetches both files of winter and the second none, although the version stays
    // at -1 because of the label the catalog does not list. What is done is thus remembered for
    // each label apart from the version.
    for (size_t expected : {2u, 0u}) {
        StartGame(4);
        EXPECT_EQ(server.Requests("/winter").size(), expected);
    }
    EXPECT_EQ(manager->versionUpdated, -1);
}

TEST_F(ContentTest, ContentThatKeepsTheGameFromStartingIsLeftOutUntilItIsCorrected) {
    Publish(1);
    StartGame();
    Texts found;
    // These starts mount the content but do not reach OnStarted, as if the game had died on the
    // way. Three such starts still get the content; from the fourth on it is left out until a new
    // version arrives.
    for (int start = 0; start < 5; ++start) {
        Files::SetDataFolders({"data"});
        ContentStore::MountForStart();
        found.push_back(Content("deep/a b.txt"));
    }
    EXPECT_EQ(found, (Texts{"same", "same", "same", "", ""}));
    labels["winter"]["deep/a b.txt"] = "corrected";
    Publish(2);
    StartGame();
    StartGame();
    EXPECT_EQ(Content("deep/a b.txt"), "corrected");
}

TEST_F(ContentTest, AKillInTheMiddleOfAnUpdateLeavesTheOldContent) {
    Publish(1);
    StartGame();
    labels["winter"] = {{"clips.yaml", "two"}, {"later.txt", "new"}};
    Publish(2);
    StartGame(0);
    while (server.Requests("/winter/clips.yaml").empty()) Wait(0.02);
    StartGame(0);
    // The second start interrupts the update, so neither the new clips.yaml nor later.txt may be
    // visible. Once the update is through, the file that the label no longer lists is gone as
    // well.
    EXPECT_EQ(Content("clips.yaml") + Content("later.txt"), "one");
    Wait(2);
    EXPECT_EQ(Content("clips.yaml") + Content("later.txt") + Content("deep/a b.txt"), "twonew");
}

TEST_F(ContentTest, WhatHasArrivedIsNotFetchedAgain) {
    const auto requests = [&](const char* path) { return server.Requests(path).size(); };
    labels["winter"] = {{"a.txt", "one"}, {"deep/a b.txt", "misfit"}, {"moved.txt", "three"}};
    Publish(1);
    // Answers like a server that honours If-Modified-Since: a client that already has the body of
    // this date gets 304 and no body. A corrected file is therefore sent only under a new date.
    const auto answerMisfit = [&](std::string body, std::string date) {
        server.AnswerWith("/winter/deep/a b.txt", [=](const LoopbackServer::Request& request) {
            const auto since = request.headers.find("if-modified-since");
            const bool isUnchanged = since != request.headers.end() && since->second == date;
            return isUnchanged ? LoopbackServer::Reply{.status = 304}
                               : LoopbackServer::Reply{.body = body, .headers = {{"Last-Modified", date}}};
        });
    };
    // A session that ends while the second file is on its way.
    Http::SetPatience(0);
    StartGame(0);
    while (requests("/winter/a.txt") == 0) Wait(0.02);
    server.Hold();
    while (requests("/winter/deep") == 0) Wait(0.02);
    Kill();
    server.Release();
    Http::SetPatience(60);

    answerMisfit("it is longer than the catalog says", "Mon, 28 Dec 2026 12:00:00 GMT");
    // The file a.txt arrived before the session was killed and is not requested again. The first
    // of these starts fetches moved.txt and the later ones reuse it, even though the misfit keeps
    // the whole label from showing.
    for (size_t expected : {1, 0, 0}) {
        StartGame();
        EXPECT_EQ(requests("/winter/a.txt"), 0u);
        EXPECT_EQ(requests("/winter/moved.txt"), expected);
        EXPECT_EQ(Content("a.txt") + Content("moved.txt"), "") << "a label changes whole or not at all";
    }
    answerMisfit("misfit", "Mon, 28 Dec 2026 13:00:00 GMT");
    StartGame();
    EXPECT_EQ(Paths(), (Texts{"/catalog.json", "/Config/Config.json", "/winter/deep/a b.txt"}));
    EXPECT_EQ(Content("a.txt") + Content("deep/a b.txt") + Content("moved.txt"), "onemisfitthree");

    labels["winter"] = {{"a.txt", "one"}, {"elsewhere.txt", "three"}, {"twice.txt", "three"}};
    Publish(2);
    StartGame(0.5);
    EXPECT_FALSE(manager->downloadHolder->IsShown());
    // The content "three" is already on the device under its old name, so both new names are
    // filled without a request.
    EXPECT_TRUE(server.Requests("/winter").empty()) << "only the names are new";
    EXPECT_EQ(Content("elsewhere.txt") + Content("twice.txt") + Content("moved.txt"), "threethree");
}

TEST_F(ContentTest, AConfigurationMayNameNumbersAndSwitchesInTexts) {
    for (auto version : {"\"1\"", "\"2\""}) {
        labels["winter"]["clips.yaml"] = version;
        labels["Config"]["Config.json"] =
            Format(R"({"version": {0}, "labelInfos": [{"label": "winter", "autoDownload": "true"}]})", version);
        PublishLabels();
        StartGame();
        EXPECT_EQ(Content("clips.yaml"), version);
    }
}

TEST_F(ContentTest, EveryWholeVersionThatDiffersCountsAndTheLogNamesEverySlip) {
    const auto publish = [&](std::string config) {
        labels["winter"]["clips.yaml"] = config;
        labels["Config"]["Config.json"] = config;
        PublishLabels();
        testing::internal::CaptureStderr();
        StartGame();
        return testing::internal::GetCapturedStderr();
    };
    // The first two numbers do not fit in 32 bits and differ only in the last digit. After them 3
    // and 0 are smaller, yet must count as new: a version has to differ, not to grow.
    for (auto version : {"202612291030", "202612291031", "3", "0"}) {
        const std::string config =
            Format(R"({"version": {0}, "labelInfos": [{"label": "winter", "autoDownload": true}]})", version);
        EXPECT_EQ(publish(config), "");
        EXPECT_EQ(Content("clips.yaml"), config);
    }
    const std::pair<const char*, const char*> slips[] = {
        {R"({"version": 1.2, "labelInfos": []})", "version"},
        {R"({"version": "1.2", "labelInfos": []})", "version"},
        {R"({"version": "2026-12-29 10:30", "labelInfos": []})", "version"},
        {R"({"labelInfos": []})", "version"},
        {R"({"version": 4, "labelInfo": []})", "labelInfos"},
        {R"({"version": 5, "labelInfos": [{"label": "winter", "autoDownload": "yes"}]})", "autoDownload"},
        {R"({"version": 6, "labelInfos": [{"label": "winter", "autodownload": true}]})", "autodownload"},
    };
    for (auto& [config, named] : slips)
        EXPECT_NE(publish(config).find('"' + std::string(named) + '"'), std::string::npos) << config;
}

TEST_F(ContentTest, WhatTheDeviceHasLostIsFetchedAgainWithoutANewVersion) {
    const std::string folder = Files::Home() + "/content/winter";
    // The first two losses take the label's folder or its manifest, and both files are fetched
    // again. The others cost one request each. The four zero bytes have the same length as "same",
    // so only the content gives the damage away.
    const std::function<void()> losses[] = {
        [&] { std::filesystem::remove_all(folder); },
        [&] { Files::Write(folder + "/manifest.json", "{"); },
        [&] { std::filesystem::remove(Files::Find("deep/a b.txt").value()); },
        [&] { Files::Write(Files::Find("deep/a b.txt").value(), std::string(4, '\0')); },
    };
    for (int version : {1, 2}) {
        Publish(version, version == 1 ? "autoDownload" : "forceUpdate");
        StartGame();
        for (auto& lose : losses) {
            lose();
            StartGame();
            EXPECT_EQ(Content("clips.yaml") + Content("deep/a b.txt"), "onesame") << &lose - losses;
            EXPECT_EQ(server.Requests("/winter").size(), &lose - losses < 2 ? 2u : 1u) << "only what is lost";
        }
    }
}

TEST_F(ContentTest, EveryCallerHearsOfMissingNetworkOrStorage) {
    Publish(1);
    StartGame();
    Http::SimulateReachability(Reachability::None);
    Download("extra");
    Wait(0.5);
    EXPECT_TRUE(results.empty());
    Download("extra");
    // While the notice is open one caller is still held back and the other has been refused at
    // once. Closing the notice answers the remaining one, so neither waits forever.
    EXPECT_EQ(results, std::vector{false});
    manager->noInternetUI->closeBtn->Click();
    EXPECT_EQ(std::exchange(results, {}), (std::vector{false, false}));
    EXPECT_FALSE(manager->noInternetUI->object->IsShown());

    Http::SimulateReachability({});
    // Whatever the storage query asks, the answer is 2. Even as 2 blocks of 2 bytes that is less
    // than the 9 bytes of extra.txt, so the download is refused. Defining the class again without
    // a constructor then covers a query that fails.
    Java::DefineClass("android.os.StatFs").Define(Java::constructor, [](std::string) {
        return JavaObject("android.os.StatFs").DefineOthers([](auto&, auto&) { return JavaValue(int64_t(2)); });
    });
    Download("extra");
    Java::DefineClass("android.os.StatFs");
    Download("extra");
    EXPECT_EQ(results, (std::vector{false, false}));
    EXPECT_FALSE(manager->downloadHolder->IsShown());
}

TEST_F(ContentTest, AnAssetIsDownloadedOnDemandOnce) {
    Publish(1);
    StartGame(0);
    Texts loaded;
    ContentHandle kept;
    const auto note = [&](const ContentHandle& handle) { loaded.push_back((kept = handle)->value_or("nothing")); };
    Wait(2);
    manager->GetSizeDownload("extra.txt", [&](int64_t bytes) { loaded.push_back(std::to_string(bytes)); });
    manager->LoadAsset({"../dev"}, note, false);
    for (auto label : {"extra", "extra", "unknown"})
        manager->LoadAsset({"extra.txt", label, TypeContent::KEY, true}, note, false);
    Wait(3);
    EXPECT_EQ(loaded, (Texts{"9", "nothing", "on demand", "on demand", "nothing"}));
    EXPECT_EQ(server.Requests("/extra").size(), 1u);
    manager->LoadAsset({"extra.txt"}, note, true);
    EXPECT_EQ(loaded.back(), "on demand");
    // With true as the last argument the content is dropped after the callback has returned: the
    // kept handle still exists but holds nothing.
    EXPECT_FALSE(*kept);
}
}  // namespace
