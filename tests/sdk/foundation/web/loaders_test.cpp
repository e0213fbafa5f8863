/*
 * Fetches pictures, sprites and files from a local server and checks what is delivered and what
 * ends up in the caches folder under home. Pictures report by their width, which tells the test
 * images apart, and plain files by a status of 1 or -1. Several tests load the same address twice,
 * since the second load shows what the first one left in the cache.
 */
#include "engine/base/encoding.h"
#include "sdk/foundation/web/file_handler.h"
#include "tests/support/web_test.h"

namespace {
struct LoadersTest : WebTest {
    void Load(const std::string& path) {
        ImageLoader::loadImageTexture(server.Url(path), 100, 100, [this](LoadedTexture texture) {
            widths.push_back(texture ? texture->width : 0);
        });
    }
    std::vector<int> widths;
};

TEST(CacheName, IsAlwaysOneFileName) {
    const std::string longStem = "http://a/" + std::string(300, 'x');
    const std::tuple<std::string, DataKind, std::string> cases[] = {
        {"http://a/b.png", DataKind::Image, "aHR0cDovL2EvYg==.png"},
        {"???.js", DataKind::Text, "Pz8_.js"},
        {"a.com/x", DataKind::Image, "YS5jb20veA==.jpg"},
        {"a.b", DataKind::Other, "YS5i.dat"},
        {"a.b/c", DataKind::Text, "YS5iL2M=.txt"},
        {longStem + ".jpeg", DataKind::Image, Sha256Hex(longStem) + ".jpeg"},
    };
    for (auto& [url, kind, name] : cases) EXPECT_EQ(ImageLoader::url2nameData(url, kind), name);
}

TEST_F(LoadersTest, PicturesComeInTurnAndBadOnesAreNeitherDeliveredNorCached) {
    server.Answer("/a", {.body = Png(3)});
    server.Answer("/b", {.body = Png(5)});
    server.Answer("/page", {.body = "<svg width='9' height='9'></svg>"});
    server.Answer("/huge", {.body = Png(5000)});
    server.Answer("/half", {.body = Png(7), .fault = LoopbackServer::Fault::CutShort});
    const Texts paths = {"/a.jpg", "/missing", "/page", "/huge", "/half", "/b"};
    for (auto& path : paths) Load(path);
    // Only the first picture may have been requested by now: the next request waits until the one
    // before it is finished.
    ASSERT_TRUE(server.WaitForRequests(1));
    EXPECT_EQ(Paths(), Texts{"/a.jpg"});
    Wait(0.5);
    EXPECT_EQ(Paths(), paths);
    EXPECT_EQ(widths, (std::vector{3, 5}));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(home + "/caches"), {}), 2);

    server.Stop();
    Load("/a.jpg");
    Wait(0.1);
    EXPECT_EQ(widths.back(), 3);
}

TEST_F(LoadersTest, ABrokenCacheFileIsFetchedAgainAndAnUnwritableCacheStillDelivers) {
    server.Answer("/a", {.body = Png(3)});
    // A picture cut after 30 bytes stands in for a damaged cache file. The first load delivers no
    // texture, recorded as 0, and the second fetches the picture anew.
    FileHandler::writeBytes(DownLoadUtil::CacheFileOf(server.Url("/a"), DataKind::Image), Png(3).substr(0, 30));
    Load("/a");
    Load("/a");
    Wait(0.2);
    EXPECT_EQ(widths, (std::vector{0, 3}));

    std::filesystem::remove_all(home + "/caches");
    Files::Write(home + "/caches", "not a folder");
    Load("/a");
    Wait(0.2);
    EXPECT_EQ(widths, (std::vector{0, 3, 3}));
}

TEST_F(LoadersTest, SpritesComeByNameByAddressAndByUser) {
    // A sprite is measured at 100 pixels to the unit, so 4 pixels are 0.04. Rounding absorbs the
    // float error, and the pointer is used unchecked because "missing" must not call back at all.
    const auto note = [&](std::shared_ptr<Art> art) { widths.push_back(std::lround(art->NaturalSize().x * 100)); };
    server.Answer("/web", {.body = Png(6)});
    server.Answer("/people", {.body = Png(8)});
    Services::profile_picture_address = server.Url("/people");
    ImageLoader::SaveTexture(Bitmap(4, 4), "kept");
    ImageLoader::LoadSprite("missing", 1, 1, note);
    ImageLoader::Instance->LoadSprite("", "kept", 1, 1, note);
    ImageLoader::Instance->LoadSprite(server.Url("/web"), "", 1, 1, note);
    Wait(0.2);
    ImageLoader::loadImageFB("7?x", note, 50, 60);
    Wait(0.2);
    EXPECT_EQ(widths, (std::vector{4, 6, 8}));
    EXPECT_EQ(server.Requests().back().target, "/people/7%3Fx/picture?width=50&height=60");
}

TEST_F(LoadersTest, FilesAreCachedOrReplacedAndAFailureChangesNothing) {
    std::vector<int> results;
    const auto note = [&](int status) { results.push_back(status); };
    const std::string own = home + "/own.bin";
    server.Answer("/list", {.body = "games"});
    server.Answer("/half", {.body = "broken", .fault = LoopbackServer::Fault::CutShort});
    DownLoadUtil::downloadText(server.Url("/list"), "", note);
    DownLoadUtil::downloadImg(server.Url("/missing"), "", note);
    DownLoadUtil::downloadData(server.Url("/list"), own, note);
    // Aims at the same file as the good download before it, so a broken transfer that wrote
    // directly to its target would destroy "games".
    DownLoadUtil::downloadData(server.Url("/half"), own, note);
    DownLoadUtil::downloadData(server.Url("/missing"));
    Wait(0.3);
    EXPECT_EQ(results, (std::vector{1, -1, 1, -1}));
    EXPECT_EQ(FileHandler::readBytes(own), "games");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(home + "/caches"), {}), 1);

    DownLoadUtil::downloadText(server.Url("/list"), "", note);
    EXPECT_EQ(results.size(), 5u) << "a cached file answers at once";
}
}  // namespace
