/*
 * Keeps clones of prefabs for reuse instead of making a new one for each spawn. Every PrefabPool
 * has two lists: Make puts a hidden clone into waiting, Spawn moves it to spawned and shows it,
 * and Despawn takes it back. The slow preload and the cull run over several frames and look their
 * pool up by index after each wait, because prefabs can grow or be cleared in between. PoolManager
 * gives access to the pools of the manager that is current.
 */
#include "core/scenery/object_pool.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"

namespace MyPool {

int PrefabPool::TotalCount() {
    // Instances can be destroyed from elsewhere, so counting first sweeps out the empty and dying
    // entries of both lists.
    for (auto list : {&spawned, &waiting}) std::erase_if(*list, [](auto& one) { return !one || one->IsDying(); });
    return int(spawned.size() + waiting.size());
}

void PoolManager::Awake() { Instance = all.emplace_back(this); }
void PoolManager::OnDestroy() {
    std::erase(all, this);
    // The manager that awoke last among the remaining ones takes over, or none.
    Instance = all.empty() ? nullptr : all.back();
}

SpawnPool* PoolManager::Pool(PoolName name) {
    auto index = size_t(name);
    return Instance && index < Instance->ListPool.size() ? Instance->ListPool[index].Get() : nullptr;
}

// Making instances

void SpawnPool::Awake() {
    for (auto& pool : prefabs) Preload(pool);
}

PrefabPool& SpawnPool::PoolOf(Object& prefab) {
    for (auto& pool : prefabs)
        if (pool.prefab == &prefab) return pool;
    // Growing the vector can move the pools, so references to other pools taken earlier must not
    // be used after this.
    auto& pool = prefabs.emplace_back();
    pool.prefab = &prefab;
    Preload(pool);
    return pool;
}

Object& SpawnPool::Make(PrefabPool& pool) {
    auto& made = Clone(*pool.prefab, Group());
    made.Hide();
    made.name += Format("{0:000}", ++pool.made);
    if (matchPoolScale) made.SetLocalScale({1, 1});
    pool.waiting.push_back(&made);
    return made;
}

void SpawnPool::Preload(PrefabPool& pool) {
    if (!pool.prefab) return;
    // Preloading must not exceed the limit: 10 wanted with a limit of 6 makes 6.
    if (pool.limitInstances) pool.preloadAmount = std::min(pool.preloadAmount, pool.limitAmount);
    if (pool.preloadTime)
        PreloadSlowly(size_t(&pool - prefabs.data()));
    else
        while (pool.TotalCount() < pool.preloadAmount) Make(pool);
}

Task SpawnPool::PreloadSlowly(size_t index) {
    co_await Seconds(prefabs[index].preloadDelay);
    for (int frame = 1; index < prefabs.size() && prefabs[index].prefab; ++frame) {
        auto& pool = prefabs[index];
        // Spreads the clones evenly: 10 over 4 frames are due as 2, 5, 7 and 10. At least one
        // frame is assumed, which also avoids dividing by zero.
        int frames = std::max(1, pool.preloadFrames), due = pool.preloadAmount * std::min(frame, frames) / frames;
        while (pool.TotalCount() < due) Make(pool);
        if (frame >= frames) co_return;
        co_await NextFrame();
    }
}

// Spawning

Object* SpawnPool::Spawn(const std::string& prefabName, Vector2 place, Object* parent) {
    std::string names;
    for (auto& pool : prefabs) {
        if (!pool.prefab) continue;
        if (pool.prefab->name == prefabName) return Spawn(*pool.prefab, place, parent);
        names += (names.empty() ? "" : ", ") + pool.prefab->name;
    }
    LogError("A Prefab with the name '" + prefabName + "' not found. \nPrefabs=[" + names + "]");
    return nullptr;
}

Object* SpawnPool::Spawn(Object& prefab, Vector2 place, Object* parent) {
    auto& pool = PoolOf(prefab);
    // Called for its sweep only, so that the lists read below hold no dead entries.
    pool.TotalCount();
    // New spawns go to the back of the list, so the front is the oldest. At the limit it is taken
    // back and becomes available for this call.
    if (pool.limitInstances && pool.limitFIFO && !pool.spawned.empty() && int(pool.spawned.size()) >= pool.limitAmount)
        Despawn(*pool.spawned.front());
    if (pool.waiting.empty()) {
        // At the limit without limitFIFO there is no instance to give, so callers must expect
        // null.
        if (pool.IsFull()) return nullptr;
        Make(pool);
    }
    auto& instance = *pool.waiting.front();
    pool.waiting.erase(pool.waiting.begin());
    pool.spawned.push_back(&instance);

    // With dontReparent and no parent given, the instance stays where it hangs.
    if (parent || !dontReparent) instance.SetParent(parent ? *parent : Group());
    // A zero place counts as none given and means the group's position.
    instance.SetPosition(place == Vector2() ? Group().Position() : place);
    instance.SetAngle(prefab.LocalAngle());
    instance.Show();
    // Listeners are told after the instance is placed and shown, so they can read its final
    // position.
    Tell(instance, &PoolListener::OnSpawned);
    return &instance;
}

void SpawnPool::Tell(Object& instance, void (PoolListener::*event)(SpawnPool&)) {
    for (auto component : instance.GetAllBelow<Component>())
        if (auto listener = dynamic_cast<PoolListener*>(component)) (listener->*event)(*this);
}

// Taking back

void SpawnPool::Despawn(Object& instance) {
    for (auto& pool : prefabs) {
        // An instance that isn't listed as spawned in any pool is left alone, so a second Despawn
        // does nothing.
        auto found = std::find(pool.spawned.begin(), pool.spawned.end(), Ref<Object>(&instance));
        if (found == pool.spawned.end()) continue;
        pool.spawned.erase(found);
        pool.waiting.push_back(&instance);
        // Told before hiding and reparenting, while the instance is still where its borrower had
        // it.
        Tell(instance, &PoolListener::OnDespawned);
        instance.Hide();
        if (!dontReparent) instance.SetParent(Group());
        if (pool.cullDespawned && !pool.isCulling && pool.TotalCount() > pool.cullAbove)
            Cull(size_t(&pool - prefabs.data()));
        return;
    }
}

void SpawnPool::DespawnAfter(Object& instance, float seconds) {
    if (seconds <= 0) return Despawn(instance);
    WaitAndDespawn(&instance, seconds);
}
Task SpawnPool::WaitAndDespawn(Ref<Object> instance, float seconds) {
    for (; seconds > 0; seconds -= gameTime.delta) {
        co_await NextFrame();
        // An instance that was destroyed or went inactive meanwhile ends the wait.
        if (!instance || !instance->IsActive()) co_return;
    }
    Despawn(*instance);
}

void SpawnPool::TakeBackFrom(const Object& borrower) {
    // Walks over a copy, because Despawn erases from the spawned list.
    for (auto& pool : prefabs)
        for (auto& instance : std::vector(pool.spawned))
            if (instance && instance->IsInside(borrower)) Despawn(*instance);
}

Task SpawnPool::Cull(size_t index) {
    prefabs[index].isCulling = true;
    while (index < prefabs.size() && prefabs[index].TotalCount() > prefabs[index].cullAbove) {
        // The delay comes before each pass, so instances just returned can still be reused for a
        // while.
        co_await Seconds(prefabs[index].cullDelay);
        if (index >= prefabs.size()) co_return;
        auto& pool = prefabs[index];
        for (int i = 0; i < pool.cullMaxPerPass && !pool.waiting.empty() && pool.TotalCount() > pool.cullAbove; ++i)
            pool.waiting.front()->Destroy();
    }
    if (index < prefabs.size()) prefabs[index].isCulling = false;
}

void SpawnPool::destroypool() {
    // Ends the pending waits first, so none resumes on pools that are about to go. Spawned
    // instances are destroyed along with the waiting ones, so borrowers lose theirs too.
    StopWaiting(true);
    for (auto& pool : prefabs)
        for (auto list : {&pool.spawned, &pool.waiting})
            for (auto& instance : *list)
                if (instance) instance->Destroy();
    prefabs.clear();
}

}  // namespace MyPool

COMPONENT(MyPool::SpawnPool, Component)
COMPONENT(MyPool::PoolManager, Component)
