/*
 * Takes each kind of ad of one network adapter through loading, showing and reporting. A load goes
 * down the record's list of units: Rewind sets the cursor to the first, Try and Ask request it,
 * and OnEvent hears the answer, which either ends the load or sends TryNext to the next unit.
 * Phase, cursor and waiting callback live in the placement record, so the phase is what keeps a
 * second load or show from starting. Full-screen walks pass what happens in a show through a queue
 * to the show's own record, while banner walks keep track of which banner is wanted on screen.
 */
#include "sdk/ads/networks/ad_walks.h"

#include <algorithm>
#include <utility>

#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/ads/networks/network_adapter.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"

namespace {
// The waits before the last unit is asked again, before a delayed open ad appears, and before a
// banner that is too old is loaded anew.
constexpr float retrySeconds = 1, openAdSeconds = 0.1f, reloadSeconds = 0.1f;

/// How the log names a kind, in the order of AdKind: what it begins with, what is loaded and shown, whose event it is.
struct KindWords {
    const char *prefix, *word, *event;
};
// Log indexes this by the number of the kind, so a new AdKind needs its row at the same place.
constexpr KindWords kindWords[] = {
    {"bn", "Banner", "Banner"},           {"bncl", "CollapseBanner", "BannerCl"},
    {"rect", "RectBanner", "BannerRect"}, {"bnnt", "BnNt", "BnNt"},
    {"rect nt", "RectNt", "RectNt"},      {"native", "Native", "Native"},
    {"bnclnt", "NativeCl", "NativeCl"},   {"full openad", "OpenAd", "OpenAd"},
    {"full", "NativeFull", "NativeFull"}, {"full", "NativeIcFull", "NativeIcFull"},
    {"full", "Full", "Interstitial"},     {"full", "FullRwInter", "InterRwInter"},
    {"full", "FullRwRw", "InterRwRw"},    {"gift", "Gift", "RewardedAd"},
};

// By AdEvent::Type
constexpr const char* bannerEvents[] = {"On{1}AdLoadedEvent", "On{1}AdLoadFailedEvent",
                                        "on{1}FailedToShow",  "On{1}Open",
                                        "On{1}Impression",    "On{1}Click",
                                        "On{1}Reward",        "On{1}Close",
                                        "On{1}AdPaidEvent"};
// The {1} is not filled here: LogEvent passes the name on as part of a template, and Log puts in
// the kind's event word.
constexpr const char* fullScreenEvents[] = {"On{1}LoadedEvent",    "On{1}FailedEvent",      "on{1}FailedToShow",
                                            "On{1}DisplayedEvent", "On{1}ImpresstionEvent", "On{1}ClickEvent",
                                            "On{1}RewardEvent",    "On{1}DismissedEvent",   "On{1}AdPaidEvent"};

int64_t NowInSeconds() { return AdClock::Now() / 1000; }
// The list must not be empty. Rewind sees to that at the start of a load, and Advance keeps the
// cursor inside it.
AdECPMItem& CurrentUnit(AdPlacementBase& record) { return record.adECPM.list[record.adECPM.idxCurrEcpm]; }
}  // namespace

// The log

void AdWalk::Log(const std::string& asked, const AdPlacementBase* record, std::string_view what,
                 std::initializer_list<FormatArgument> values) const {
    const KindWords& kind = kindWords[int(common.kind)];
    // The kind's two words are always {0} and {1}, so the values that a caller passes begin at
    // {2}.
    std::vector<FormatArgument> arguments = {kind.word, kind.event};
    arguments.insert(arguments.end(), values);
    // The template itself is the key under which an adapter may give its own wording. Changing a
    // message in this file therefore means changing that key too.
    const auto own = common.words.find(what);
    const std::string text = FormatList(own == common.words.end() ? what : own->second, arguments);
    // A wording that brings its own "ads " is complete and gets no prefix, names or sign.
    if (text.starts_with("ads ")) return LogDebug(text);
    // Shows both the name asked for and the record that serves it, such as "home-default ", as the
    // two may differ.
    const std::string names = asked.empty() ? "" : asked + (record ? "-" + record->placement : "") + " ";
    LogDebug(
        Format("ads {0} {1}{2} {3}", kind.prefix, names, common.sign.empty() ? adapter.LogName() : common.sign, text));
}

