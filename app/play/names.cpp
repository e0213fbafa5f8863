/*
 * Turns the names that plays use into objects of the running scene, and an object into the point
 * to touch. A name is split into path, number and caption. The path is looked up in the whole
 * tree, and the result is then narrowed to active objects or to those with the caption. Lookups by
 * path are shared through a static cache that lasts until the tree's version changes.
 */
#include "app/play/names.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <stdexcept>
#include <vector>

#include "engine/base/nearest.h"
#include "engine/graphics/renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

namespace {

std::string CaptionOf(const Object& object) {
    for (auto renderer : object.GetAllBelow<Renderer>())
        if (auto caption = renderer->Caption(); !caption.empty()) return caption;
    return {};
}

bool CanBeTouched(const Object& object) {
    auto collider = object.Get<Collider>();
    auto control = object.Get<Control>();
    return (collider && collider->IsOn()) || (control && control->IsUsable());
}

// Read from the back: "Door(red-door)" has 14 characters with the bracket at 4, so the caption is
// the 8 characters from 5 on. The caption goes first so that a '#' inside it is not taken for a
// number. In "Door#2(red)" the number counts only doors with that caption.
struct Wanted {
    std::string path, caption;
    size_t number = 0;  // from 1; 0 means the only one

    explicit Wanted(std::string_view name) {
        if (name.ends_with(')')) {
            auto open = name.find('(');
            caption = name.substr(open + 1, name.size() - open - 2);
            name = name.substr(0, open);
        }
        if (auto hash = name.rfind('#'); hash != name.npos) {
            // Without digits after the '#', number stays 0, as if none had been given.
            std::from_chars(name.data() + hash + 1, name.data() + name.size(), number);
            name = name.substr(0, hash);
        }
        path = name;
    }
};

/// Hidden ones too. While a play waits, it asks for the same name in every frame.
const std::vector<Object*>& AllCalled(const std::string& path) {
    static std::map<std::string, std::vector<Object*>> known;
    static unsigned version = 0;
    // A changed tree may have lost objects, so no pointer from before may be handed out again.
    if (std::exchange(version, Object::TreeVersion()) != Object::TreeVersion()) known.clear();
    // An empty result is kept as well, so a name that is not there yet costs one walk per tree
    // version and not one per frame.
    auto [all, isNew] = known.try_emplace(path);
    if (isNew)
        scene.Root().Visit(true, [&](const Object& object) {
            if (object.IsCalled(path)) all->second.push_back(const_cast<Object*>(&object));
        });
    return all->second;
}

std::vector<Object*> FindAll(const Wanted& wanted, bool hiddenToo) {
    // A copy, since the filter below must not remove anything from the cache.
    auto found = AllCalled(wanted.path);
    std::erase_if(found, [&](auto object) {
        return (!hiddenToo && !object->IsActive()) || (!wanted.caption.empty() && CaptionOf(*object) != wanted.caption);
    });
    return found;
}

std::string Choices(const std::vector<Object*>& objects) {
    std::string text;
    for (size_t i = 0; i < objects.size(); ++i) {
        text += "\n    " + objects[i]->Path() + "  or " + objects[i]->name + "#" + std::to_string(i + 1);
        if (auto caption = CaptionOf(*objects[i]); !caption.empty())
            text += "  or " + objects[i]->name + "(" + caption + ")";
    }
    return text;
}
}  // namespace

Object& FindOnScreen(std::string_view name) {
    Wanted wanted(name);
    auto found = FindAll(wanted, false);
    if (wanted.number && wanted.number <= found.size()) return *found[wanted.number - 1];
    if (found.size() > 1) {  // a picture and the thing that carries it may share a name
        std::vector<Object*> touchable;
        std::copy_if(found.begin(), found.end(), std::back_inserter(touchable),
                     [](auto object) { return CanBeTouched(*object); });
        // Only a single touchable one settles it. With none or several the name stays ambiguous,
        // and the message lists them.
        if (touchable.size() == 1) return *touchable[0];
    }
    if (found.size() == 1) return *found[0];
    if (found.empty()) {
        Nearest nearest(wanted.path);
        scene.Root().Visit(false, [&](const Object& object) { nearest.Offer(object.name); });
        throw std::runtime_error("nothing on screen is called '" + std::string(name) + "'" + nearest.Question());
    }
    throw std::runtime_error("'" + std::string(name) + "' could be any of:" + Choices(found));
}

// Numbers count hidden objects here, but not in FindOnScreen. With three doors of which the first
// is hidden, "Door#2" is the second here and the third there. A number that is too high gives an
// empty list, not an error.
std::vector<Object*> FindAnywhere(std::string_view name) {
    Wanted wanted(name);
    auto found = FindAll(wanted, true);
    if (!wanted.number) return found;
    if (wanted.number > found.size()) return {};
    return {found[wanted.number - 1]};
}

Vector2 TouchPlace(const Object& object) {
    std::vector<Vector2> corners;
    auto collider = object.Get<Collider>();
    if (collider) {
        corners = collider->Outline();
    } else if (auto renderer = object.GetBelow<Renderer>()) {
        corners = {renderer->Bounds().min, renderer->Bounds().max};
    }
    if (corners.empty()) return object.Position();
    // The box starts at a corner and not at zero, which might lie outside the shape and would
    // shift the centre.
    Rect area{corners[0], corners[0]};
    for (auto corner : corners) area.Include(corner);
    auto control = object.Get<Control>();
    // The centre of the box can miss a bent or hollow shape, and then the object's own position is
    // used. A control's idea of its area goes before the collider's; a mere picture always takes
    // the centre.
    const bool isOnIt = control ? control->Contains(area.Center()) : !collider || collider->Contains(area.Center());
    return isOnIt ? area.Center() : object.Position();
}

std::string CaptionsOnScreen() {
    std::string captions;
    scene.Root().Visit(false, [&](const Object& object) {
        // Only the object's own renderers, as the visit comes to its children by itself and would
        // list their captions twice.
        for (auto renderer : object.GetAll<Renderer>())
            if (renderer->IsOn() && renderer->Alpha() > 0 && !renderer->Caption().empty())
                captions += renderer->Caption() + "\n";
    });
    return captions;
}
