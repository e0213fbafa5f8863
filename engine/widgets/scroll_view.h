// A scroll view.
//
//     object: Cards
//     box: {anchor: fill, margin: [0, 200]}
//     scroll: {vertical: true}
//     children: [{object: Content, box: {anchor: fill-top}, grid: {columns: 3}, children: [...]}]
//
// What is inside gets the same press, until the finger moves far enough to scroll. Content that is smaller than the
// window stands where its anchor says.
#pragma once

#include "engine/widgets/box.h"
#include "engine/widgets/widget.h"

class ScrollView : public Widget, public Surround, public Arranger {
  public:
    bool horizontal = false, vertical = false;
    Ref<Object> content;  // the first child, where none is named

    /// From 0 at the left to 1 at the right end.
    float HorizontalPosition() const;
    void SetHorizontalPosition(float position);
    /// From 1 at the top to 0 at the bottom.
    float VerticalPosition() const;
    void SetVerticalPosition(float position);
    /// Brings something inside to the middle, or as near as it goes.
    void Center(const Object& inside);
    void SetHorizontal(bool isOn) { horizontal = isOn; }

    std::optional<Rect> Clip() const override;
    bool Places(const Box& child) const override;
    void Arrange(const Rect& area) override;

    bool TakesPress() const override { return false; }
    bool SharesPressesInside() const override { return true; }
    bool FollowsNewestFinger() const override { return true; }
    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2) override { LetGo(); }
    void OnCancel() override { LetGo(); }
    void OnDisable() override;
    void Update() override;

    FIELDS(ScrollView, horizontal, vertical, content)
    OPERATIONS(ScrollView, SetHorizontalPosition, SetVerticalPosition, SetHorizontal)

  private:
    Box* Content() const;
    Vector2 Farthest() const;
    void ScrollTo(Vector2 distance);
    void PutContent(const Rect& area);
    void TakeFinger();
    void LetGo();
    Vector2 Stretched(Vector2 distance) const;

    Vector2 scrolled;  // from the start: to the right and down
    Vector2 speed;     // a second
    Vector2 grip, scrolledAtGrip;
    enum { Still, Pressed, Dragged, Gliding } state = Still;
};
