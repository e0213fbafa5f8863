// Objects made from data files, and copies of live ones.
//
//     object: Ring                     # its name
//     from: props/ring.yaml            # optional: begin with another file's object and change what stands here
//     at: [-2, 1.5]                    # also: angle, scale, hidden, tag
//     picture: ring-buoy               # a component in its short form
//     components: [Item::ItemDrag: {idTarget: 1}]
//     children: [...]
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"

class Data;

/// nullptr, with an error logged, when there is no such file. Active objects wake inside the call.
Object* Instantiate(std::string_view dataPath, Object& parent);
/// Builds a tree outside the scene; its references must stay inside it.
std::unique_ptr<Object> BuildObject(const Data& data, std::string_view dataFolder);
/// Builds it for the data check, which also reports empty REQUIRED fields and runs the classes' Validate functions.
std::unique_ptr<Object> BuildAndValidate(const Data& data, std::string_view dataFolder);
/// For what depends on the fields of other objects: when those of the tree that is being built have all been read.
void OnceAllIsRead(std::function<void()> what);
/// Copies an object with its described fields; references inside the tree are remapped to the copy.
Object& Clone(const Object& original, Object& parent);
/// Empties a list of copies.
template <class T>
void DestroyAll(std::vector<Ref<T>>& components) {
    for (auto& component : components)
        if (component) component->object->Destroy();
    components.clear();
}
