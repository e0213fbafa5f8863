/*
 * Exercises the ad placement tables and the adapter base class on their own, with no coordinator.
 * Text entries of the form name,index,ids fill a table, Describe flattens it into one line for
 * comparison, and the other tests work on single records or on an adapter's lookups. Stored ids
 * pass from one adapter object to another.
 */
#include <gtest/gtest.h>

#include "engine/platform/device.h"
#include "sdk/ads/networks/ads_base.h"

namespace {

struct PlainAdapter : AdsBase {
    std::string getname() const override { return "plain"; }
    void AdsAwake() override {}
    void InitAds() override {}
};

// Ids come out in list order, so the expected strings check the order of the units as well as
// their presence.
std::string Describe(const PlacementTable<AdPlacementFull>& table) {
    std::string text;
    for (auto& record : table) {
        text += record->placement + "=" + std::to_string(record->adECPM.idxHighPriority);
        for (auto& unit : record->adECPM.list) text += " " + unit.adsId;
        text += ";";
    }
    return text;
}

TEST(AdPlacement, EntriesAreReadAndMalformedOnesChangeNothing) {
    // In the first entry the name ab and the empty one are dropped, and so are the empty id, the
    // three-letter BBB and the second AAAA; both full names get the same list. The next two add
    // nothing yet count as accepted, whereas an index that is no number is refused.
    const struct {
        const char *entry, *table;
        bool isAccepted = true;
    } cases[] = {
        {"full_a;ab;;full_b,0,AAAA;;BBB;AAAA;CCCC", "full_a=0 AAAA CCCC;full_b=0 AAAA CCCC;"},
        {"full_a,AAAAAA", ""},
        {"full_a,-1,AAAAA", ""},
        {"full_a,high,AAAAAA", "", false},
    };
    for (auto& [entry, expected, isAccepted] : cases) {
        PlacementTable<AdPlacementFull> table;
        EXPECT_EQ(table.addAdPlacement(entry, false), isAccepted) << entry;
        EXPECT_EQ(Describe(table), expected) << entry;
    }
}

TEST(AdPlacement, ReplacedIdsGoFirstAndKeepTheirAds) {
    PlacementTable<AdPlacementFull> table;
    table.addAdPlacement("full_a,-1,AAAA;BBBB;CCCC", false);
    AdPlacementFull& record = *table.find("full_a");
    record.setStateAd4Id("BBBB", false, true, "net", 0.5);
    record.adECPM.idxCurrEcpm = 1;

    // With true the new ids lead: BBBB DDDD, then the old AAAA CCCC. With false CCCC is known
    // already and stays put, and EEEE is appended. The reference taken above is still read after
    // both calls, so the record has to be updated in place.
    table.addAdPlacement("full_a,0,BBBB;DDDD", true);
    table.addAdPlacement("full_a,0,CCCC;EEEE", false);
    EXPECT_EQ(Describe(table), "full_a=0 BBBB DDDD AAAA CCCC EEEE;");
    EXPECT_EQ(record.adECPM.idxCurrEcpm, 0);
    const AdECPMItem& first = record.adECPM.list[0];
    EXPECT_TRUE(first.isLoaded && first.adnetname == "net" && first.revenue == 0.5);
}

TEST(AdPlacement, ACopyHasTheUnitsWithoutTheirAds) {
    PlacementTable<AdPlacementNative> table;
    table.addAdPlacement("nt_a,1,AAAA;BBBB", false);
    AdPlacementNative& record = *table.find("nt_a");
    record.isShow = true;
    record.setStateAd4Id("BBBB", false, true, "net", 0.5);
    record.setObjectAd4Id("BBBB", std::string("an ad"));
    EXPECT_EQ(std::any_cast<std::string>(record.adECPM.list[1].adObject), "an ad");

    AdPlacementNative copy;
    copy.coppyFrom(record);
    EXPECT_EQ(std::tuple(copy.placement, copy.isShow, copy.adECPM.idxHighPriority), std::tuple("nt_a", true, 1));
    const AdECPMItem& unit = copy.adECPM.list.at(1);
    EXPECT_EQ(std::tuple(unit.adsId, unit.isLoaded, unit.adObject.has_value()), std::tuple("BBBB", false, false));
    EXPECT_THROW(PlainAdapter().fullTable(AdKind::Banner), std::exception) << "it is no full-screen kind";
}

TEST(AdPlacement, AShowWithoutAnEndLapsesAfterElevenSeconds) {
    device.UseSteppedClock(1000000);
    AdPlacementFull record, next;
    EXPECT_EQ(next.idPl, record.idPl + 1);
    record.setShowing(true);
    device.Step(10.9995);
    EXPECT_TRUE(record.getShowing());
    // 10.9995 s and one millisecond more make 11.0005 s, just past the limit.
    device.Step(0.001);
    EXPECT_FALSE(record.getShowing());
}

TEST(AdPlacement, LookupsFallBackToTheDefaultsAndForAShowToAnyLoadedAd) {
    PlainAdapter adapter;
    for (auto kind : {AdKind::Full, AdKind::NativeFull, AdKind::OpenAd})
        adapter.fullTable(kind).addAdPlacement("full_default;full_2_default;full_a;full_b;openad_splash,-1,AAAAAA",
                                               false);
    const auto name = [&](AdKind kind, const char* placement, bool is4Show = false) {
        const auto* record = adapter.getPlFull(kind, placement, is4Show);
        return record ? record->placement : "none";
    };
    EXPECT_EQ(name(AdKind::Full, "full_2_x"), "full_2_default");
    // The short name a is not completed to full_a here, whereas the native lookup below does
    // complete it.
    EXPECT_EQ(name(AdKind::Full, "a"), "full_default");
    EXPECT_EQ(name(AdKind::NativeFull, "a"), "full_a");
    EXPECT_EQ(name(AdKind::OpenAd, "full_splash"), "openad_splash");
    EXPECT_EQ(name(AdKind::Gift, "gift_x"), "none");

    EXPECT_EQ(adapter.getLoaded(AdKind::Full, "full_default"), 0);
    adapter.dicPLFull.find("full_a")->Enter(AdPhase::Loaded);
    adapter.dicPLFull.find("full_b")->Enter(AdPhase::Loaded);
    EXPECT_EQ(name(AdKind::Full, "full_default"), "full_default");
    EXPECT_EQ(name(AdKind::Full, "full_default", true), "full_b");
    EXPECT_EQ(adapter.getLoaded(AdKind::Full, "full_default"), 1);
}

TEST(AdPlacement, ARemoteIdOutlivesTheRunUnlessItIsTooShort) {
    // nextRun exists before the ids are set, so it has to pick them up in Awake, where a stored id
    // beats the authored one. The three letters of xyz are too few, which leaves abcd in place.
    PlainAdapter adapter, nextRun;
    adapter.setGiftId("abcd");
    adapter.setGiftId("xyz");
    adapter.setBannerId("banner");
    adapter.setFullId("full");
    nextRun.android_gift_id = "authored";
    nextRun.Awake();
    EXPECT_EQ(std::tuple(nextRun.giftId, nextRun.bannerId, nextRun.fullId), std::tuple("abcd", "banner", "full"));
}

}  // namespace
