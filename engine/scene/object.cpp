/*
 * Keeps the tree of scene objects and passes its changes on to their components. Showing or
 * attaching a subtree wakes it first and enables it in a second pass, so a component that turns on
 * finds those around it awake. World transforms are only marked as moved, and computed when next
 * read. Destroyed objects and removed components are not freed here but queued in the scene's
 * doomed list.
 */
#include "engine/scene/object.h"

#include <algorithm>

#include "engine/scene/hooks.h"
#include "engine/scene/scene.h"

Object::~Object() = default;

// Shown and hidden

void Object::SetShown(bool shown) {
    AssertMainThread("The scene");
    if (isShown == shown) return;
    isShown = shown;
    Rearrange();
    scene.isDrawingOrderStale |= shown;
    if (!shown) return Sleep();
    // Below a hidden parent only the flag changes; the parent's own Wake picks this object up
    // later.
    if (isDying || !parent || !parent->isActive) return;
    Wake();
    Enable();
}

// Indexed loops, since an Awake may add components or children and so reallocate the vectors.
// Anything added meanwhile finds isActive set and is woken by Add or Adopt.
void Object::Wake() {
    if (!isShown || isDying) return;
    isActive = wasActive = true;
    for (size_t i = 0; i < components.size(); ++i) {
        auto& component = *components[i];
        // Awake runs once in a component's life, however often the object is hidden and shown.
        if (std::exchange(component.isAwake, true)) continue;
        CallHook(component, &Component::Awake);
    }
    for (size_t i = 0; i < children.size(); ++i) children[i]->Wake();
}

// A component may hide the object while turning on; testing isActive at every step then leaves the
// rest off.
void Object::Enable() {
    for (size_t i = 0; i < components.size() && isActive; ++i) components[i]->TurnOn();
    for (size_t i = 0; i < children.size() && isActive; ++i) children[i]->Enable();
}

void Object::Sleep() {
    if (!isActive) return;
    // Cleared before the components turn off, so that a nested Sleep returns at once and a running
    // Enable stops.
    isActive = false;
    for (size_t i = 0; i < components.size(); ++i) {
        components[i]->TurnOff();
        components[i]->StopWaiting(false);
    }
    for (size_t i = 0; i < children.size(); ++i) children[i]->Sleep();
}

void Object::Destroy() {
    AssertMainThread("The scene");
    if (isDying || !parent) return;
    MarkDying();
    Rearrange();
    scene.doomed.push_back(this);
}

void Object::MarkDying() {
    isDying = true;
    ++treeVersion;
    for (auto& child : children) child->MarkDying();
}

// Tree

void Object::MarkTreeChanged() {
    ++treeVersion;
    scene.isDrawingOrderStale = true;
}

Object& Object::Root() {
    auto object = this;
    while (object->parent) object = object->parent;
    return *object;
}

Object& Object::AddChild(std::string childName) { return Adopt(std::make_unique<Object>(std::move(childName))); }

// The child is linked and marked before it wakes, so its Awake already sees the parent and the new
// place. Under a dying parent it is marked dying first, which keeps Wake from doing anything.
Object& Object::Adopt(std::unique_ptr<Object> child) {
    Object& added = *child;
    added.parent = this;
    children.push_back(std::move(child));
    MarkTreeChanged();
    added.MarkMoved();
    added.Rearrange();
    if (isDying) added.MarkDying();
    if (isActive) {
        added.Wake();
        added.Enable();
    }
    return added;
}

void Object::SetParent(Object& newParent, bool keepsPlace) {
    // IsInside counts the object itself, so this also refuses to make it its own parent.
    if (&newParent == parent || newParent.IsInside(*this)) return;
    // Read while the old parent is still linked, because all three are derived from it.
    Vector2 place = Position(), worldScale = WorldScale();
    float angle = Angle();

    parent->Rearrange();
    auto& siblings = parent->children;
    auto mine = std::find_if(siblings.begin(), siblings.end(), [&](auto& child) { return child.get() == this; });
    // Ownership is taken out before the erase, which would otherwise delete this very object.
    auto self = std::move(*mine);
    siblings.erase(mine);
    parent = &newParent;
    newParent.children.push_back(std::move(self));
    MarkTreeChanged();
    MarkMoved();
    Rearrange();
    if (newParent.isDying) MarkDying();
    if (isDying) scene.doomed.push_back(this);  // what destroyed it may have been its old parent

    if (keepsPlace) {
        SetPosition(place);
        SetAngle(angle);
        Vector2 around = newParent.WorldScale();
        // A world scale of 2 under a parent of 4 becomes a local 0.5. A parent flattened to 0
        // cannot be divided by, so the local scale stays.
        if (around.x != 0 && around.y != 0) SetLocalScale({worldScale.x / around.x, worldScale.y / around.y});
    }
    if (!newParent.isActive) return Sleep();
    // Moving between active parents runs no hooks.
    if (isActive) return;
    Wake();
    Enable();
}

size_t Object::SiblingIndex() const {
    if (!parent) return 0;
    auto& siblings = parent->children;
    return size_t(std::find_if(siblings.begin(), siblings.end(), [&](auto& child) { return child.get() == this; }) -
                  siblings.begin());
}

void Object::SetSiblingIndex(size_t index) {
    if (!parent) return;
    auto& siblings = parent->children;
    auto from = siblings.begin() + long(SiblingIndex()),
         to = siblings.begin() + long(std::min(index, siblings.size() - 1));
    // Rotating keeps the order of the others: in A B C D, moving A to index 2 gives B C A D.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    MarkTreeChanged();
    Rearrange();
}

bool Object::IsInside(const Object& ancestor) const {
    for (auto object = this; object; object = object->parent)
        if (object == &ancestor) return true;
    return false;
}

