/*
 * Answers requests to load and show ads with callbacks sent after a delay. Load and ShowFullScreen
 * build an answer, a list of timed steps that the hooks in AdPlugin() may rewrite, and Send
 * schedules each step. A Loaded step also queues a task that puts the ad into `loaded`, from which
 * the show methods take it. A full-screen ad is used up by its show, while a banner stays loaded
 * and counts its impression once. Scheduled work holds the network weakly, so the object must be
 * owned by a shared_ptr.
 */
#include "sdk/stand_ins/simulated_network.h"

#include <algorithm>
#include <utility>

#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/stand_ins/stand_ins.h"

using Controls = AdPluginControls;
using enum Controls::Event;
using StandIns::AdPlugin;

namespace {
bool Contains(const Controls::Answer& answer, Controls::Event event) {
    return std::ranges::count(answer.steps, event, &Controls::Step::event) > 0;
}

// At 20 percent, remainders 0 to 19 are faults. At 0 faults() is not even called.
bool IsFaulty() {
    Controls& controls = AdPlugin();
    return controls.faultPercent > 0 && int(controls.faults() % 100) < controls.faultPercent;
}

/// When a callback that is due after `at` seconds is sent.
std::vector<double> Times(double at) {
    if (!IsFaulty()) return {at};
    const double delays[] = {0.3, 2.5, 15, 35, 100};
    const double late = at + delays[AdPlugin().faults() % std::size(delays)];
    // With `at` 1 and a delay of 2.5 the callback is lost, comes at 3.5 only, or comes twice, at 1
    // and 3.5.
    switch (AdPlugin().faults() % 3) {
        case 0:
            return {};
        case 1:
            return {late};
        default:
            return {at, late};
    }
}
}  // namespace

SimulatedAd SimulatedNetwork::Describe(AdKind kind, const std::string& key, const std::string& unit) const {
    return {network, kind, network == AdCode::Max ? "" : key, unit};
}

void SimulatedNetwork::Send(const SimulatedAd& ad, Controls::Step step, std::function<void(SimulatedNetwork&)> before) {
    // Source and revenue are read now, so changing the controls later does not alter a callback
    // already under way.
    const Callback callback{ad, step.event, AdPlugin().adSource, AdPlugin().revenue};
    const auto send = [self = weak_from_this(), send = this->send, callback, before] {
        if (before)
            AdsProcessCB::Enqueue([self, before] {
                if (auto network = self.lock()) before(*network);
            });
        // The closure has its own copy of the sender, so the callback goes out even if the network
        // is gone by then; only `before` needs it alive.
        send(callback);
    };
    for (double at : Times(step.at)) StandIns::Later(at, send);
}

void SimulatedNetwork::Load(AdKind kind, const std::string& key, const std::string& unit) {
    const Controls& controls = AdPlugin();
    const SimulatedAd ad = Describe(kind, key, unit);
    const bool hasFill =
        controls.fill == Controls::Fill::All || (controls.fill == Controls::Fill::Rewarded && kind == AdKind::Gift);
    Controls::Answer answer{{{hasFill ? Loaded : LoadFailed, controls.loadSeconds}}};
    if (controls.onLoad) controls.onLoad(ad, answer);

    const auto keep = [ad, key](SimulatedNetwork& self) {
        // Replaces any older ad under the key and starts uncounted, so a reloaded banner earns a
        // new impression.
        self.loaded[{ad.kind, key}] = {ad};
        // Completes a ShowView that came before its ad.
        if (self.IsViewWanted(ad.kind, key)) self.Refresh(ad.kind);
    };
    for (auto step : answer.steps)
        if (step.event == Loaded)
            Send(ad, step, keep);
        else
            Send(ad, step);
}

// Full-screen ads