void AdWalk::LogEvent(const AdPlacementBase* record, const AdEvent& event) const {
    // NtCl is not a full-screen kind but takes the full-screen event names.
    const bool isStrip = !IsFullScreen(common.kind) && common.kind != AdKind::NtCl;
    const std::string name = (isStrip ? bannerEvents : fullScreenEvents)[event.type];
    const bool isFailure = event.type == AdEvent::LoadFail || event.type == AdEvent::FailedToShow;
    const bool isLoading = record && record->isLoading();
    const std::string& placement = record ? record->loadPl : event.placement;
    // The text built here uses {2} to {4}, which are the error, the unit and the value. A
    // replacement in common.words can also use {5}, which is "not " unless the record is loading,
    // and {6}, the placement.
    Log(placement, record,
        name + (!record                         ? (isFailure ? " not pl err={2}" : " not pl")
                : isFailure                     ? "={2}"
                : event.type == AdEvent::Loaded ? " adUnitId={3} v={4}"
                : event.type == AdEvent::Paid   ? " va={4}"
                                                : ""),
        {event.err, event.adsId, event.valueMicros ? FormatArgument(event.valueMicros) : FormatArgument(event.value),
         isLoading ? "" : "not ", placement});
    if (event.type == AdEvent::LoadFail && isLoading) Log(placement, record, name + " isloading=true");
}

// The waterfall

bool AdWalk::Rewind(AdPlacementBase& record) {
    // Returns false when there is no unit to ask. The load has then already been answered as
    // failed, and the caller must not go on to Try.
    record.Enter(AdPhase::Idle);
    record.countLoad = record.adECPM.idxCurrEcpm = 0;
    if (!record.adECPM.list.empty()) return true;
    EndLoad(record, AD_LOAD_FAIL);
    return false;
}

void AdWalk::Ask(AdPlacementBase& record) {
    record.unitId = CurrentUnit(record).adsId;
    // The high units are those up to and including idxHighPriority: with 1, units 0 and 1 are high
    // and unit 2 is not.
    record.isAdHigh = record.adECPM.idxHighPriority >= record.adECPM.idxCurrEcpm;
    record.Enter(AdPhase::Loading);
    Log(record.loadPl, &record, "tryLoad{0} id={2} idxCurrEcpm={3} isHigh={4}",
        {record.unitId, record.adECPM.idxCurrEcpm, record.isAdHigh, record.placement});
    // Silence is turned into a failure event for the unit being asked, so it takes the same way
    // through OnEvent as a real refusal and the next unit gets its chance. The callback has been
    // used up by then, so a later success of this walk has no one left to tell, unless another
    // load has attached itself.
    const auto giveUp = [this, &record] {
        EndLoad(record, AD_LOAD_FAIL);  // the rotation goes on, and this walk behind it
        OnEvent({.kind = common.kind,
                 .type = AdEvent::LoadFail,
                 .placement = record.placement,
                 .adsId = record.unitId,
                 .err = "no answer"});
    };
    // An answer that has waited while the app was in the background is heard first.
    record.Later([=, &record] { record.Later(giveUp); }, secondsToLoad);
    if (common.reportsLoadStart)
        adapter.advhelper->onAdLoad({record.loadPl, common.format, adapter.network.mediation, record.unitId, {}});
    // This comes last because the network may answer inside the call, and OnEvent then needs the
    // unit and the Loading phase in place.
    common.load({.kind = common.kind, .placement = record.placement, .adsId = record.unitId});
}

bool AdWalk::Advance(AdPlacementBase& record) {
    int& cursor = record.adECPM.idxCurrEcpm;
    // False on the last unit, with the cursor left there: in a list of 3, cursor 2 goes no
    // further.
    if (cursor + 1 >= std::ssize(record.adECPM.list)) return false;
    // Once new units have arrived the walk starts again from the top, and the flag is cleared so
    // that this happens once.
    cursor = std::exchange(*newIds, false) ? 0 : cursor + 1;
    return true;
}

