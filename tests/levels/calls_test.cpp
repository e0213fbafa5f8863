// What scenes can call, and pieces that they can have, beyond those of the book.
#include "core/audio/audio_ctrl.h"
#include "tests/support/kit_stage.h"

namespace {

// One row is one scene, one call and one question asked twice. The level and the things are pieces
// of scene text that the test joins to a common stage, and the question is answered before the
// call and again after the wait.
struct Case {
    const char *level, *things;  // its class and what is there, besides a Girl, a Cup, a Lamp and a Hat that is hidden
    const char* call;
    const char* look;  // at this, and see:
    const char *before, *after;
    float seconds = 0;  // to wait after the call
};

// The rows lean on the common stage: Cup stands at -3, 0, so the Mill that is sent along a path to
// Cup ends there. One sound, pop, is already playing in each row, which is why it appears in the
// expected sounds even where the call does not start it.
const Case cases[] = {
    {"Level_52: {bgSound: splash}", "", "Level.StopBgSound", "sounds", "splash pop", "pop"},
    {"Level_56", "", "Level.StopSound: pop", "sounds", "pop", ""},
    {"DragDrop::Level_22: {cockroach_22s: [Cockroach], animMother: Girl, slipperTransform: Cup}",
     "{object: Cockroach, picture: cup, collider: {size: 1}, components: [DragDrop::Cockroach_22: {animObj: Hat, "
     "smokeVFX: Puff, "
     "content: Cockroach}]}, {object: Puff, particles: {art: cup}}",
     "Level.CheckForTut", "screen", "", "hand Cup Cockroach"},
    {"DragDrop::Level_43: {textSoundCtrl: Voice, cup: Cup, result: Cup, result1: Cup, itemDragResult: Hat, animPhD: "
     "Girl, girlSexy: Hat, girlMan: Hat, thermometerObj: Hat}",
     "{object: Voice, components: [TextSoundCtrl]}", "Level.Bum", "Cup.shown", "yes", "no"},
    {"Velmora_Level1: {girlAnim: Girl}", "", "Level.ToggleSkin: winter", "Girl.coat", "", "fur"},
    {"StagedLevel",
     "{object: Mill, components: [Item::ItemMovePath: {paths: [Cup], duration: 0.2}, Animator: {clips: {turn: {}}}, "
     "DragDrop::SpiderCtrl: {itemMovePath: Mill, animator: Mill, timeDelay: 99, curTimeDelay: 99}]}",
     "Mill.Initialized", "Mill.at", "0.0 0.0", "-3.0 0.0", 0.9f},
    {"StagedLevel", "{object: Boy, collider: {}, components: [AdulterousGirlLevel::AGDragBoy: {skeletonMesh: Cup}]}",
     "Boy.SetSortingLayer: 9", "Cup.order", "0", "9"},
    {"StagedLevel",
     "{object: Wiper, collider: {}, components: [ClipPlayer, AdulterousGirlLevel::AGDragWiper: {anim: Wiper, "
     "spriteRenderer: Cup}]}",
     "Wiper.SetSortingLayer: 9", "Cup.order", "0", "9"},
    {"StagedLevel", "{object: Plank, collider: {size: 1}, components: [Dash_35: {goldBoxCollider: Cup}]}",
     "Plank.DisableCollider", "Plank.touchable", "yes", "no"},
    {"StagedLevel", "{object: Clue, hidden: true, components: [MurderEvidenceLevel::MECheckSFX: {sfx: splash}]}",
     "Clue.Show", "sounds", "pop", "pop splash"},
    {"StagedLevel", "{object: Sun, hidden: true, picture: cup, components: [ChangeMaterial]}", "Sun.Show",
     "Sun.revealed", "1.0", "0.0", 0.1f},
    {"StagedLevel",
     "{object: Baker, components: [TextSoundCtrl, FindWork::GirlDrop: {textSound: Baker, animGirl: Girl, sleepMaskObj: "
     "Hat, posBubble: Cup}, FindWork::CowDrop: {hitVfx: Puff}]}, {object: Puff, particles: {art: cup}}",
     "Baker.PlaySoundSmile, Baker.FillMilk", "sounds", "pop", "pop"},
    {"StagedLevel", "{object: Boy, components: [CharacterController]}", "Boy.ShowToast: [careful, 2]", "screen", "",
     "toast careful"},
    {"StagedLevel", "{object: Dot, components: [DotObj: {curDot: Lamp}]}", "Dot.ActiveDot: false", "Lamp.shown", "yes",
     "no"},
};

using CallsTest = KitStage;

TEST_F(CallsTest, DoWhatTheyPromise) {
    for (auto& test : cases) {
        // All rows share one body, so a failure has to name the call it belongs to.
        SCOPED_TRACE(test.call);
        // The scene is put together as text. The Girl has the skins and animations that the
        // various levels ask of her, and a comma is added just for rows that bring things of their
        // own, as an empty item would otherwise stand at the end of the list.
        auto& level = Play(
            std::string("{object: Level, components: [") + test.level +
            "], children: [{object: Girl, at: [0, 4], character: {who: {bones: {body: {}}, slots: [{slot: coat, in: "
            "body, width: 1}], skins: {winter: {coat: fur}, emotion/met_moi_1: {}, body/body_om: {}}, "
            "animations: {idle: {}, Lose: {}}}}, components: [AnimHander]}, {object: Cup, at: [-3, 0], picture: "
            "cup, collider: {size: 1}}, {object: Lamp}, {object: Hat, hidden: true}" +
            (*test.things ? ", " : "") + test.things + "]}");
        // With a sound already running, a call that stops everything can be told from one that
        // stops a single sound. What was heard while the scene was built is forgotten afterwards.
        AudioCtrl::Instance().PlayOneShot(Sound::Find("pop"));
        screen->heard.clear();
        // The coat is asked of the skeleton directly, the rest goes through Look. Making a string
        // of one side compares the letters instead of the pointers.
        auto see = [&] {
            return test.look == std::string("Girl.coat")
                       ? std::string(Thing("Girl").Get<Skeleton>()->Body().Showing("coat"))
                       : Look(test.look);
        };
        EXPECT_EQ(see(), test.before);
        Reader reader{level.object, ""};
        Calls calls;
        // The brackets make a list of the text, so a row can hold several calls with commas
        // between them, as the one with PlaySoundSmile and FillMilk does; they are then run
        // together.
        calls.Read(reader, Data::Parse(std::string("[") + test.call + "]", "call"));
        calls();
        // Rows without a time wait zero seconds, so their effect has to be there at once.
        Pass(test.seconds);
        EXPECT_EQ(see(), test.after);
        // The next row uses the same names again, so this level and its sounds have to be gone
        // before it is built.
        level.object->Destroy();
        AudioCtrl::Instance().StopAll();
        Pass(0.1f);
    }
}

TEST_F(CallsTest, ABirdStrutsIsShyWithoutItsFeatherAndFliesFromWhoTakesItsSeat) {
    // The Holder stands at 4, 4, far from where the papers are let go below, so none of them is
    // delivered and each release undoes what holding did.
    Play(R"(
object: Level
components: [Level27: {paperHolder: Holder, itemDragPapers: [Feather, Nest, Sock], catHandler: Holder, toiletBoy: Boy, muscleGuy: Boy, bird: Crow}]
children:
  - {object: Holder, at: [4, 4], collider: {size: 1}, components: [ItemPaperDrop: {id: 9}, Lv27_CatHandler: {id: 8}]}
  - object: Boy
    character: {who: {animations: {idle: {}, Idle: {}}, skins: {Normal: {}, No_sock: {}}}}
    components: [AnimHander, ToiletBoy: {mainCharAnim: Boy, beeGroup: Bees}, Lv27_MuscleGuy: {animHander: Boy}]
  - {object: Bees, hidden: true}
  - {object: Crow, picture: cup, components: [Bird: {speed: 1, moveDistance: 0.5, spriteRenderer: Crow, birdSprites: [cup, pot]}]}
  - {object: Feather, at: [-3, 0], collider: {size: 1}, components: [ItemPaperDrag: {paperType: Feather}]}
  - {object: Nest, at: [-3, 3], collider: {size: 1}, components: [ItemPaperDrag: {bird: Crow}]}
  - {object: Sock, at: [-3, -3], collider: {size: 1}, components: [ItemPaperDrag: {paperType: Sock}]}
)");
    // At speed 1 it would be near 0.7 if it had flown straight on. With a distance of 0.5 it is on
    // its way back by now, near 0.2.
    Pass(0.7f);
    EXPECT_NEAR(Thing("Crow").Position().x, 0.2f, 0.1f) << "it has turned round";
    // Pressing and letting go are kept apart, so that the scene can be looked at while a paper is
    // in the hand.
    auto hold = [](const char* thing) {
        Press(thing);
        Point(&Input::Move, {-3, -1}, 30);
    };
    auto letGo = [] { Point(&Input::Release, {-3, -1}, 2); };
    // Its place just before the Feather is taken. While the Feather is held, the bird shows its
    // second picture and must not stray from here by more than 0.05.
    const float x = Thing("Crow").Position().x;
    hold("Feather");
    EXPECT_EQ(Look("Crow.art"), "pot");
    EXPECT_NEAR(Thing("Crow").Position().x, x, 0.05f);
    letGo();
    EXPECT_EQ(Look("Crow.art"), "cup");
    const float before = Thing("Crow").Position().x;
    // The Nest is the paper that names the bird. Holding it drives the bird at least 0.8 to the
    // right, and letting go brings it back to within 0.1 of where it was.
    hold("Nest");
    EXPECT_GT(Thing("Crow").Position().x, before + 0.8f);
    letGo();
    EXPECT_NEAR(Thing("Crow").Position().x, before, 0.1f);
    // The boy changes his skin for as long as the Sock is in the hand, not for good.
    hold("Sock");
    EXPECT_EQ(Look("Boy.skin"), "No_sock");
    letGo();
    EXPECT_EQ(Look("Boy.skin"), "Normal");
}

}  // namespace
