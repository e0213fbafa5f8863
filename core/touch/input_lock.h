// Holds touches back for as long as it lives: as a local variable of a task, a member, or beside a step list.
//
//     Task Cut() {
//         const InputLock busy = InputLock::On({object});    // what takes part; everything else answers
//         co_await Seconds(1);
//     }
//
// No touch is lost: a finger that has pressed a held thing takes it up as soon as it may, if it is still down; a tap or
// a drag that was over sooner is played then, if that is not long ago; and what is let go over a held target waits
// there. Locks may overlap; each counts by itself.
#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

class BaseInteractableObject;
class Object;

class [[nodiscard]] InputLock {
  public:
    InputLock() = default;  // holds nothing
    /// The level that this piece belongs to, where the player has to watch. A drag that is under way is cancelled.
    static InputLock OnScene(const Object& piece);
    /// These objects, with all that is below them.
    static InputLock On(std::initializer_list<const Object*> things);

    void Add(BaseInteractableObject& item);
    void End() { token.reset(); }
    explicit operator bool() const { return bool(token); }

  private:
    friend class InputLocks;
    std::shared_ptr<void> token;  // whoever is held knows it weakly
};

/// Those that hold one thing, or one scene.
class InputLocks {
  public:
    void Add(InputLock& lock);
    bool Hold() const;

  private:
    std::vector<std::weak_ptr<void>> tokens;
};
