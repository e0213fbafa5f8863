// Things that come and go often are kept and used again.
//
//     - object: Pools
//       components: [MyPool::PoolManager: Effects]
//       children:
//         - object: Effects
//           components: [MyPool::SpawnPool: {prefabs: {prefab: Spark, preloadAmount: 3}}]
//           children: [{object: Spark, hidden: true, picture: star}]
//
// Spawned ones may be given to a parent that is destroyed with them: the pool forgets those.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/description.h"

namespace MyPool {

enum class PoolName : int { BoardNodePool };

class SpawnPool;

/// A component that is one of these too is told when its object, or one above it, comes and goes.
class PoolListener {
  public:
    virtual ~PoolListener() = default;
    virtual void OnSpawned(SpawnPool&) {}
    virtual void OnDespawned(SpawnPool&) {}
};

/// The copies of one template.
class PrefabPool {
  public:
    Ref<Object> prefab;
    int preloadAmount = 1;
    bool preloadTime = false;  // over some frames, after a delay
    int preloadFrames = 2;
    float preloadDelay = 0;
    bool limitInstances = false;
    int limitAmount = 100;
    bool limitFIFO = false;  // at the limit the oldest one is taken back
    bool cullDespawned = false;
    int cullAbove = 50;
    float cullDelay = 60;
    int cullMaxPerPass = 5;

    FIELDS(PrefabPool, prefab, preloadAmount, preloadTime, preloadFrames, preloadDelay, limitInstances, limitAmount,
           limitFIFO, cullDespawned, cullAbove, cullDelay, cullMaxPerPass)

    int TotalCount();
    bool IsFull() { return limitInstances && TotalCount() >= limitAmount; }

    // In the order in which they came here; dead ones are forgotten with the next count
    std::vector<Ref<Object>> spawned, waiting;
    int made = 0;
    bool isCulling = false;
};

class SpawnPool : public Component {
  public:
    std::vector<PrefabPool> prefabs;
    Ref<Object> group;  // holds the instances; itself where none is named
    bool matchPoolScale = false;
    bool dontReparent = false;

    void Awake() override;
    /// Without a parent it stays in the pool's group. None at the limit, and for an unknown name.
    Object* Spawn(const std::string& prefabName, Vector2 place, Object* parent = nullptr);
    Object* Spawn(Object& prefab, Vector2 place, Object* parent = nullptr);
    /// One that is waiting already, or was never from here, is left alone.
    void Despawn(Object& instance);
    /// Unless it is hidden before that; it goes back under the pool.
    void DespawnAfter(Object& instance, float seconds);
    /// All that it has lent to somebody who is about to go.
    void TakeBackFrom(const Object& borrower);
    void DestroyPool();

    FIELDS(SpawnPool, prefabs, group, matchPoolScale, dontReparent)

  private:
    Object& Group() const { return group ? *group : *object; }
    PrefabPool& PoolOf(Object& prefab);
    void Preload(PrefabPool& pool);
    Object& Make(PrefabPool& pool);
    void Tell(Object& instance, void (PoolListener::*event)(SpawnPool&));

    Task PreloadSlowly(size_t pool);
    Task Cull(size_t pool);
    Task WaitAndDespawn(Ref<Object> instance, float seconds);
};

class PoolManager : public Component {
  public:
    static inline Ref<PoolManager> Instance;
    std::vector<Ref<SpawnPool>> ListPool;  // by PoolName

    void Awake() override { Instance = this; }
    /// None when there is no such pool.
    static SpawnPool* Pool(PoolName name = PoolName::BoardNodePool);

    FIELDS(PoolManager, ListPool)
};

}  // namespace MyPool
