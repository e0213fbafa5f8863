/*
 * Speaks a line: Say finds the clip, silences what it replaces, shows the bubble and leaves a
 * delayed call to EndLine, which deals with the bubble and raises onLineEnd. `state` tells a timed
 * line from one that stays. `spoken` marks that the clip in the voice source is still this
 * speaker's, so that Hush does not stop somebody else's. A bubble made here sits under the level's
 * root and is moved along in LateUpdate.
 */
#include "core/characters/speaker.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/scenery/stage.h"
#include "engine/base/format.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/particles.h"
#include "engine/scene/own.h"
#include "engine/scene/template.h"
#include "sdk/foundation/mutil_language.h"

namespace {

constexpr float secondsWithoutVoice = 3, secondsAfterVoice = 0.15f;

/// For how long a child reads these words.
float SecondsToRead(const std::string& key) {
    constexpr size_t longestCry = 12;  // in bytes: where a letter takes more of them, it says more
    // Exactly 12 bytes still count as a cry and give 0; 13 give 3 seconds.
    return MutilLanguage::getStringWithKeyNormal(key).size() > longestCry ? 3 : 0;
}

/// A class of its own, so that it is not confused with a sound authored on the level's object.
class SpeakersVoice : public SoundSource {};

Object& LevelRoot(Object& object) {
    auto stage = object.GetAbove<Stage>();
    return stage ? *stage->object : object.Root();
}

}  // namespace

void SpokenLine::Read(Reader& reader, const Data& data) {
    // It is not among the FIELDS, so it is set here, before the early returns, for each form a
    // line can take.
    isToBeRead = true;
    if (data.kind != Data::List) return ReadFields(reader, data, *this);
    if (data.items.size() != 2) return Reader::Problem(data, "a text key and seconds are expected");
    ReadValue(reader, data.items[0], key);
    ReadValue(reader, data.items[1], seconds);
}

Speaker& Speaker::Of(Object& object) { return GetOrAdd<Speaker>(object); }

SoundSource& Speaker::SharedVoice(Object& object) { return GetOrAdd<SpeakersVoice>(LevelRoot(object)); }

bool Speaker::IsAnyoneSpeaking(const Object& root) {
    return std::ranges::any_of(root.GetAllBelow<Speaker>(), &Speaker::IsSpeaking);
}

float Speaker::Say(const SpokenLine& line) {
    auto& root = LevelRoot(*object);
    auto voice = line.voice ? line.voice : Sound::Find(line.key, root.Folder());
    for (auto other : root.GetAllBelow<Speaker>()) {
        if (other == this) continue;
        if (hushesOthers) other->Hush();
        // A speaker with the same source loses its sound to this line. It forgets its clip, so
        // that a later Hush of it leaves this voice playing.
        if (voice && &other->Voice() == &Voice()) other->spoken = {};
    }
    // A line without a voice stops the source only if this speaker's own clip was the last in it.
    if (voice || spoken) Voice().Stop();
    Voice().PlayOneShot(voice);
    spoken = voice;
    if (!line.key.empty() || !line.emojis.empty()) ShowBubble(line);

    const bool isHeard = voice && AudioCtrl::SoundSetting != 0;
    // A clip of 2 seconds makes a line of 2.15; without a clip, or with the sound switched off, it
    // is 3.
    const float seconds = line.seconds.value_or(isHeard ? voice.Length() + secondsAfterVoice : secondsWithoutVoice);
    state = seconds > 0 ? State::Timed : State::Staying;
    // The end of the last line is still pending and would cut this one short.
    CancelCalls("EndLine");
    // What is missing from the reading time: after 2.15 seconds, 0.85 more. A line of 5 seconds
    // gives -2, and EndLine then hides the bubble at once.
    const float left = line.isToBeRead ? SecondsToRead(line.key) - seconds : 0;
    if (seconds > 0) After("EndLine", seconds, [this, left] { EndLine(left); });
    return seconds;
}

float Speaker::SayLine(int index) {
    if (index >= 0 && size_t(index) < lines.size()) return Say(lines[size_t(index)]);
    LogError(Format("{0} has no line {1}", object->Path(), index));
    return 0;
}