bool SimulatedNetwork::ShowFullScreen(AdKind kind, const std::string& key) {
    const Controls& controls = AdPlugin();
    const auto found = loaded.find({kind, key});
    const bool hasAd = found != loaded.end();
    // A copy, because Forget erases the entry below while the steps still need the ad.
    const SimulatedAd ad = hasAd ? found->second.ad : Describe(kind, key, key);

    Controls::Answer answer{{{Shown}, {Impression}, {Paid}}, !hasAd || IsFaulty()};
    // Without views nobody can close the ad, so reward and close are timed here. With views they
    // come from FullScreenInput.
    if (!controls.views && IsRewarded(ad.kind)) answer.steps.push_back({Reward, controls.showSeconds});
    if (!controls.views) answer.steps.push_back({Closed, controls.showSeconds});
    if (hasAd && controls.onShow) controls.onShow(ad, answer);

    if (answer.isRefused) {
        // These three report a refusal by callback as well as by the result, and lose the ad. The
        // others only return false and keep it loaded.
        if (network != AdCode::Max && network != AdCode::MyTarget && network != AdCode::Yandex) return false;
        answer.steps = {{ShowFailed}};
    }
    Forget(kind, key);
    for (auto step : answer.steps) Send(ad, step);
    // A hook may have removed Shown or added its own Closed; then no view is opened that would
    // wait for the player.
    if (controls.views && Contains(answer, Shown) && !Contains(answer, Closed))
        controls.views->ShowFullScreen(ad, FullScreenInput(ad));
    return !answer.isRefused;
}

SimulatedAdInput SimulatedNetwork::FullScreenInput(const SimulatedAd& ad) {
    // The three senders share one flag, so whatever is pressed after the close is dropped.
    const auto sender = [self = weak_from_this(), ad, isClosed = std::make_shared<bool>()](Controls::Event event) {
        return [=] {
            const auto network = self.lock();
            if (!network || *isClosed || (event == Reward && !IsRewarded(ad.kind))) return;
            *isClosed = event == Closed;
            network->Send(ad, {event});
        };
    };
    return {sender(Click), sender(Reward), sender(Closed)};
}

// Banners and rectangles

bool SimulatedNetwork::IsViewWanted(AdKind kind, const std::string& key) const {
    const auto view = wanted.find(kind);
    return view != wanted.end() && view->second.key == key;
}

bool SimulatedNetwork::ShowView(AdKind kind, const std::string& key, const SimulatedAdPlace& place) {
    // Another key takes the old view down first. With the same key the entry keeps its `shown`, so
    // NtCl does not report Shown again.
    if (!IsViewWanted(kind, key)) HideView(kind);
    wanted[kind].key = key;
    wanted[kind].place = place;
    return Refresh(kind);
}

bool SimulatedNetwork::Refresh(AdKind kind) {
    // at() throws without an entry, so callers make sure that the kind is wanted.
    View& view = wanted.at(kind);
    const auto found = loaded.find({kind, view.key});
    if (found == loaded.end()) return false;
    const SimulatedAd ad = found->second.ad;
    const bool isFresh = !std::exchange(found->second.isCounted, true);
    // Must be worked out before `shown` is set below. NtCl opens once per view, CollapseBanner
    // once per loaded ad.
    const bool opens = kind == AdKind::NtCl ? !view.shown : kind == AdKind::CollapseBanner && isFresh;
    view.shown = ad;

    if (opens) Send(ad, {Shown});
    if (isFresh) {
        Send(ad, {Impression});
        Send(ad, {Paid});
    }
    if (AdPlugin().views) AdPlugin().views->ShowBanner(ad, view.place, BannerInput(ad));
    return true;
}

SimulatedAdInput SimulatedNetwork::BannerInput(const SimulatedAd& ad) {
    const auto sender = [self = weak_from_this(), ad](Controls::Event event) {
        return [=] {
            const auto network = self.lock();
            if (!network || !network->wanted.contains(ad.kind)) return;
            const bool canClose = ad.kind == AdKind::NtCl || ad.kind == AdKind::CollapseBanner;
            if (event == Click || canClose) network->Send(ad, {event});
            // NtCl goes away with its close, after the callback has been scheduled; a
            // CollapseBanner stays wanted.
            if (event == Closed && ad.kind == AdKind::NtCl) network->HideView(AdKind::NtCl);
        };
    };
    return {sender(Click), [] {}, sender(Closed)};
}

void SimulatedNetwork::HideView(AdKind kind) {
    // Taking the entry out also withdraws the wish, so an ad that loads later does not bring the
    // view back. The loaded ad itself stays for the next ShowView.
    const auto view = wanted.extract(kind);
    if (view && view.mapped().shown && AdPlugin().views) AdPlugin().views->HideBanner(*view.mapped().shown);
}

void SimulatedNetwork::DestroyView(AdKind kind) {
    HideView(kind);
    std::erase_if(loaded, [&](auto& entry) { return entry.first.first == kind; });
}
