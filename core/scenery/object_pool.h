// Object pools.
//
//     - object: Pools
//       components: [MyPool::PoolManager: Effects]
//       children:
//         - object: Effects
//           components: [MyPool::SpawnPool: {prefabs: {prefab: Spark, preloadAmount: 3}}]
//           children: [{object: Spark, hidden: true, picture: star}]
//
// A spawned object may be destroyed with its parent; the pool then forgets it.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/description.h"

namespace MyPool {

enum class PoolName : int { BoardNodePool };

class SpawnPool;

/// Components that derive from this are notified when their object, or an ancestor, is spawned or despawned.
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
    bool limitFIFO = false;  // at the limit the oldest instance is despawned
    bool cullDespawned = false;
    int cullAbove = 50;
    float cullDelay = 60;
    int cullMaxPerPass = 5;

    FIELDS(PrefabPool, prefab, preloadAmount, preloadTime, preloadFrames, preloadDelay, limitInstances, limitAmount,
           limitFIFO, cullDespawned, cullAbove, cullDelay, cullMaxPerPass)

    int TotalCount();
    bool IsFull() { return limitInstances && TotalCount() >= limitAmount; }

    // Oldest first; destroyed ones are removed at the next count
    std::vector<Ref<Object>> spawned, waiting;
    int made = 0;
    bool isCulling = false;
};

class SpawnPool : public Component {
  public:
    std::vector<PrefabPool> prefabs;
    Ref<Object> group;  // parent of the instances; the pool's object when null
    bool matchPoolScale = false;
    bool dontReparent = false;

    void Awake() override;
    /// Without a parent it stays in the pool's group. nullptr at the limit, and for an unknown name.
    Object* Spawn(const std::string& prefabName, Vector2 place, Object* parent = nullptr);
    Object* Spawn(Object& prefab, Vector2 place, Object* parent = nullptr);
    /// Ignores an object that is already despawned or is not of this pool.
    void Despawn(Object& instance);
    /// Despawns it after a delay and moves it back under the pool, unless it is hidden before.
    void DespawnAfter(Object& instance, float seconds);
    /// Despawns all instances below an object that is about to be destroyed.
    void TakeBackFrom(const Object& borrower);
    void destroypool();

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
    static inline Ref<PoolManager> Instance;  // the youngest: a level's own serves until the level leaves
    std::vector<Ref<SpawnPool>> ListPool;     // by PoolName

    void Awake() override;
    void OnDestroy() override;
    /// nullptr when there is no such pool.
    static SpawnPool* Pool(PoolName name = PoolName::BoardNodePool);

    FIELDS(PoolManager, ListPool)

  private:
    static inline std::vector<Ref<PoolManager>> all;  // by age
};

}  // namespace MyPool
