// For components that need to know what is inside a trigger, besides what enters and exits.
#pragma once

class Collider;

class TriggerStayListener {
  public:
    virtual ~TriggerStayListener() = default;
    /// Called on both objects at every physics step of an overlap, the first too, after that step's exits and enters.
    virtual void OnTriggerStay(Collider& other) = 0;
};
