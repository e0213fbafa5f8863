// Scene objects: a name, a transform, ordered children, and components.
#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

class Box;

/// What the interface does for objects. engine/widgets/box.cpp is it.
class ObjectLayout {
  public:
    virtual Box* AsBox(Component& component) const = 0;
    /// Invalidates the layouts around the object.
    virtual void Rearrange(Object& changed) const = 0;
    /// Brings canvases to the camera and boxes to their places.
    virtual void Settle() const = 0;
    virtual Rect AreaOf(const Object& object) const = 0;

  protected:
    ~ObjectLayout() = default;
};

class Object : public Trackable {
  public:
    std::string name;
    std::string tag;

    explicit Object(std::string name = {}) : name(std::move(name)) {}
    ~Object() override;

    // Shown and hidden

    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    void SetShown(bool shown);
    /// Its own active flag, regardless of its parents.
    bool IsShown() const { return isShown; }
    /// Whether it is in a scene, and it and all its parents are shown.
    bool IsActive() const { return isActive; }
    /// Whether it is active, or has been at any time.
    bool WasActive() const { return wasActive; }
    /// Takes effect at the end of the frame; until then its code runs on. Destroying twice is harmless.
    void Destroy();
    /// Marked for destruction: excluded from searches, picking and broadcasts.
    bool IsDying() const { return isDying; }

    // Tree

    Object* Parent() const { return parent; }
    Object& Root();
    const std::vector<std::unique_ptr<Object>>& Children() const { return children; }
    Object& AddChild(std::string name);
    /// Takes ownership of a built tree; its active objects wake inside the call.
    Object& Adopt(std::unique_ptr<Object> child);
    /// Keeps the world transform, or else the local one.
    void SetParent(Object& parent, bool keepsPlace = true);
    size_t SiblingIndex() const;
    void SetSiblingIndex(size_t index);
    bool IsInside(const Object& ancestor) const;
    /// A direct child by name, or a descendant by "Child/Grandchild"; dying objects are skipped.
    Object* Find(std::string_view path) const;
    /// The first of this name anywhere below.
    Object* FindBelow(std::string_view name) const;
    /// "Level14/Boat/Oar", for messages.
    std::string Path() const;
    /// Whether its path is this one, or ends with it: "Lamp" or "Table/Lamp".
    bool IsCalled(std::string_view path) const;

    // Components

    /// The first that is a T, in the order they were added.
    template <class T>
    T* Get() const {
        for (auto& component : components)
            if (auto found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        for (auto& component : components)
            if (auto found = dynamic_cast<T*>(component.get())) all.push_back(found);
        return all;
    }
    /// Searches itself and its descendants, except dying ones; hidden ones only when asked.
    template <class T>
    std::vector<T*> GetAllBelow(bool hiddenToo = true) const {
        std::vector<T*> all;
        Visit(hiddenToo, [&](const Object& object) {
            for (auto found : object.GetAll<T>()) all.push_back(found);
        });
        return all;
    }
    template <class T>
    T* GetBelow() const {
        if (isDying) return nullptr;
        if (auto own = Get<T>()) return own;
        for (auto& child : children)
            if (auto found = child->GetBelow<T>()) return found;
        return nullptr;
    }
    template <class T>
    T* GetAbove() const {
        for (auto object = this; object; object = object->parent)
            if (auto found = object->Get<T>()) return found;
        return nullptr;
    }
    /// Complete when the call returns: awake and enabled if the object is active.
    template <std::derived_from<Component> T>
    T& Add() {
        return static_cast<T&>(Add(std::make_unique<T>(), HooksOf<T>()));
    }
    Component& Add(std::unique_ptr<Component> component, unsigned hooks);
    void Remove(Component& component);
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    /// Its layout box; nullptr for objects of the scene.
    Box* GetBox() const { return box; }
    /// What its box covers, or else its picture, around its own place. Empty where it has neither.
    Rect Area() const { return layout->AreaOf(*this); }
    /// Whether it or an ancestor has a box, so that its units are design pixels.
    bool IsInInterface() const;

    // Transform. Local values are relative to the parent; all others are in the world.

    Vector2 LocalPosition() const {
        if (arePlacesStale) layout->Settle();
        return localPosition;
    }
    void SetLocalPosition(Vector2 position);
    Vector2 Position() const { return World().origin; }
    void SetPosition(Vector2 position);
    /// Degrees, 0 to below 360.
    float LocalAngle() const { return localAngles.z; }
    void SetLocalAngle(float degrees) { SetLocalAngles({localAngles.x, localAngles.y, degrees}); }
    float Angle() const;
    void SetAngle(float degrees);
    /// Rotation about x or y foreshortens a flat picture, and mirrors it past 90 degrees.
    Vector3 LocalAngles() const { return localAngles; }
    void SetLocalAngles(Vector3 degrees);
    Vector2 LocalScale() const { return localScale; }
    void SetLocalScale(Vector2 scale);
    /// Takes over another's local transform. Stale layouts stay stale: whoever has a box is laid out anew anyway.
    void CopyTransform(const Object& other);
    /// Of itself and all parents together.
    Vector2 WorldScale() const;
    const Affine& World() const;
    /// Invalidates the layouts around it; they are recomputed before any position is read.
    void Rearrange() { layout->Rearrange(*this); }

    /// Visits itself and its descendants in hierarchy order, except dying ones.
    template <class Function>
    void Visit(bool hiddenToo, const Function& function) const {
        if (isDying || (!hiddenToo && !isActive)) return;
        function(*this);
        for (size_t i = 0; i < children.size(); ++i) children[i]->Visit(hiddenToo, function);
    }

    /// Changes whenever an object or a component is added, moved within the tree or destroyed, anywhere.
    static unsigned TreeVersion() { return treeVersion; }

    /// The data folder of the file it came from: its own pictures, sounds and texts lie there.
    const std::string& Folder() const;
    void SetFolder(std::string dataFolder) { folder = std::move(dataFolder); }

  private:
    friend class Box;
    friend class Camera;
    friend class Component;
    friend class Scene;
    friend struct DrawingRank;

    void Wake();
    void Enable();
    void Sleep();
    void MarkDying();
    static void MarkTreeChanged();
    void MarkMoved();
    Affine Local() const;

    static inline const ObjectLayout* layout = nullptr;
    static inline unsigned treeVersion = 0;
    static inline bool arePlacesStale = false;  // a canvas has to follow the camera, or boxes have to be laid out

    Object* parent = nullptr;
    std::vector<std::unique_ptr<Object>> children;
    std::vector<std::unique_ptr<Component>> components;
    std::vector<std::unique_ptr<Component>> removed;  // kept to the end of the frame: their code may still run
    Box* box = nullptr;
    std::string folder;
    bool isShown = true, isActive = false, wasActive = false, isDying = false;
    bool isFollowed = false;  // canvases move with it

    Vector2 localPosition, localScale = {1, 1};
    Vector3 localAngles;
    mutable Affine world;
    mutable bool isMoved = true;

    int drawingIndex = 0;                  // place in the hierarchy, numbered by the scene
    const Object* sortingGroup = nullptr;  // the outermost one around it
    const struct Surroundings* surroundings = nullptr;
};

template <class T>
T* Component::Get() const {
    return object->Get<T>();
}
