// Colliders that are closed for a while, and afterwards are as they were: what was off before stays off.
//
//     - {object: Room, components: [ColliderGroup: [Cup, Door, Cat]]}
//
//     TapOnActions: [Room.CloseColliders, ShowObject: Phone]    # and later: Room.RestoreColliders
#pragma once

#include <vector>

#include "engine/physics/collider.h"

/// The same as a member of a class.
class ColliderMemory {
  public:
    /// Switches them off. One that is closed already keeps the state it had the first time.
    void Close(const std::vector<Ref<Collider>>& colliders);
    /// Only remembers their state, in place of what it knew before.
    void Note(const std::vector<Ref<Collider>>& colliders);
    /// Does nothing when nothing is closed.
    void Restore();
    /// Switches a collider on: now, or at Restore if it is closed.
    void Enable(const Ref<Collider>& collider);
    /// Whether it is on when nothing is closed.
    bool IsMeantToBeOn(const Ref<Collider>& collider);

  private:
    struct Entry {
        Ref<Collider> collider;
        bool wasEnabled;
    };
    Entry* Find(const Ref<Collider>& collider);

    std::vector<Entry> closed;
};

class ColliderGroup : public Component {
  public:
    std::vector<Ref<Collider>> colliders;

    void CloseColliders() { memory.Close(colliders); }
    void RestoreColliders() { memory.Restore(); }
    /// For what is uncovered while the group may be closed.
    void EnableWhenOpen(Ref<Collider> collider) { memory.Enable(collider); }

    FIELDS(ColliderGroup, colliders)
    OPERATIONS(ColliderGroup, CloseColliders, RestoreColliders, EnableWhenOpen)

  protected:
    ColliderMemory memory;
};
