/*
 * Runs the plinko board: it reads the table of chances and hints, dresses the seven jars, and
 * drops balls that are pulled toward a jar drawn in advance. SpawmBall draws the jar, clones a
 * ball and hands it the callback; the ball then steers itself at each physics step until Land
 * removes it and calls back. Awake has to run before the first draw, as it loads the table and the
 * counters of balls since each jar was drawn. Those counters go into the settings when a jar is
 * drawn.
 */
#include "ui/rewards/lucky_plinko_crl.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "engine/base/numbers.h"
#include "engine/base/random.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/ui_extention.h"

static constexpr size_t jars = 7, stages = 4;
// Jar 0 stands alone in stage 0, the later stages have two jars each. Jar 4, for example, holds
// what hintstages[2] says.
static constexpr size_t stageOfJar[jars] = {0, 1, 1, 2, 2, 3, 3};

// The table

std::optional<PlinkoTable> PlinkoTable::Read(std::string_view text) {
    auto parts = Split(text, '|');
    if (parts.size() != 4) return {};
    PlinkoTable table{ParseNumbers<float>(parts[0]), ParseNumbers<float>(parts[1]), ParseNumbers<int>(parts[2]),
                      ParseNumbers<int>(parts[3])};
    // A plain list needs a number for each jar or stage, and its fever list must be just as long,
    // so that later indexing stays within both. Longer lists pass, and their extra numbers are not
    // read.
    auto isComplete = [](auto& plain, auto& fever, size_t needed) {
        auto isNegative = [](auto number) { return number < 0; };
        return plain.size() >= needed && fever.size() == plain.size() && std::ranges::none_of(plain, isNegative) &&
               std::ranges::none_of(fever, isNegative);
    };
    if (!isComplete(table.percentages, table.percentagesFeverTime, jars)) return {};
    if (!isComplete(table.hintstages, table.hintstagesFeverTime, stages)) return {};
    return table;
}

static bool IsSecondTable() { return PlayerPrefsUtil::cf_action_event_lucky == 1; }

PlinkoTable PlinkoTable::Configured() {
    auto& text = IsSecondTable() ? PlayerPrefsUtil::cf_event_action2 : PlayerPrefsUtil::cf_event_action1;
    if (auto table = Read(text.Get())) return *table;
    // Dereferenced unchecked, so the default text itself has to pass Read.
    return *Read(text.fallback);
}

// Jars and pegs

/// From its beginning, also when it still shows.
static void ShowAgain(const Ref<Object>& effect) {
    if (!effect) return;
    effect->Hide();
    effect->Show();
}

void HintObject::Setup(int value, std::shared_ptr<Art> glassImg, std::shared_ptr<Art> glassTopImg,
                       std::shared_ptr<Art> hintImg) {
    glassJar->art = std::move(glassImg);
    glassJarTop->art = std::move(glassTopImg);
    hintIcon->art = std::move(hintImg);
    SetValue(value);
}

// The jar's mouth holds the number that is paid and the label shows it, so both change together
// here.
void HintObject::SetValue(int value) {
    checkPoint->value = value;
    UIExtention::SetValue(textContent.Get(), "x" + std::to_string(value));
}

COMPONENT(CheckPoint, Component)
COMPONENT(HintObject, Component)
COMPONENT(Reg, Component)

// The ball

void BallCtrl::Setup(CheckPoint& target, Landed landed) {
    // Needs at least one picture. The popup puts exactly one into the prefab, so the ball looks
    // like the button that dropped it.
    spriteRenderer->art = ballImg.at(size_t(RandomInt(0, int(ballImg.size()) - 1)));
    targetPoint = &target;
    onLanded = std::move(landed);
    Get<Body>()->AddImpulse({RandomFloat(-1, 1) * firstPush, 0});
}

void BallCtrl::FixedUpdate() {
    auto body = Get<Body>();
    if (!onLanded || !targetPoint || !body) return;
    const Vector2 way = targetPoint->object->Position() - object->Position();
    // Dividing by the length makes the pull equally strong at any distance; the check keeps it
    // from dividing by almost zero.
    if (way.Length() > 0.00001f) body->AddForce(way * (attractForce / way.Length()));
    // Drives the sideways speed toward way.x * steering / 2. With steering 2 and the jar 1 to the
    // right, a speed of 3 gives a force of -2 * (3 - 1) = -4, and a speed of 1 gives none.
    body->AddForce({-steering * (body->velocity.x - way.x * steering / 2), 0});
    NudgeWhenStill(*body);
    StayOnScreen();
    object->SetAngle(object->Angle() - 10 * body->velocity.x);
    // A ball that reaches no jar in time lands in its target, so the callback still comes and the
    // popup can unlock its buttons.
    if ((fallTimer += Scene::fixedStep) > longestFall) Land(*targetPoint);
}

