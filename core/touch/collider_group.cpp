#include "core/touch/collider_group.h"

#include <algorithm>

void ColliderMemory::Close(const std::vector<Ref<Collider>>& colliders) {
    for (auto& collider : colliders) {
        if (!collider) continue;
        if (!std::ranges::count(closed, collider, &Entry::collider))
            closed.push_back({collider, collider->IsEnabled()});
        collider->Off();
    }
}

void ColliderMemory::Restore() {
    for (auto& [collider, wasEnabled] : std::exchange(closed, {}))
        if (collider) collider->SetEnabled(wasEnabled);
}

COMPONENT(ColliderGroup, Component)
