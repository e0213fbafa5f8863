/*
 * Keeps the table of acts by name, and holds what they share: waiting in game time, and bringing
 * the values of a step into named form. ACT fills the table before main runs; ReadAct passes a
 * step through NameValues before its fields are read.
 */
#include "core/acting/act.h"

#include "engine/scene/scene.h"

namespace Acting {

std::map<std::string, ActKind, std::less<>>& ActKinds() {
    // Local, so that it exists at the first ACT, whichever file is initialised first.
    static std::map<std::string, ActKind, std::less<>> kinds;
    return kinds;
}

const ActKind* FindActKind(const Data& step) {
    auto found = ActKinds().find(step.names.size() == 1 ? step.names[0] : step.text);
    return found == ActKinds().end() ? nullptr : &found->second;
}

Task Pass(Waiter& /*owner*/, float seconds, IsCancelled isCancelled) {
    // Starting slightly ahead spares an extra frame when the sum falls just short: 0.5 seconds at
    // 0.25 a frame take two frames.
    constexpr float rounding = 1e-4f;
    for (float passed = rounding; passed < seconds && !isCancelled(); passed += gameTime.delta) co_await NextFrame();
}

Data NameValues(const Data& written, const std::vector<std::string_view>& fields, size_t required, bool takesList) {
    Data named{.kind = Data::Map, .file = written.file, .line = written.line};
    auto add = [&](std::string_view name, const Data& value) {
        if (named.Has(name)) return Reader::Problem(value, "'" + std::string(name) + "' is given twice");
        named.names.emplace_back(name);
        named.items.push_back(value);
    };
    size_t next = 0;
    auto take = [&](const Data& value) {
        if (value.kind == Data::Map)
            for (size_t i = 0; i < value.names.size(); ++i) add(value.names[i], value.items[i]);
        else if (next < fields.size())
            add(fields[next++], value);
        else
            Reader::Problem(value, "too many values");
    };
    if (written.kind == Data::List && !takesList)
        for (auto& value : written.items) take(value);
    else if (written.kind != Data::None)
        take(written);

    for (size_t i = 0; i < required; ++i)
        if (named[fields[i]].kind == Data::None)
            Reader::Problem(written, "this step needs '" + std::string(fields[i]) + "'");
    return named;
}

}  // namespace Acting
