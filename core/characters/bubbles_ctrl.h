// A speech bubble.
//
//     {object: GirlBubble, from: views/pieces/bubble.yaml, at: [0.5, 1.2], hidden: true}
//
// A level authors its own, or takes them from the pool. Where a line would cover another bubble, a face or a thing to
// touch, it finds a better place nearby, and stays there until that other bubble has gone. It goes while the view has
// left its speaker, and for good when there is room only for the next one.
#pragma once

#include <string>

#include "engine/widgets/box.h"
#include "engine/widgets/label.h"

/// A text by key, or written out, with some small pictures after it.
class ContentBubble {
  public:
    std::string MultiLangKey;
    std::string DemoValue;  // where there is no key
    std::string IdEmojis;   // "3, 5": numbers of the bubble's own pictures

    std::string GetContentMulti() const;
    /// The key of its text, or the text that has none.
    const std::string& Key() const { return MultiLangKey.empty() ? DemoValue : MultiLangKey; }
    bool IsSet() const { return !MultiLangKey.empty() || !DemoValue.empty() || !IdEmojis.empty(); }

    FIELDS(ContentBubble, MultiLangKey, DemoValue, IdEmojis)
};

class BubblesCtrl : public Component {
  public:
    Ref<Label> textContent;
    Ref<Box> contentRect, tail;
    float timeDeactive = 0;    // seconds until it hides itself; 0: never
    bool makesWay = false;     // to the words of others that come over it
    float speakersHeight = 1;  // below the point that the tail points at
    bool standsBelow = false;  // where there is no room above a speaker, who has to be small

    /// Takes one from the pool and puts it there; nullptr without a place. It returns to the pool when its time is
    /// over.
    static BubblesCtrl* Spawn(Object* place);

    /// Sets the text and the side to which the bubble grows. The tail is moved only where that is asked for.
    void SetInfo(const ContentBubble& content, float seconds, bool isRight, bool isAutoAnchorTail);
    /// Mirrors the authored layout, which extends to the right, about the point that the tail points at.
    void SetSide(bool isRight);

    void Awake() override;
    void OnEnable() override { isPlaced = false; }
    void Update() override;
    /// Keeps the body on the screen and the tail at the speaker.
    void LateUpdate() override;

    const Rect& Body() const { return body; }

    FIELDS(BubblesCtrl, textContent, contentRect, tail)

  private:
    const Object& Around() const;
    std::vector<BubblesCtrl*> Others() const;
    bool IsCovered() const;
    /// In the language that is chosen now.
    void Write();
    void Leave();
    /// Moves the body so far from its authored place, but keeps it on the screen.
    void PutBody(Vector2 offset);
    /// Where it hides the least, and its tail reaches the speaker.
    Vector2 FreePlace();
    /// Lengthens the tail down to the speaker. One that would miss them, or cross another bubble's words, is hidden.
    void PutTail();
    /// Along the body's edge: below the speaker, and as near to that as the corners let the tail.
    float SpeakersX() const;
    float TailX() const;
    float TailMisses() const;  // by so much, in the world
    float TailRoom() const;    // between the speaker and the body, as authored

    ContentBubble said;
    Vector2 bodyPlace, bodyScale, tailAt, tailSize;
    Vector2 restsAt;  // from the authored place
    Vector2 away;     // on its way there
    Vector2 moved;    // where the screen lets it be
    Rect body;        // in the world
    bool isPlaced = false;
    bool wasInView = false;       // the speaker; one who has never been is heard from outside
    Ref<BubblesCtrl> crossed;     // another one, between this and its speaker
    Ref<BubblesCtrl> inItsPlace;  // another one; when that has gone, this finds a better place
};