void AdWalk::TakeLoaded(AdPlacementBase& record, const AdEvent& event) {
    // The network may have filled another unit than the one asked for. An event without a unit
    // keeps the one asked.
    if (!event.adsId.empty()) record.unitId = event.adsId;
    adapter.advhelper->onAdLoadResult(Info(record.loadPl, &record, event), true);
    // Must be read before the phase changes. An ad that arrives when no load is running is taken
    // as well, but leaves the flag for the next walk.
    if (record.isLoading()) *newIds = false;
    record.countLoad = 0;
    record.Enter(AdPhase::Loaded);
}

bool AdWalk::TakeFailure(AdPlacementBase& record, const AdEvent& event) {
    const AdInfo ad = Info(record.loadPl, &record, event);
    adapter.advhelper->onAdLoadResult(ad, false);
    // Every failure is reported, but only one for the unit now being asked moves the walk. If unit
    // A was given up and B is being asked, a late failure of A stops here. An event without a unit
    // counts as the current one, since Info fills in the record's.
    if (!record.isLoading() || ad.adUnitId != record.unitId) return false;
    record.Enter(AdPhase::Idle);
    return true;
}

// The callback is taken out before it is called, so it may start another load of the same record
// without its new callback being lost, and one load is not answered twice.
void AdWalk::EndLoad(AdPlacementBase& record, AD_State result) { Answer(std::exchange(record.cbLoad, {}), result); }

// Reports

AdInfo AdWalk::Info(const std::string& placement, const AdPlacementBase* record, const AdEvent& event) const {
    // A unit named by the event goes before the record's, which may have moved on to another
    // since.
    const std::string& unit = event.adsId.empty() && record ? record->unitId : event.adsId;
    return {placement, common.format, adapter.network.mediation, unit, adapter.SourceOf(event)};
}

AdInfo AdWalk::ShownInfo(const std::string& name, const AdPlacementBase* record, const AdEvent& event) const {
    // A name of one character or none is not used; the event's placement stands in for it.
    return Info(name.size() > 1 ? name : event.placement, record, event);
}

void AdWalk::LogImpression() const {
    for (auto& name : common.impressionEvents) FIRhelper::logEvent(name);
}

// Full-screen loads

void FullScreenWalk::Load(const std::string& placement, AdCallBack cb) {
    Log(placement, nullptr, "load{0} type={2}", {adapter.adsType});
    AdPlacementFull* record = adapter.getPlFull(common.kind, placement);
    if (!record) {
        Log(placement, nullptr, "load{0} not placement");
        return Answer(cb, AD_LOAD_FAIL);
    }
    // The coordinator asks AdMob ahead of the rotation, which must still hear of a failure to go on.
    if (record->isLoading() && !record->cbLoad) record->cbLoad = cb;
    // In these states no new request is made. The caller's callback is kept only if a running load
    // had none waiting.
    if (record->isloaded() || record->isLoading() || record->getShowing())
        return Log(placement, record, "load{0} isloading={2} or isloaded={3} showing={4}",
                   {record->isLoading(), record->isloaded(), record->getShowing()});
    Log(placement, record, "load{0}");
    record->cbLoad = std::move(cb);
    record->loadPl = placement;
    // The walk begins at the first unit anyway, so a pending change of units needs no extra
    // restart.
    isNewIds = false;
    if (Rewind(*record)) Try(*record);
}

void FullScreenWalk::Try(AdPlacementFull& record) {
    // Only the retry in TryNext raises countLoad. With toTryLoad 2 the last unit is asked at
    // counts 0 and 1, and at 2 the load fails. The check for an empty list has to come before
    // CurrentUnit reads it.
    if (record.countLoad >= adapter.toTryLoad || record.adECPM.list.empty()) {
        Log(record.loadPl, &record, "tryLoad{0} over try");
        return EndLoad(record, AD_LOAD_FAIL);
    }
    if (options.needsAdmobUnit && CurrentUnit(record).adsId.find("ca-app-pub") == std::string::npos) {
        Log(record.loadPl, &record, "tryLoad{0} id not correct");
        // A unit that is not AdMob's is passed over as if it had failed, without asking the
        // network.
        return TryNext(record);
    }
    Ask(record);
}

