// Somebody or something that talks: a speech bubble with a voice, hidden again when the line is over.
//
//     - {object: Girl, character: mia, speaker: {}}    # the bubble appears above her; `speaker: [0.3, 2.4]` says where
//
//     TapOnActions: [Girl.Say: too_heavy]              # a text key; the voice of the same name plays if there is one
//     TapOnActions: [Girl.Say: [too_heavy, 2]]         # for 2 seconds; 0 keeps it until the next line or Girl.Hush
//     TapOnActions: [Girl.Say: {key: ouch, voice: yelp}]
//
//     co_await Seconds(Speaker::Of(*girl).Say("too_heavy"));
//
// The words of a scene can be read for three seconds, even where it goes on sooner; only a cry such as "Ouch!" leaves
// with its time. A new line replaces the speaker's last one and gets its full time. Speakers of a level keep their own
// bubbles and times but share one audio source, so that voices never overlap.
#pragma once

#include <optional>
#include <vector>

#include "core/audio/sound_source.h"
#include "core/characters/bubbles_ctrl.h"
#include "sdk/foundation/text_mutil.h"

struct SpokenLine {
    TextKey key;                   // empty: only the voice, without a bubble
    std::optional<float> seconds;  // default: as long as the voice, or 3 without one; 0: until it is replaced
    Sound::Clip voice;             // default: the level's voice that is named like the key
    bool isToBeRead = false;       // the bubble outlasts a short time, as that of every authored line does
    std::string emojis = {};       // the bubble's own pictures after the words, by number

    void Read(Reader& reader, const Data& data);
    FIELDS(SpokenLine, key, seconds, voice)
};

class Speaker : public Component {
  public:
    enum class Side : int { Auto, Left, Right };

    std::optional<Vector2> at;      // where the tail points, in local units; default: the top of the object's pictures
    Side side = Side::Auto;         // where the bubble extends; Auto: towards the middle of the view
    Ref<BubblesCtrl> bubble;        // a bubble placed in the scene, instead of one that follows the speaker
    std::vector<SpokenLine> lines;  // for SayLine
    bool hushesOthers = false;      // its lines hide the other speakers' bubbles
    Ref<SoundSource> audioSource;   // instead of the shared one
    Calls onLineEnd;                // when a line times out or is hushed, not when it is replaced

    /// The object's speaker, added if it has none. A bubble object is its own speaker.
    static Speaker& Of(Object& object);
    /// The audio source shared by the speakers of this object's level.
    static SoundSource& SharedVoice(Object& object);
    /// Whether a timed line is running anywhere below this object.
    static bool IsAnyoneSpeaking(const Object& root);

    /// Returns how many seconds the line lasts.
    float Say(const SpokenLine& line);
    float Say(const std::string& key) { return Say(SpokenLine{key, {}, {}, true}); }
    float Say(const std::string& key, float seconds) { return Say(SpokenLine{key, seconds, {}}); }
    float Say(const ContentBubble& content, std::optional<float> seconds, Sound::Clip voice = {}) {
        return Say(SpokenLine{content.Key(), seconds, voice, false, content.IdEmojis});
    }
    /// An entry of `lines`, from 0. A missing one is logged and lasts 0 seconds.
    float SayLine(int index);
    /// Ends the line now: hides the bubble and stops this speaker's voice.
    void Hush();
    /// True during a timed line.
    bool IsSpeaking() const { return state == State::Timed; }

    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

    FIELDS(Speaker, at, side, bubble, lines, hushesOthers, audioSource, onLineEnd)
    template <class Visitor>
    static void VisitOperations(Visitor& visitor, std::type_identity<Speaker>) {  // OPERATIONS cannot pick an overload
        visitor("Say", static_cast<float (Speaker::*)(const SpokenLine&)>(&Speaker::Say));
        visitor("SayLine", &Speaker::SayLine);
        visitor("Hush", &Speaker::Hush);
    }

  private:
    enum class State { Silent, Timed, Staying };

    SoundSource& Voice() { return audioSource ? *audioSource : SharedVoice(*object); }
    void ShowBubble(const SpokenLine& line);
    Vector2 TailPoint() const;
    float HeightBelow(float top) const;
    /// The bubble stays so much longer.
    void EndLine(float secondsToRead = 0);

    State state = State::Silent;
    Sound::Clip spoken;
    Ref<BubblesCtrl> ownBubble;
    Vector2 tailPoint;  // local; measured once a line, so that the bubble does not jitter with the animation
};