void Speaker::Hush() {
    if (std::exchange(spoken, {})) Voice().Stop();
    // A bubble left up for reading outlives its line: the state is Silent by then, so EndLine
    // below would not run for it.
    if (bubble && bubble->timeDeactive > 0) bubble->object->Hide();
    if (state != State::Silent) EndLine();
}

void Speaker::EndLine(float secondsToRead) {
    CancelCalls("EndLine");
    state = State::Silent;
    if (bubble && secondsToRead > 0) {
        bubble->timeDeactive = secondsToRead;
        bubble->makesWay = true;
    } else if (bubble) {
        bubble->object->Hide();
    }
    // Comes last, because a listener may start the next line at once, and a later step here would
    // undo it.
    onLineEnd();
}

void Speaker::ShowBubble(const SpokenLine& line) {
    constexpr float person = 2, smallest = 0.75f;
    if (!bubble) bubble = Get<BubblesCtrl>();
    if (!bubble) {
        // Not a child: the speaker may be scaled, mirrored or turned.
        auto made = Instantiate("views/pieces/bubble.yaml", LevelRoot(*object));
        if (!made) return;
        made->name = object->name + "Bubble";
        bubble = ownBubble = made->Get<BubblesCtrl>();
    }
    bubble->object->Hide();  // showing it again replays its pop
    bubble->object->Show();
    bubble->SetInfo({line.key, "", line.emojis}, 0, true, false);

    bool isRight = side != Side::Left;
    if (ownBubble) {
        ownBubble->object->SetSiblingIndex(LevelRoot(*object).Children().size());  // on top of older lines
        // The bubble has to be in place first, as its height and side are worked out from its
        // position.
        tailPoint = TailPoint();
        LateUpdate();
        const float height = HeightBelow(ownBubble->object->Position().y);
        ownBubble->speakersHeight = height;
        ownBubble->standsBelow = height < person;
        // A height of 1.6 gives 0.8, and a height of 1 gives 0.5, which is raised to 0.75. The
        // division cancels the parent's scale.
        const float fitting = std::clamp(height / person, smallest, 1.f) / ownBubble->object->Parent()->WorldScale().y;
        ownBubble->object->SetLocalScale(Vector2{1, 1} * std::min(1.f, fitting));
        auto camera = Camera::Main();
        if (side == Side::Auto && camera) isRight = bubble->object->Position().x <= camera->object->Position().x;
    }
    bubble->SetSide(isRight);
}

// Takes the middle of the highest top edge among the object's pictures, leaving out particles and
// empty bounds. The object's own position stands if nothing reaches above it. The search is in
// world space; the result is local, so that LateUpdate can map it back wherever the object has
// moved.
Vector2 Speaker::TailPoint() const {
    if (at) return *at;
    Vector2 top = object->Position();
    for (auto renderer : object->GetAllBelow<Renderer>(false)) {
        const Rect bounds = renderer->Bounds();
        if (dynamic_cast<Particles*>(renderer) || bounds.Size().y <= 0 || bounds.max.y <= top.y) continue;
        top = {(bounds.min.x + bounds.max.x) / 2, bounds.max.y};
    }
    return object->World().Inverse() * top;
}

float Speaker::HeightBelow(float top) const {
    float height = 0.4f;  // of a voice without a picture
    for (auto renderer : object->GetAllBelow<Renderer>(false))
        if (!dynamic_cast<Particles*>(renderer)) height = std::max(height, top - renderer->Bounds().min.y);
    return height;
}

void Speaker::LateUpdate() {
    if (ownBubble && ownBubble->object->IsShown()) ownBubble->object->SetPosition(object->World() * tailPoint);
}

void Speaker::OnDisable() {
    if (ownBubble) ownBubble->object->Hide();
}

void Speaker::OnDestroy() {
    if (ownBubble) ownBubble->object->Destroy();
}

COMPONENT(Speaker, Component)
SHORT_FORM(Speaker, "speaker", at)
