// Whatever a server sends, the reader ends with a value that can be walked.
#include <cstddef>
#include <cstdint>

#include "sdk/foundation/json_decoder.h"

static size_t Walk(const JsonValue& value) {
    size_t size = value.Text().size() + size_t(value.Int() == 7);
    for (auto& item : value.Items()) size += Walk(item);
    for (auto& [key, member] : value.Entries()) size += value[key].IsNull() ? key.size() : Walk(member);
    return size;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    JsonDecoder decoder;
    JsonValue value = decoder.Decode({reinterpret_cast<const char*>(data), size});
    if (!decoder.errorMessage.empty() && !value.IsNull()) __builtin_trap();
    // Each input byte gives at most three, for a broken half of a character pair.
    if (Walk(value) > 3 * size + 1) __builtin_trap();
    return 0;
}
