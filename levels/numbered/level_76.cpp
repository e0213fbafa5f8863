// HomeDecor/Level76
#include <algorithm>

#include "core/acting/act.h"
#include "core/items/find_object_level.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"

/// Its list shows only how many there are.
class Level76 : public FindObjectLevel {
  public:
    std::vector<Ref<Object>> seats;  // in their order on the sledge

    /// Puts this seat where the first free one is, so that the row fills without gaps.
    void TakeSeat(Ref<Object> seat) {
        const auto free = seats.begin() + taken, own = std::find(free, seats.end(), seat);
        if (own == seats.end()) return;
        const Vector2 place = seat->LocalPosition();
        seat->SetLocalPosition((*free)->LocalPosition());
        (*free)->SetLocalPosition(place);
        std::swap(*free, *own);
        taken++;
    }

    FIELDS(Level76, seats)
    OPERATIONS(Level76, TakeSeat)

  private:
    int taken = 0;
};
COMPONENT(Level76, FindObjectLevel)

namespace Acting {
namespace {

/// Things that look alike change places, two at a time, in depth as well. The first of them takes part in every other
/// exchange.
class Mix : public Act {
  public:
    std::vector<Ref<Object>> things;
    int times = 1;
    float time = 0.5f;  // of each

    void Check(const Data& where) override {
        if (things.size() < 2) Reader::Problem(where, "it takes two things to change places");
    }
    Task Play(IsCancelled isCancelled) override {
        const int last = int(things.size()) - 1;
        for (int i = 0; i < times && !isCancelled(); i++) {
            const int one = i % 2 == 0 ? 0 : RandomInt(0, last);
            const int other = (one + RandomInt(1, last)) % (last + 1);
            Exchange(things[size_t(one)].Get(), things[size_t(other)].Get());
            co_await Pass(*this, time, isCancelled);
        }
    }
    FIELDS(Mix, things, times, time, wait)

  private:
    /// Within the picture, which may be zoomed meanwhile.
    void Exchange(Object* one, Object* other) const {
        if (!one || !other) return;
        const size_t order = one->SiblingIndex();
        one->SetSiblingIndex(other->SiblingIndex());
        other->SetSiblingIndex(order);
        const Vector2 place = one->LocalPosition();
        MoveLocalTo(*one, other->LocalPosition(), time).Ease(Ease::InOutQuad);
        MoveLocalTo(*other, place, time).Ease(Ease::InOutQuad);
    }
};
ACT(Mix)

}  // namespace
}  // namespace Acting
