/*
 * Binds a button to a game and brings in its icon frames. intitGame comes first and resets
 * everything; show then loads the first frame, calls itself with it, and requests the others. Once
 * all have arrived and the object is active, Cycle plays them.
 */
#include "sdk/analytics/promo/promo_game.h"

#include <algorithm>

#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/web/image_loader.h"

COMPONENT(PromoGame, Component)

void PromoGame::intitGame(Button& button, Image& image, PromoGamePtr game) {
    uiBt = &button;
    uiImg = &image;
    intitGame(std::move(game));
}

void PromoGame::intitGame(PromoGamePtr game) {
    gameOb = std::move(game);
    // Answers to requests for the previous game carry the old number and are dropped in LoadFrame.
    ++binding;
    cycle.Stop();
    ListTT.clear();
    if (!uiBt) return;
    // A slot is bound again and again; without clearing, one tap would call the handler several
    // times.
    uiBt->clicked.Clear();
    uiBt->clicked.Add(this, &PromoGame::onclickOtherGame);
}

void PromoGame::show(std::shared_ptr<Art> sprite) {
    if (!uiImg || !gameOb || gameOb->ImageCount() == 0) return;
    if (!sprite) {
        uiImg->art = spDefault;
        object->Show();
        return LoadFrame(0);
    }
    cycle.Stop();
    // Filled before the object is shown, because OnEnable takes an empty list to mean that no
    // picture has arrived.
    ListTT.assign(gameOb->ImageCount(), nullptr);
    uiImg->art = ListTT[0] = std::move(sprite);
    object->Show();
    for (size_t index = 1; index < ListTT.size(); ++index) LoadFrame(index);
}

void PromoGame::LoadFrame(size_t index) {
    const auto onLoaded = [self = Ref<PromoGame>(this), asked = binding, index](const LoadedTexture& texture) {
        // A later frame that fails leaves its slot null, so the cycle doesn't start and the first
        // frame stays.
        if (!self || self->binding != asked || !texture) return;
        if (index == 0) return self->show(ImageLoader::CreateSprite(texture));
        self->ListTT[index] = ImageLoader::CreateSprite(texture);
        self->CycleWhenComplete();
    };
    ImageLoader::loadImageTexture(gameOb->getImg(index), 100, 100, onLoaded);
}

void PromoGame::OnEnable() {
    if (ListTT.empty()) return;
    CrossPromotion::ReportImpression(*gameOb);
    // The last frame may have come while the object was inactive, when the cycle could not start.
    CycleWhenComplete();
}

void PromoGame::CycleWhenComplete() {
    const bool isComplete = ListTT.size() > 1 && std::ranges::count(ListTT, nullptr) == 0;
    if (isComplete && object->IsActive() && !cycle.IsRunning()) cycle = Cycle();
}

// Three frames take 3 × 0.3 + 3.5 = 4.4 s a round, with the last one staying for 3.8 s of it.
Routine PromoGame::Cycle() {
    while (true) {
        for (size_t idxImg = 0; idxImg < ListTT.size(); ++idxImg) {
            uiImg->art = ListTT[idxImg];
            co_await Seconds(0.3);
        }
        co_await Seconds(3.5);
    }
}

void PromoGame::onclickOtherGame() {
    if (!gameOb || !FIRhelper::Instance) return;
    FIRhelper::Instance->onClickPromoGame(gameOb);
    GameHelper::onClickAd();
}
