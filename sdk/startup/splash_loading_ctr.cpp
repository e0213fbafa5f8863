#include "sdk/startup/splash_loading_ctr.h"

#include "engine/base/format.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/widgets/widget.h"
#include "sdk/startup/sdk_manager.h"

COMPONENT(SplashLoadingCtr, Component)

namespace {
constexpr float shortestSeconds = 2;
constexpr int loadPercent = 20, activationPercent = 85;
constexpr float lingerSeconds = 0.9f, fadeSeconds = 0.25f;

bool LoadsScene() { return SDKManager::Instance->IndexSceneLoading > 0; }
}  // namespace

void SplashLoadingCtr::showLoading(float time, bool isWaitCondition) {
    toTimeWait = std::max(time, shortestSeconds);
    isWaitConfig = isWaitCondition;
    SDKManager::Instance->firstAd.isAllowShowFirstOpen = false;
    SDKManager::Instance->onChangePlacement("splash");
    DrawBar(0, 0);
}

void SplashLoadingCtr::updateTimeSplash(int newTime) { toTimeWait = std::max(float(newTime), shortestSeconds); }

void SplashLoadingCtr::Update() {
    if (input.IsKeyPressed("t")) CFShowSplashVN = 3;
    if (input.IsKeyPressed("y")) CFShowSplashVN = -1;

    timeRun += gameTime.delta * (allowsActivation ? 0.75f : 1);
    const bool isOver = timeRun >= toTimeWait;
    const float progress = Progress();
    const int percent = isOver ? 100 : int(progress * 100);

    // Also at the bar's end, which a shorter duration can bring about at once.
    if (percent >= loadPercent && LoadsScene() && !std::exchange(isLoadNext, true)) {
        LogDebug("mysdk: splash loading 0");
        LoadYourAsyncScene();
    }
    const bool isDue = isLoadNext && (isOver || (percent >= activationPercent && !isWaitConfig));
    if (isDue && !std::exchange(allowsActivation, true)) {
        LogDebug(isOver ? "mysdk: splash loading 2" : "mysdk: splash loading 1");
        LogDebug("mysdk: splash loading 10");  // the bar slows down from here on
    }
    DrawBar(progress, std::min(percent, isLoadNext ? 99 : 100));
    if (isOver) FinishBar();
}

// Nine tenths of the bar take three quarters of the time.
float SplashLoadingCtr::Progress() const {
    const float part = std::min(timeRun / toTimeWait, 1.f);
    return part <= 0.75f ? 0.9f * part / 0.75f : 0.9f + 0.1f * (part - 0.75f) / 0.25f;
}

void SplashLoadingCtr::DrawBar(float progress, int percent) {
    txtFill->SetText(Format("{0}%", percent));
    if (!isSlide) return imgFill->SetAmount(progress);
    Box& bar = *imgFill->object->GetBox();
    const float fullWidth = imgFill->object->Parent()->GetBox()->Size().x - bar.At().x;
    imgFill->SetEnabled(progress > 0);  // a width of 0 would mean the picture's own
    bar.SetSize({progress * fullWidth, bar.Size().y});
}

void SplashLoadingCtr::FinishBar() {
    SetEnabled(false);
    SDKManager::Instance->firstAd.isAllowShowFirstOpen = true;
    if (isLoadNext) return;
    SDKManager::Instance->onSplashFinishLoding(true);
    object->Hide();
    object->Destroy();
}

Routine SplashLoadingCtr::LoadYourAsyncScene() {
    // 1. Build the scene, but keep it out of the world.
    const std::string path = SDKManager::Instance->gameScene;
    auto built = BuildObject(Data::Load(path), path.substr(0, path.rfind('/')));
    while (!allowsActivation) co_await NextFrame();

    // 2. It wakes now and starts in the next frame, before routines go on: so its listeners get the start signal.
    SDKManager::Instance->startCamera->Hide();
    scene.Root().Adopt(std::move(built));
    SDKManager::Instance->OnSceneActive();
    co_await NextFrame();
    LogDebug(Format("mysdk: splash loading 3={0}", int(timeRun * 1000)));
    SetEnabled(false);
    DrawBar(1, 100);
    co_await Seconds(0.01);
    SDKManager::Instance->onSplashFinishLoding(true);

    // 3. The splash covers the game's first frames, and fades.
    co_await Seconds(lingerSeconds - fadeSeconds);
    auto& group = object->Add<CanvasGroup>();
    for (; group.alpha > 0; group.alpha -= gameTime.delta / fadeSeconds) co_await NextFrame();
    object->Hide();
    object->Destroy();
}