void FullScreenWalk::TryNext(AdPlacementFull& record) {
    if (Advance(record)) return Try(record);
    if (!options.retriesLastUnit) return EndLoad(record, AD_LOAD_FAIL);
    // The cursor stays on the last unit, so a retry asks that one again and not the whole list.
    const auto retry = [this, &record] {
        ++record.countLoad;
        Try(record);
    };
    record.Later(retry, retrySeconds);
}

void FullScreenWalk::OnLoaded(AdPlacementFull& record, const AdEvent& event) {
    TakeLoaded(record, event);
    // An ad kept for secondsToKeep without being shown is exchanged for a fresh one. The phase has
    // to become Idle first, because Load turns away a loaded record.
    const auto replace = [this, &record] {
        record.Enter(AdPhase::Idle);
        Load(record.loadPl, {});
    };
    record.Later(replace, secondsToKeep);
    // Where loads are queued the caller hears of success after the plugin's event has returned,
    // otherwise inside it.
    if (options.queuesLoadOk)
        record.Later([&record] { EndLoad(record, AD_LOAD_OK); });
    else
        EndLoad(record, AD_LOAD_OK);
}

int FullScreenWalk::Loaded(const std::string& placement) const {
    const AdPlacementFull* record = adapter.getPlFull(common.kind, placement, true);
    if (!record || !record->isloaded()) {
        Log(placement, nullptr, record ? "get{0}Loaded=False" : "get{0}Loaded not pl");
        return 0;
    }
    const bool isHigh = record->isAdHigh && record->adECPM.idxHighPriority >= record->adECPM.idxCurrEcpm;
    // 0 means no ad, 1 an ad, and 2 one from a high unit, if this kind tells them apart. With
    // idxHighPriority 0 an ad of unit 0 gives 2, and one of unit 1 gives 1.
    return options.tellsHighPriority && isHigh ? 2 : 1;
}

void FullScreenWalk::Clear(const std::string& placement) {
    // Only an ordinary ad is dropped; a high one gives 2 and is kept. Any value but 0 also proves
    // that the record exists, so the lookup below needs no check.
    if (Loaded(placement) != 1) return;
    if (options.clear) options.clear(placement);
    AdPlacementFull* record = adapter.getPlFull(common.kind, placement, true);
    record->Enter(AdPhase::Idle);
    record->isAdHigh = false;
}

// Full-screen shows

bool FullScreenWalk::Show(const AdShowRef& show) {
    AdPlacementFull* record = adapter.getPlFull(common.kind, show->showPl, true);
    if (!record || !record->isloaded()) {
        Log(show->showPl, record, record ? "show{0} type={2} not loaded or showing={3}" : "show{0} type={2} not pl",
            {adapter.adsType, record && record->getShowing()});
        return false;
    }
    // Set before any wait, so that a second show or a load in the meantime is turned away.
    record->Enter(AdPhase::Showing);
    const bool isOpenAd = options.delay == Delay::OpenAd;
    // An open ad ignores the length asked for: it waits 0.1 seconds if isDelay is set and
    // otherwise 0. Other kinds wait for timeDelay.
    const float asked = show->how.timeDelay, delay = !isOpenAd ? asked : show->how.isDelay ? openAdSeconds : 0;
    Log(show->showPl, record, "show{0} isDelay={2} tdelay={3}",
        {show->how.isDelay, delay, adapter.adsType, adapter.getNetName(common.kind), record->unitId});

    const bool isDelayed = options.delay != Delay::Ignored && (asked > 0 || delay > 0);
    // Here a refusal is the return value alone, and cbShow is not called for it.
    if (!isDelayed) return Open(*record, show);

    // Show has already returned true by the time this runs, so a refusal can only be told through
    // cbShow. The record may be gone by then, which is why it is held by a Ref and checked.
    const auto open = [this, record = Ref<AdPlacementFull>(record), show, isOpenAd] {
        if (!record || !Open(*record, show)) Answer(show->cbShow, AD_SHOW_FAIL);
        if (isOpenAd && GameAroundAds::Instance) GameAroundAds::Instance->closeWaitShowFull();
    };
    AdsProcessCB::Enqueue(this, open, delay);
    return true;
}

