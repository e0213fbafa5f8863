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
    /// Does nothing when nothing is closed.
    void Restore();

  private:
    struct Entry {
        Ref<Collider> collider;
        bool wasEnabled;
    };

    std::vector<Entry> closed;
};

class ColliderGroup : public Component {
  public:
    std::vector<Ref<Collider>> colliders;

    void CloseColliders() { memory.Close(colliders); }
    void RestoreColliders() { memory.Restore(); }

    FIELDS(ColliderGroup, colliders)
    OPERATIONS(ColliderGroup, CloseColliders, RestoreColliders)

  private:
    ColliderMemory memory;
};
