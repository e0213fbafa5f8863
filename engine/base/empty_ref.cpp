/*
 * Builds the error for using an empty Ref, naming the demangled target type, or the raw type name
 * where demangling yields nothing.
 */
#include <cxxabi.h>

#include <cstdlib>
#include <stdexcept>
#include <string>

#include "engine/base/ref.h"

void ThrowEmptyRef(const std::type_info& target) {
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(target.name(), nullptr, nullptr, nullptr),
                                                     &std::free);
    throw std::logic_error("an empty Ref<" + std::string(name ? name.get() : target.name()) + "> was used");
}
