/*
 * Reads a target from data and later turns it into a point of the world. Read looks up the object
 * but keeps the bone as a name; In works the point out anew at each call, from where object and
 * bone are by then. FrameOf chooses whose coordinates the numbers count in.
 */
#include "core/acting/place.h"

#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"

namespace Acting {

void Place::Read(Reader& reader, const Data& data) {
    isSet = true;
    const bool isList = data.kind == Data::List;
    if (isList && data.items.size() == 2) return ReadValue(reader, data, offset);
    if (isList ? data.items.size() != 3 : data.kind != Data::Text)
        return Reader::Problem(data, "a place is an object, [x, y] or [object, x, y]");
    if (isList) {
        ReadValue(reader, data.items[1], offset.x);
        ReadValue(reader, data.items[2], offset.y);
    }
    const std::string& name = isList ? data.items[0].text : data.text;
    // `Girl.hand_r` splits into Girl and hand_r; without a dot, substr takes the whole name.
    const auto dot = name.rfind('.');
    object = reader.FindObject(data, name.substr(0, dot));
    if (dot == name.npos || !object) return;
    bone = name.substr(dot + 1);
    auto figure = object->Get<Skeleton>();
    if (!figure) return Reader::Problem(data, "'" + object->name + "' is no character: it has no bones");
    if (reader.validations)
        reader.validations->push_back([figure, data, wanted = bone] { FigureNames(figure, data).CheckBone(wanted); });
}

Vector2 Place::In(const Object& frame) const {
    if (!object) return frame.World() * offset;
    Vector2 from = object->World() * origin;
    if (auto figure = bone.empty() ? nullptr : object->Get<Skeleton>()) {
        if (int found = figure->Body().Figure().FindBone(bone); found >= 0)
            from = figure->BonePlace(found).origin;
        else
            LogError(object->Path() + ": there is no bone '" + bone + "'");
    }
    // Direction leaves out the frame's position: beside an object the offset is only a shift,
    // while without one it is a point.
    return from + frame.World().Direction(offset);
}

const Object& FrameOf(const Object& mover, const Object& stage) {
    return mover.IsInInterface() && mover.Parent() ? *mover.Parent() : stage;
}

}  // namespace Acting