/// A refused ad is used up like a shown one: it may have expired. A plugin may report before its call returns.
bool FullScreenWalk::Open(AdPlacementFull& record, const AdShowRef& show) {
    Log(show->showPl, &record, "show{0} show net={2} idShow={3}", {adapter.getNetName(common.kind), record.unitId});
    adapter.advhelper->onAdShowStart({show->showPl, common.format, adapter.network.mediation, {}, {}});
    // Set before the plugin is called, because its first events look up the show in the record.
    // After a refusal the earlier show is put back, so that late events of that one still find it.
    const AdShowRef earlier = std::exchange(record.show, show);
    bool isAccepted = false;
    CallLogged("ad show", [&] { isAccepted = options.show(record, show->how); });
    if (isAccepted) return true;
    record.show = earlier;
    // The phase must leave Showing before the next load, which would otherwise be turned away.
    record.Enter(AdPhase::Idle);
    LoadNext(show->showPl);
    return false;
}

void FullScreenWalk::OnShowEnd(AdPlacementFull* record, const AdInfo& ad, const AdEvent& event) {
    const bool wasShown = event.type == AdEvent::Dismissed;
    const AdShowRef show = record ? record->show : nullptr;
    // Runs from the queue when there is a show, so it holds copies of the ad and the event.
    // Whether the reward was earned is read only then, so that a reward told in the meantime
    // counts.
    const auto finish = [=, this] {
        if (show && IsRewarded(common.kind))
            Log(ad.placement, nullptr, show->isRewardCom ? "_cbAD reward" : "_cbAD fail");
        adapter.advhelper->onAdShowEnd(ad, wasShown, wasShown ? "" : event.err);
        LoadNext(event.placement);
    };
    // With no record there is no show to tell, but the end is still reported and the next load
    // asked for.
    if (!record) return finish();
    if (!show || show->hasEnded) return;                     // a repeated end, or one without a show
    if (record->getShowing()) record->Enter(AdPhase::Idle);  // otherwise the next load has begun
    Log(ad.placement, record, wasShown ? "Handle{1}Closed 1" : "{1}AdShowFailedEvent 1");
    // The report and the next load hang on the show accepting this end as new, so a second end
    // that is already queued does not repeat them.
    Tell(show, wasShown ? AD_CLOSE : AD_SHOW_FAIL, finish);
}

void FullScreenWalk::LoadNext(const std::string& placement) const {
    if (common.kind == AdKind::Gift)
        adapter.onGiftClose(placement);
    else
        adapter.onFullClose(placement);
}

void FullScreenWalk::Tell(const AdShowRef& show, AD_State state, std::function<void()> ifNew) const {
    const auto tell = [=] {
        // Take decides whether the state is news to this show, and a repeated one leaves ifNew
        // uncalled. Without a show nothing is queued and ifNew does not run either.
        if (show->Take(state) && ifNew) ifNew();
    };
    if (show) AdsProcessCB::Enqueue(this, tell);
}

