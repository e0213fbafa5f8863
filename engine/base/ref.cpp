/*
 * Lets all references to a target share one small cell, which is emptied when the target dies.
 */
#include "engine/base/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <stdexcept>
#include <string>

Trackable::~Trackable() {
    // The cell itself lives on as long as a Ref holds it.
    if (self) *self = nullptr;
}

const std::shared_ptr<const Trackable*>& Trackable::Self() const {
    AssertMainThread("A reference");
    if (!self) self = std::make_shared<const Trackable*>(this);
    return self;
}

void ThrowEmptyRef(const std::type_info& target) {
    // The demangled name is allocated with malloc, hence std::free; it is null on failure.
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(target.name(), nullptr, nullptr, nullptr),
                                                     &std::free);
    throw std::logic_error("an empty Ref<" + std::string(name ? name.get() : target.name()) + "> was used");
}