// Where siblings share a name, each is tried in turn until one also has the rest of the path.
Object* Object::Find(std::string_view path) const {
    auto slash = path.find('/');
    for (auto& child : children) {
        if (child->isDying || child->name != path.substr(0, slash)) continue;
        if (slash == path.npos) return child.get();
        if (auto found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

Object* Object::FindBelow(std::string_view wanted) const {
    for (auto& child : children) {
        if (child->isDying) continue;
        if (child->name == wanted) return child.get();
        if (auto found = child->FindBelow(wanted)) return found;
    }
    return nullptr;
}

// The topmost object's name is left out, except in its own path.
std::string Object::Path() const { return parent && parent->parent ? parent->Path() + "/" + name : name; }

// Compares from the end without building the path: for "Table/Lamp", Lamp strips its name and asks
// its parent about "Table". In "BigLamp" no slash precedes the name, so it fails.
bool Object::IsCalled(std::string_view path) const {
    if (!path.ends_with(name)) return false;
    path.remove_suffix(name.size());
    if (path.empty()) return true;
    return path.back() == '/' && parent && parent->parent && parent->IsCalled(path.substr(0, path.size() - 1));
}

const std::string& Object::Folder() const {
    static const std::string none;
    for (auto object = this; object; object = object->parent)
        if (!object->folder.empty()) return object->folder;
    return none;
}

// Components

Component& Object::Add(std::unique_ptr<Component> component, unsigned hooks) {
    Component& added = *component;
    added.object = this;
    added.hooks = hooks;
    components.push_back(std::move(component));
    MarkTreeChanged();
    if (auto place = layout->AsBox(added)) box = place;
    if (box) Rearrange();
    if (!isActive) return added;
    added.isAwake = true;
    CallHook(added, &Component::Awake);
    // Awake may have hidden the object.
    if (isActive) added.TurnOn();
    return added;
}

bool Object::IsInInterface() const {
    for (auto object = this; object; object = object->parent)
        if (object->box) return true;
    return false;
}

void Object::Remove(Component& component) {
    auto found = std::find_if(components.begin(), components.end(), [&](auto& own) { return own.get() == &component; });
    if (found == components.end()) return;
    component.TurnOff();
    component.StopWaiting(true);
    // A component that never woke gets no OnDestroy.
    if (component.isAwake) CallHook(component, &Component::OnDestroy);
    MarkTreeChanged();
    if (box && box == layout->AsBox(component)) box = nullptr;
    removed.push_back(std::move(*found));
    components.erase(found);
    scene.doomed.push_back(this);
}

// Place

void Object::MarkMoved() {
    if (isMoved) return;  // then everything below is marked too
    isMoved = true;
    arePlacesStale |= isFollowed;
    for (auto& child : children) child->MarkMoved();
}

// Turning about y narrows the width and about x the height: 60 degrees halve it, 180 mirror it.
Affine Object::Local() const {
    Vector2 seen = localScale;
    if (localAngles.x != 0 || localAngles.y != 0)
        seen = {seen.x * std::cos(Radians(localAngles.y)), seen.y * std::cos(Radians(localAngles.x))};
    return Affine::Turned(localAngles.z, seen, localPosition);
}

const Affine& Object::World() const {
    // Settling can move objects, so it has to come before the test of isMoved.
    if (arePlacesStale) layout->Settle();
    if (!isMoved) return world;
    // Asking the parent first brings everything above up to date, which keeps the rule MarkMoved
    // stops on: nothing below a moved object is unmarked.
    world = parent ? parent->World() * Local() : Local();
    isMoved = false;
    return world;
}

void Object::SetLocalPosition(Vector2 position) {
    if (position == localPosition) return;
    localPosition = position;
    MarkMoved();
}

void Object::SetPosition(Vector2 position) {
    if (!parent) return SetLocalPosition(position);
    // A parent with a zero scale has no inverse; the object then stays where it is.
    if (parent->World().Determinant() != 0) SetLocalPosition(parent->World().Inverse() * position);
}

void Object::SetLocalAngles(Vector3 degrees) {
    auto turned = [](float angle) {
        // fmod keeps the sign, so -90 stays -90 and is lifted to 270, while 725 becomes 5.
        angle = std::fmod(angle, 360.f);
        return angle < 0 ? angle + 360 : angle;
    };
    degrees = {turned(degrees.x), turned(degrees.y), turned(degrees.z)};
    if (degrees == localAngles) return;
    localAngles = degrees;
    MarkMoved();
}

float Object::Angle() const {
    // A negative width points the right axis backwards; flipping it back makes an unturned
    // mirrored object read 0, not 180.
    Vector2 right = World().right * (WorldScale().x < 0 ? -1 : 1);
    float angle = Degrees(std::atan2(right.y, right.x));
    return angle < 0 ? angle + 360 : angle;
}

// For a world angle of 10 under a parent at 350, this passes -340, which is stored as 20.
void Object::SetAngle(float degrees) { SetLocalAngle(degrees - (parent ? parent->Angle() : 0)); }

void Object::SetLocalScale(Vector2 scale) {
    if (scale == localScale) return;
    localScale = scale;
    MarkMoved();
}

void Object::CopyTransform(const Object& other) {
    SetLocalPosition(other.localPosition);
    SetLocalAngles(other.localAngles);
    SetLocalScale(other.localScale);
}

// Multiplies the local scales axis by axis, without regard to rotations in between.
Vector2 Object::WorldScale() const {
    if (arePlacesStale) layout->Settle();
    Vector2 scale = localScale;
    for (auto above = parent; above; above = above->parent) scale = scale * above->localScale;
    return scale;
}