void BallCtrl::NudgeWhenStill(Body& body) {
    // Counts unbroken stillness: one step at or above the threshold starts it from 0 again.
    stillTimer = body.velocity.Length() < velocityThreshold ? stillTimer + Scene::fixedStep : 0;
    if (stillTimer < checkInterval) return;
    stillTimer = 0;
    body.AddImpulse({RandomFloat(-1, 1) * nudgeForce, -0.5f * nudgeForce});
}

void BallCtrl::StayOnScreen() {
    constexpr float margin = 0.2f;
    const Rect seen = Camera::Main()->View();
    const Vector2 place = object->Position();
    // Holds x 0.2 inside the edges of the view and leaves the height alone, so the fall goes on.
    const float x = std::clamp(place.x, seen.min.x + margin, seen.max.x - margin);
    if (x != place.x) object->SetPosition({x, place.y});
}

void BallCtrl::OnCollisionEnter(Collider& other) {
    auto peg = other.object->Get<Reg>();
    if (!peg) return;
    AudioCtrl::Instance().PlayOneShot("ping", 1);
    ShowAgain(peg->fx_dinh);
}

void BallCtrl::OnTriggerEnter(Collider& other) {
    // Whichever jar it touches counts, also when that is not the target.
    if (auto jar = other.object->Get<CheckPoint>()) Land(*jar);
}

void BallCtrl::Land(CheckPoint& jar) {
    // Taking the callback out first lets a ball land just once, even if it touches a second jar
    // before it is gone. FixedUpdate also stops at the empty callback.
    auto landed = std::exchange(onLanded, {});
    if (!landed) return;
    ShowAgain(jar.fx);
    object->Destroy();
    landed(jar, spriteRenderer->art);
}

COMPONENT(BallCtrl, Component)

// The board

static constexpr const char* SpinCounterKey = "UserSpinCounters";

static std::vector<int> LoadCounters() {
    std::vector<int> counters;
    const JsonValue stored = JsonDecoder::DecodeText(settings.GetText(SpinCounterKey));
    for (auto& counter : stored["counters"].Items()) counters.push_back(std::max(0, counter.Int()));
    // A list of any other length, such as an empty one, gives way to seven zeros.
    return counters.size() == jars ? counters : std::vector<int>(jars);
}

static void StoreCounters(const std::vector<int>& counters) {
    std::string list;
    for (int counter : counters) list += (list.empty() ? "" : ",") + std::to_string(counter);
    settings.SetText(SpinCounterKey, "{\"counters\":[" + list + "]}");
}

void LuckyPlinkoCrl::Awake() {
    table = PlinkoTable::Configured();
    userSpinCounters = LoadCounters();
    // The second table swaps the looks of the first and the last stage; the two stages between
    // share look 1.
    const size_t looks[] = {IsSecondTable() ? 2u : 0u, 1, 1, IsSecondTable() ? 0u : 2u};  // of each stage
    for (size_t jar = 0; jar < jars; ++jar) {
        const size_t stage = stageOfJar[jar], look = looks[stage];
        hintObjects.at(jar)->Setup(table.hintstages[stage], glass.at(look), glassTop.at(look), hints.at(look));
    }
}

void LuckyPlinkoCrl::SetValue(bool isSpecial) {
    fx_play->SetShown(isSpecial);
    auto& values = isSpecial ? table.hintstagesFeverTime : table.hintstages;
    for (size_t jar = 0; jar < jars; ++jar) hintObjects.at(jar)->SetValue(values[stageOfJar[jar]]);
}

CheckPoint& LuckyPlinkoCrl::SpawmBall(BallCtrl::Landed landed) {
    auto& jar = *Target().checkPoint;
    auto& ball = Clone(*ballPrefab->object, *object);
    ball.SetPosition(posSpawm->Position());
    ball.Get<BallCtrl>()->Setup(jar, std::move(landed));
    ball.Show();
    return jar;
}

// Draws by weight along running sums. With chances of 50, 15, 15, 7.5, 7.5, 2.5, 2.5 and all
// counters at 0 the sums are 50, 65, 80, 87.5, 95, 97.5, 100, so a draw of 70 finds 80, which is
// jar 2. A counter of 10 doubles a weight, 2.5 to 5, while a chance of 0 stays 0.
HintObject& LuckyPlinkoCrl::Target() {
    constexpr float pity = 0.1f;
    std::vector<float> sums;
    float total = 0;
    for (size_t jar = 0; jar < jars; ++jar)
        sums.push_back(total += table.percentages[jar] * (1 + pity * float(userSpinCounters[jar])));
    const float drawn = RandomFloat(0, total);
    const auto chosen = size_t(std::ranges::lower_bound(sums, drawn) - sums.begin());
    if (chosen == jars) return *hintObjects[0];  // a rounding error above the total
    for (int& counter : userSpinCounters) ++counter;
    userSpinCounters[chosen] = 0;
    StoreCounters(userSpinCounters);
    return *hintObjects[chosen];
}

COMPONENT(LuckyPlinkoCrl, Component)