void FullScreenWalk::OnEvent(const AdEvent& event) {
    AdPlacementFull* record = adapter.fullTable(common.kind).find(event.placement);
    LogEvent(record, event);
    // Holds on to the show that is current now, since the record may be given another before the
    // queue is worked off.
    const AdShowRef show = record ? record->show : nullptr;
    const AdInfo shown = ShownInfo(show ? show->showPl : NetworkAdapter::ScreenName(), record, event);
    const bool isShow2 = show && show->how.isShow2;
    // Any of these proves it, should the first be lost.
    const bool isSeen = event.type == AdEvent::Showed || event.type == AdEvent::Impression ||
                        event.type == AdEvent::Paid || event.type == AdEvent::Click;
    if (isSeen) Tell(show, AD_SHOW);
    // Which event brings the revenue depends on the network. It is dealt with here and does not
    // reach the switch. For a second show the impression is logged only if the kind is rewarded.
    if (event.type == adapter.network.revenueEvent) {
        if (!isShow2 || IsRewarded(common.kind)) LogImpression();
        return adapter.ReportRevenue(shown, event, isShow2);
    }
    switch (event.type) {
        case AdEvent::Loaded:
            if (record) OnLoaded(*record, event);
            break;
        case AdEvent::LoadFail:
            // Goes on only if the failure belongs to the unit being asked.
            if (record && TakeFailure(*record, event)) TryNext(*record);
            break;
        case AdEvent::Reward:
            Tell(show, AD_REWARD_OK);
            break;
        case AdEvent::Click:
            // An empty clickEvent turns off both names, that of the second show too.
            if (!options.clickEvent.empty())
                FIRhelper::logEvent(isShow2 ? options.secondClickEvent : options.clickEvent);
            adapter.advhelper->onAdClick(shown);
            break;
        case AdEvent::FailedToShow:
        case AdEvent::Dismissed:
            OnShowEnd(record, shown, event);
            break;
        default:
            break;
    }
}

// Banner records

BannerWalk::BannerWalk(NetworkAdapter& adapter, Rules rules, Options given)
    : AdWalk(adapter, std::move(rules)), options(std::move(given)) {
    // A follower shares its leader's flag, so whichever of them restarts first clears it for both.
    // The leader has to live as long as this walk.
    if (options.leader) newIds = &options.leader->isNewIds;
}

AdPlacementBanner* BannerWalk::For(const std::string& placement) const {
    if (IsSmallNative(common.kind)) return adapter.getPlNt(common.kind, placement);
    return adapter.getPlBanner(common.kind, placement);
}

AdPlacementBanner* BannerWalk::Find(const std::string& name) const {
    AdPlacementBanner* record = For(name);
    // For may return a record that serves several names. Events must match exactly, so that one
    // for an unknown placement does not change such a record.
    return record && record->placement == name ? record : nullptr;
}

std::vector<AdPlacementBanner*> BannerWalk::Records() const {
    std::vector<AdPlacementBanner*> records;
    // Generic because the two tables hold different record types. The pointers are borrowed from
    // the tables.
    const auto collect = [&](auto& table) {
        for (auto& record : table) records.push_back(record.get());
    };
    if (IsSmallNative(common.kind))
        collect(adapter.nativeTable(common.kind));
    else
        collect(adapter.bannerTable(common.kind));
    return records;
}

// Banner loads

void BannerWalk::Load(const std::string& placement, AdCallBack cb) {
    AdPlacementBanner* record = For(placement);
    if (!record) {
        Log(placement, record, "load{0} not pl");
        return Answer(cb, AD_LOAD_FAIL);
    }
    Log(placement, record, "load{0} isLoading={2} isloaded={3}", {record->isLoading(), record->isloaded()});
    // The newest callback replaces one that is still waiting, and a load that is already running
    // will answer it.
    record->cbLoad = std::move(cb);
    if (record->isLoading() || (record->isloaded() && options.keepsLoadedAd))
        return Log(placement, record, "load{0} isProcessShow");
    record->loadPl = placement;
    if (options.onLoadStart) options.onLoadStart(*record);
    if (Rewind(*record)) Try(*record);
}

void BannerWalk::waitLoadNext(AdPlacementBanner& record) {
    // The record counts as loading during the short wait too, so a Load in between only leaves its
    // callback. With the unit cleared, a late failure that names the old unit no longer matches.
    record.Enter(AdPhase::Loading);
    record.unitId.clear();
    if (options.onLoadStart) options.onLoadStart(record);
    adapter.After(reloadSeconds, [this, record = Ref<AdPlacementBanner>(&record)] {
        if (record && Rewind(*record)) Try(*record);
    });
}

