/*
 * Switches colliders off and later gives each the state it had, which is kept in `closed` from
 * Close or Note until Restore.
 */
#include "core/touch/collider_group.h"

ColliderMemory::Entry* ColliderMemory::Find(const Ref<Collider>& collider) {
    for (auto& entry : closed)
        if (entry.collider == collider) return &entry;
    return nullptr;
}

void ColliderMemory::Close(const std::vector<Ref<Collider>>& colliders) {
    for (auto& collider : colliders) {
        if (!collider) continue;
        // A second Close must not record the collider again: it is off by now, and Restore would
        // leave it off.
        if (!Find(collider)) closed.push_back({collider, collider->IsEnabled()});
        collider->Off();
    }
}

void ColliderMemory::Note(const std::vector<Ref<Collider>>& colliders) {
    closed.clear();
    for (auto& collider : colliders)
        if (collider) closed.push_back({collider, collider->IsEnabled()});
}

void ColliderMemory::Restore() {
    // The list is emptied before any collider is switched, so a second Restore finds nothing to
    // do.
    for (auto& [collider, wasEnabled] : std::exchange(closed, {}))
        if (collider) collider->SetEnabled(wasEnabled);
}

void ColliderMemory::Enable(const Ref<Collider>& collider) {
    if (auto entry = Find(collider))
        entry->wasEnabled = true;
    else if (collider)
        collider->On();
}

bool ColliderMemory::IsMeantToBeOn(const Ref<Collider>& collider) {
    auto entry = Find(collider);
    return entry ? entry->wasEnabled : collider && collider->IsEnabled();
}

COMPONENT(ColliderGroup, Component)