void BannerWalk::Try(AdPlacementBanner& record) {
    // A collapsible banner or rectangle that is asked for again counts as never shown.
    if (!options.keepsLoadedAd) CurrentUnit(record).timeShow = 0;
    Ask(record);
    if (options.move && !record.isShow) options.hide();  // the load has shown it
}

void BannerWalk::OnLoaded(AdPlacementBanner& record, const AdEvent& event) {
    TakeLoaded(record, event);
    // Searched by id and not by cursor, because the event may have named another unit than the one
    // asked.
    if (AdECPMItem* unit = record.adECPM.find(record.unitId)) {
        unit->isLoaded = true;
        // The age that Show compares with timeReloadBanner starts here if the banner is already
        // wanted on screen.
        if (record.isShow) unit->timeShow = NowInSeconds();
    }
    if (options.onLoaded) options.onLoaded(record);
    const int current = adapter.advhelper->bnCurrShow;
    // If this banner's code is 3, a current code of 3 hides the others, 5 hides this one, and a
    // negative one leaves all as they are. A walk without a code does neither.
    if (record.isShow && options.bannerCode == current) {
        Log(record.loadPl, &record, "On{1}AdLoadedEvent hide other");
        HideOthers();
    } else if (record.isShow && options.bannerCode && current >= 0) {
        Hide();  // it comes too late: another network was asked meanwhile
    }
    EndLoad(record, AD_LOAD_OK);
    if (options.reportsLoadOk) adapter.advhelper->onBannerLoadOk(adapter.adsType);
}

void BannerWalk::TryNext(AdPlacementBanner& record) {
    AdECPMs& waterfall = record.adECPM;
    if (!Advance(record))
        return record.Later([this, &record] {
            // The load's own caller is answered first, then the coordinator, which may turn to
            // another network.
            EndLoad(record, AD_LOAD_FAIL);
            if (options.bannerCode) adapter.advhelper->onBannerLoadFail(adapter.adsType);
            if (options.onExhausted) options.onExhausted(record);
        });

    // A follower obeys the flag of its leader. With idxHighPriority 1 the load ends as soon as the
    // cursor reaches 2, and the lower units are not asked. Only the callback hears of this
    // failure.
    if ((options.leader ? options.leader : this)->isHighPriorityOnly &&
        waterfall.idxCurrEcpm > waterfall.idxHighPriority) {
        waterfall.idxCurrEcpm = 0;
        record.Later([&record] { EndLoad(record, AD_LOAD_FAIL); });
    } else if (options.move && CurrentUnit(record).isLoaded) {
        // The plugin's view still holds that unit's ad.
        waterfall.idxCurrEcpm = 0;
        record.Later([this, &record] {
            EndLoad(record, AD_LOAD_OK);
            adapter.advhelper->onBannerLoadOk(adapter.adsType);
        });
    } else {
        Try(record);
    }
}

// Banner shows

bool BannerWalk::Show(const std::string& placement, const BannerOptions& how, AdCallBack cb) {
    AdPlacementBanner* record = For(placement);
    if (!record) {
        Log(placement, record, "show{0} not pl");
        Answer(cb, AD_LOAD_FAIL);
        return false;
    }
    Log(placement, record, "show{0} pos={2} dx={3} highP={4}", {how.pos, how.dx, how.highP});
    // Followers leave the flag alone, since TryNext reads the leader's.
    if (!options.leader) isHighPriorityOnly = how.highP;
    // Stays set until the banner is hidden or destroyed, so a load that ends later knows that its
    // ad is wanted.
    record->isShow = true;
    record->posBanner = how.pos;
    record->showPl = placement;

    // 1. The plugin's view. One that has no ad yet appears when it gets one.
    const auto loaded = std::ranges::find(record->adECPM.list, true, &AdECPMItem::isLoaded);
    // The first loaded unit in list order, or null if there is none.
    const AdECPMItem* unit = loaded == record->adECPM.list.end() ? nullptr : &*loaded;
    if (!unit) Log(placement, record, "show with empty id {2}", {record->isLoading() ? 2 : 1});
    if (record->isLoading())
        Log(placement, record, "show{0} isprocess show dx={2}", {how.dx});
    else if (unit)
        Log(placement, record, "show{0} show pre loaded adsid={2}, idx={3}, dx={4}",
            {unit->adsId, unit - record->adECPM.list.data(), how.dx});
    // A plugin that can move its view only moves it during a load, and is asked to show only if a
    // unit is loaded. One that cannot is told to show in every case, with a null unit if nothing
    // is loaded yet.
    if (options.move && record->isLoading())
        options.move();
    else if (unit || !options.move)
        options.show(*record, how, unit);
    // Without an ad the others stay up, and OnLoaded hides them once this one has something to
    // show.
    if (unit && !options.move) HideOthers();

    // 2. The answer: a load's outcome, or AD_SHOW.
    if (!record->isLoading()) {
        *newIds = false;
        // The next load begins at the first unit, which also takes care of any new units.
        record->adECPM.idxCurrEcpm = 0;
    }
    if (record->isLoading() || !unit) {
        // During a load this only hands over the callback; otherwise it starts one. False tells
        // the caller that the answer comes with that load.
        Load(placement, std::move(cb));
        return false;
    }
    // With timeReloadBanner 30, an ad shown since second 1000 is replaced from 1030 on. The caller
    // is answered for the old ad and does not wait for the new one.
    if (options.reloadsOldAd && NowInSeconds() - unit->timeShow >= adapter.advhelper->currConfig.timeReloadBanner)
        waitLoadNext(*record);
    Answer(cb, AD_SHOW);
    return true;
}

void BannerWalk::HideOthers() const {
    if (options.bannerCode) adapter.advhelper->hideOtherBanner(*options.bannerCode);
}

AdInfo BannerWalk::ShownInfo(const AdPlacementBanner* record, const AdEvent& event) const {
    // Without a record, or where the options say so, the report goes under the name of the current
    // screen.
    const bool hasName = record && !options.isUnderScreenName;
    return AdWalk::ShownInfo(hasName ? record->showPl : NetworkAdapter::ScreenName(), record, event);
}

void BannerWalk::Withdraw() {
    for (AdPlacementBanner* record : Records()) record->isShow = false;
}

void BannerWalk::Hide() {
    Log("", nullptr, "hide{0}");
    // Comes before the view is hidden, so that a load still under way finds its banner no longer
    // wanted when it ends.
    Withdraw();
    options.hide();
}

void BannerWalk::Destroy() {
    Log("", nullptr, "destroy{0}");
    Withdraw();
    (options.destroy ? options.destroy : options.hide)();
    // Loaded records become Idle so that the next Load asks for a new ad. Those still loading go
    // on.
    for (AdPlacementBanner* record : Records())
        if (record->isloaded()) record->Enter(AdPhase::Idle);
}

void BannerWalk::OnEvent(const AdEvent& event) {
    // May be null for a placement that has no record of its own. Clicks and revenue are still
    // reported then.
    AdPlacementBanner* record = Find(event.placement);
    LogEvent(record, event);
    switch (event.type) {
        case AdEvent::Loaded:
            if (record) OnLoaded(*record, event);
            break;
        case AdEvent::LoadFail:
            if (record && TakeFailure(*record, event)) TryNext(*record);
            break;
        // The mark is set at the first impression after new units have come, even if the record is
        // not loaded at that moment. Becoming Idle lets Load past its check for an ad that is
        // kept.
        case AdEvent::Impression:
            // Once, so that the next load reaches the new units.
            if (record && isNewIds && !std::exchange(record->isCheckNewIds, true) && record->isloaded())
                record->Enter(AdPhase::Idle);
            break;
        case AdEvent::Click:
            if (options.vetoesOpenAdOnClick) GameHelper::onClickAd();
            adapter.advhelper->onAdClick(ShownInfo(record, event));
            break;
        case AdEvent::Paid:
            LogImpression();
            // Banners have no second show, so the last argument is false.
            adapter.ReportRevenue(ShownInfo(record, event), event, false);
            break;
        default:
            break;
    }
}
