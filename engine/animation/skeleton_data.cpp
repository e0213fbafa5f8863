#include "engine/animation/skeleton_data.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/main_thread.h"
#include "engine/base/numbers.h"

namespace {

template <class List>
int IndexOf(const List& list, std::string_view name) {
    for (size_t i = 0; i < list.size(); ++i)
        if (list[i].name == name) return int(i);
    return -1;
}

std::vector<std::string> Words(std::string_view text) {
    std::vector<std::string> words;
    for (size_t at = 0; at < text.size();) {
        size_t end = std::min(text.find(' ', at), text.size());
        if (end > at) words.emplace_back(text.substr(at, end - at));
        at = end + 1;
    }
    return words;
}

/// Flat shadows lean towards violet, which keeps every colour fresh.
Color Shaded(Color color) { return Mix(color, {0.36f, 0.12f, 0.32f, 1}, 0.2f); }

}  // namespace

float Swell::WidthAt(float y) const {
    if (IsEven()) return 1;
    auto bump = [&](float middle) { return std::exp(-std::pow((y / length - middle) / 0.38f, 2.f)); };
    return 1 + (widths.x - 1) * bump(0.22f) + (widths.y - 1) * bump(0.72f);
}

void Skin::Add(Piece piece) {
    std::erase_if(pieces, [&](auto& old) { return old.slot == piece.slot; });
    pieces.push_back(std::move(piece));
}
void Skin::Add(Ink ink) {
    std::erase_if(inks, [&](auto& old) { return old.drawn == ink.drawn; });
    inks.push_back(ink);
}
void Skin::Add(const Skin& other) {
    for (auto& piece : other.pieces) Add(piece);
    for (auto& ink : other.inks) Add(ink);
}

void Pose::Add(const Pose& later) {
    auto add = [](auto& list, auto& more) {
        for (auto& one : more) {
            std::erase_if(list, [&](auto& old) { return old.first == one.first; });
            list.push_back(one);
        }
    };
    add(values, later.values);
    add(showings, later.showings);
    add(order, later.order);
    reaches.insert(reaches.end(), later.reaches.begin(), later.reaches.end());
}

/// Adds what a file says to a figure: the same sections build the shared person and change it into somebody.
class SkeletonReader {
  public:
    explicit SkeletonReader(SkeletonData& figure) : figure(figure) {}

    void Read(const Data& data) {
        if (data.file) AddDrawings(figure.folder + "/parts");
        for (size_t i = 0; i < data.names.size(); ++i) ReadSection(data.names[i], data.items[i]);
        // Whoever only wears other clothes than the figure that it is like moves as that one does.
        static constexpr std::string_view reshaping[] = {"bones", "standing", "poses", "build", "animations"};
        if (std::ranges::find_first_of(data.names, reshaping) == data.names.end()) return;
        for (auto& [name, animation] : figure.animations.Change()) Fit(animation);
    }

  private:
    static void Problem(const Data& data, const std::string& text) { LogError(data.Where() + ": " + text); }

    using Section = void (*)(SkeletonReader& reader, const Data& data);
    /// A section that is a map, read entry by entry.
    template <auto readEntry>
    static void Each(SkeletonReader& reader, const Data& data) {
        ForEach(data, [&](auto& name, auto& entry) { (reader.*readEntry)(name, entry); });
    }
    template <auto read>
    static void Whole(SkeletonReader& reader, const Data& data) {
        (reader.*read)(data);
    }

    void ReadSection(const std::string& name, const Data& data) {
        static const ByName<Section> sections = {
            {"like", [](auto&, auto&) {}},  // read before
            {"pixels per unit", [](auto& reader, auto& data) { reader.figure.pixelsPerUnit = Number(data); }},
            {"mix", [](auto& reader, auto& data) { reader.figure.mix = Number(data); }},
            {"drawings", Whole<&SkeletonReader::FindDrawings>},
            {"paints", Each<&SkeletonReader::ReadPaint>},
            {"inks", Each<&SkeletonReader::ReadInk>},
            {"bones", Each<&SkeletonReader::ReadBone>},
            {"standing", Whole<&SkeletonReader::ReadStanding>},
            {"slots", Whole<&SkeletonReader::ReadSlots>},
            {"slot names", Each<&SkeletonReader::ReadSlotName>},
            {"attachments", Each<&SkeletonReader::ReadAttachments>},
            {"wardrobe", Each<&SkeletonReader::ReadWardrobe>},
            {"skins", Each<&SkeletonReader::ReadNamedSkin>},
            {"looks", Each<&SkeletonReader::ReadLooks>},
            {"poses", Each<&SkeletonReader::ReadNamedPose>},
            {"build", Whole<&SkeletonReader::Build>},
            {"animations", Each<&SkeletonReader::ReadAnimation>},
            {"names", Whole<&SkeletonReader::ReadNames>},
        };
        if (auto section = sections.find(name); section != sections.end())
            section->second(*this, data);
        else
            ReadClothing(figure.clothes, name, data);
    }

    template <class Use>
    static void ForEach(const Data& data, Use use) {
        if (data.kind != Data::Map && data.kind != Data::None)
            Problem(data, "names with their values are expected here");
        for (size_t i = 0; i < data.names.size(); ++i) use(data.names[i], data.items[i]);
    }

    static float Number(const Data& data) {
        auto number = data.Number();
        if (!number) Problem(data, "a number is expected, not '" + data.text + "'");
        return float(number.value_or(0));
    }
    static Vector2 Point(const Data& data) {
        if (data.items.size() != 2) {
            Problem(data, "two numbers are expected");
            return {};
        }
        return {Number(data.items[0]), Number(data.items[1])};
    }

    // Colours

    void ReadPaint(const std::string& name, const Data& data) { figure.paints[name] = ReadColors(data); }
    void ReadInk(const std::string& name, const Data& data) { figure.inks[name] = ReadColors(data); }
    std::vector<Color> ReadColors(const Data& data) const {
        std::vector<Color> colors;
        auto read = [&](const Data& one) {
            auto found = figure.FindColors(one.text);
            if (found.empty()) Problem(one, "there is no colour '" + one.text + "'");
            colors.insert(colors.end(), found.begin(), found.end());
        };
        if (data.kind == Data::Text) read(data);
        for (auto& one : data.items) read(one);
        return colors;
    }

    // Bones and slots

    void ReadBone(const std::string& name, const Data& data) {
        auto parentName = data["in"].text;
        if (!data.Has("pair")) return AddBone(name, parentName, data, false);
        bool isPairBelow = figure.FindBone(parentName + "_r") >= 0;
        for (auto side : {"_l", "_r"})
            AddBone(name + side, isPairBelow ? parentName + side : parentName, data, !isPairBelow && side[1] == 'l');
    }
    void AddBone(const std::string& name, const std::string& parent, const Data& data, bool mirrored) {
        Bone bone{.name = name, .parent = figure.FindBone(parent), .mirrored = mirrored};
        if (!parent.empty() && bone.parent < 0) Problem(data, "there is no bone '" + parent + "' above");
        if (auto at = data.Find("at")) bone.at = Point(*at);
        if (mirrored) bone.at.x = -bone.at.x;
        if (auto angle = data.Find("angle")) bone.angle = Number(*angle);
        if (auto scale = data.Find("scale")) bone.scale = Point(*scale);
        if (auto length = data.Find("length")) bone.swell.length = Number(*length);
        bone.upright = data["upright"].Bool().value_or(false);
        if (!figure.slots.empty()) Problem(data, "bones come before slots");
        figure.bones.push_back(bone);
    }

    void ReadSlots(const Data& data) {
        for (auto& slot : data.items) ReadSlot(slot);
    }
    void ReadSlotName(const std::string& name, const Data& data) { figure.slotNames[name] = Slots(data); }
    void ReadSlot(const Data& data) {
        Slot slot{.name = data.kind == Data::Text ? data.text : data["slot"].text};
        auto bone = data.Has("in") ? data["in"].text : slot.name;
        slot.bone = figure.FindBone(bone);
        if (slot.bone < 0) return Problem(data, "there is no bone '" + bone + "'");
        slot.folder = slot.name;
        if (slot.name.ends_with("_l") || slot.name.ends_with("_r")) slot.folder.resize(slot.name.size() - 2);
        if (auto shows = data.Find("shows")) slot.shows = shows->text;
        if (auto width = data.Find("width")) slot.width = Number(*width);
        auto upon = figure.order.end();
        if (auto below = data.Find("upon"))
            for (int one : Slots(*below)) upon = std::ranges::find(figure.order, one) + 1;
        figure.order.insert(upon, int(figure.slots.size()));
        figure.slots.push_back(slot);
        figure.attachments.Change().emplace_back();
    }
    std::vector<int> Slots(const Data& data) const {
        auto found = figure.FindSlots(data.text);
        if (found.empty()) Problem(data, "there is no slot '" + data.text + "'");
        return found;
    }

    void ReadStanding(const Data& data) {
        figure.standing = figure.FindBone(data["bone"].text);
        figure.anchor = figure.FindBone(data["anchor"].text);
        for (auto& foot : data["feet"].items) figure.feet.push_back(figure.FindBone(foot.text));
        if (figure.standing < 0 || std::count(figure.feet.begin(), figure.feet.end(), -1))
            Problem(data, "unknown bone");
    }

    void ReadAttachments(const std::string& slotName, const Data& data) {
        auto slots = figure.FindSlots(slotName);
        if (slots.empty()) Problem(data, "there is no slot '" + slotName + "'");
        ForEach(data, [&](auto& name, auto& entry) {
            Attachment attachment{.art = entry.kind == Data::Text ? entry.text : entry["art"].text};
            if (auto at = entry.Find("at")) attachment.at = Point(*at);
            if (auto angle = entry.Find("angle")) attachment.angle = Number(*angle);
            if (auto width = entry.Find("width")) attachment.width = Number(*width);
            for (int slot : slots) figure.attachments.Change()[slot][name] = attachment;
        });
    }

    void FindDrawings(const Data& data) { AddDrawings(data.text); }
    /// Every SVG below a folder is named after its place there: "hair/long".
    void AddDrawings(const std::string& folder) {
        for (auto& path : Files::List(folder))
            if (path.ends_with(".svg"))
                figure.drawings.Change()[path.substr(folder.size() + 1, path.size() - folder.size() - 5)] = path;
    }

    // Clothes and features

    void ReadWardrobe(const std::string& kind, const Data& data) {
        SkeletonData::Wardrobe wardrobe;
        wardrobe.ink = data["ink"].text;
        for (auto& slot : data["slots"].items) {
            auto found = Slots(slot);
            wardrobe.slots.insert(wardrobe.slots.end(), found.begin(), found.end());
        }
        ForEach(data["variants"], [&](auto& name, auto& entry) {
            auto& variant = wardrobe.variants[name];
            ForEach(entry, [&](auto& slotName, auto& shown) {
                for (int slot : figure.FindSlots(slotName)) variant.emplace_back(slot, shown.text);
            });
        });
        figure.wardrobes.Change()[kind] = std::move(wardrobe);
    }

    void ReadNamedSkin(const std::string& name, const Data& data) { figure.skins[name] = ReadSkin(name, data); }
    void ReadLooks(const std::string& slot, const Data& data) {
        ForEach(data, [&](auto& look, auto& worn) { figure.looks.Change()[slot][look] = ReadSkin(look, worn); });
    }
    Skin ReadSkin(const std::string& name, const Data& data) {
        Skin skin(name);
        ForEach(data, [&](auto& kind, auto& worn) { ReadClothing(skin, kind, worn); });
        return skin;
    }
    void ReadClothing(Skin& skin, const std::string& kind, const Data& data) {
        if (auto worn = figure.FindClothing(kind, data.text))
            skin.Add(*worn);
        else
            Problem(data, "there is no '" + kind + ": " + data.text + "'");
    }

    // Poses and animations

    std::vector<int> FindBones(const std::string& name) const {
        std::vector<int> found;
        for (auto& one : {name, name + "_l", name + "_r"})
            if (int bone = figure.FindBone(one); bone >= 0) found.push_back(bone);
        return found;
    }

    void ReadNamedPose(const std::string& name, const Data& data) {
        Pose pose;
        ForEach(data, [&](auto& part, auto& entry) { ReadPoseEntry(pose, part, entry); });
        figure.poses.Change()[name] = std::move(pose);
    }
    void ReadPoseEntry(Pose& pose, const std::string& name, const Data& data) const {
        if (name == "pose") {
            for (auto& word : Words(data.text)) {
                auto found = figure.poses->find(word);
                if (found == figure.poses->end())
                    Problem(data, "there is no pose '" + word + "'");
                else
                    pose.Add(found->second);
            }
        } else if (name == "shows") {
            ForEach(data, [&](auto& slot, auto& shown) { ReadShowing(pose, slot, shown); });
        } else if (name == "order") {
            ForEach(data, [&](auto& slotName, auto& upon) {
                auto below = Slots(upon);
                if (below.empty()) return;
                for (int slot : figure.FindSlots(slotName)) pose.order.emplace_back(slot, below.back());
            });
        } else if (data.kind == Data::Text && !data.Number()) {
            ReadShowing(pose, name, data);
        } else if (data.Has("color") || data.Has("alpha")) {
            ReadSlotColor(pose, name, data);
        } else {
            auto bones = FindBones(name);
            if (bones.empty()) Problem(data, "there is no bone '" + name + "'");
            for (int bone : bones) ReadBonePose(pose, bone, data);
            if (data.kind == Data::Text || data.Has("angle"))
                std::erase_if(pose.reaches,
                              [&](auto& old) { return std::ranges::count(bones, Parent(Parent(old.end))); });
            if (data.Has("to")) ReadReaches(pose, bones, data);
        }
    }
    /// `hand: {to: [30, 10], of: head, bend: 1}`. For a pair the point is that of the right one.
    void ReadReaches(Pose& pose, const std::vector<int>& ends, const Data& data) const {
        for (int end : ends) {
            Reach reach{.end = end, .point = Point(data["to"])};
            int limb = Parent(Parent(end));
            reach.target = data.Has("of") ? figure.FindBone(data["of"].text) : Parent(limb);
            if (Parent(limb) < 0 || reach.target < 0) return Problem(data, "a limb and a bone to reach are expected");
            if (ends.size() > 1 && figure.bones[limb].mirrored) reach.point.x = -reach.point.x;
            if (auto bend = data.Find("bend")) reach.bend = Number(*bend) < 0 ? -1 : 1;
            pose.reaches.push_back(reach);
        }
    }
    int Parent(int bone) const { return bone < 0 ? -1 : figure.bones[bone].parent; }
    void ReadShowing(Pose& pose, const std::string& name, const Data& data) const {
        auto shown = figure.FindVariant(name, data.text);
        if (shown.empty()) Problem(data, "there is no '" + name + ": " + data.text + "'");
        for (auto& one : shown) pose.showings.push_back(one);
    }
    void ReadSlotColor(Pose& pose, const std::string& name, const Data& data) const {
        auto colors = data.Has("color") ? ReadColors(data["color"]) : std::vector<Color>{};
        for (int slot : figure.FindSlots(name)) {
            int value = figure.ColorOf(slot);
            if (!colors.empty())
                pose.values.insert(pose.values.end(),
                                   {{value, colors[0].r}, {value + 1, colors[0].g}, {value + 2, colors[0].b}});
            if (auto alpha = data.Find("alpha")) pose.values.emplace_back(value + 3, Number(*alpha));
        }
    }
    static void ReadBonePose(Pose& pose, int bone, const Data& data) {
        auto set = [&](BoneValue value, Vector2 pair) {
            pose.values.emplace_back(SkeletonData::ValueOf(bone, value), pair.x);
            pose.values.emplace_back(SkeletonData::ValueOf(bone, BoneValue(value + 1)), pair.y);
        };
        if (data.kind == Data::Text) pose.values.emplace_back(SkeletonData::ValueOf(bone, Angle), Number(data));
        if (data.kind == Data::List) set(X, Point(data));
        if (data.kind != Data::Map) return;
        ForEach(data, [&](auto& what, auto& entry) {
            if (what == "angle")
                pose.values.emplace_back(SkeletonData::ValueOf(bone, Angle), Number(entry));
            else if (what == "at")
                set(X, Point(entry));
            else if (what == "scale")
                set(ScaleX, Point(entry) - Vector2{1, 1});
            else if (what == "stretch")
                set(StretchX, Point(entry) - Vector2{1, 1});
            else if (what == "swell")
                set(SwellNear, Point(entry) - Vector2{1, 1});
            else if (what != "to" && what != "of" && what != "bend")
                Problem(entry, "a bone has no '" + what + "'");
        });
    }

    /// Poses that become the figure's rest.
    void Build(const Data& data) {
        Pose build;
        ReadPoseEntry(build, "pose", data);
        for (auto [value, amount] : build.values) {
            if (value >= figure.ColorOf(0)) continue;
            auto& bone = figure.bones[value / BoneValues];
            float* parts[] = {&bone.angle,     &bone.at.x,           &bone.at.y,
                              &bone.scale.x,   &bone.scale.y,        &bone.stretch.x,
                              &bone.stretch.y, &bone.swell.widths.x, &bone.swell.widths.y};
            int part = value % BoneValues;
            float& changed = *parts[part];
            changed =
                part >= ScaleX ? changed * (1 + amount) : changed + (part == X && bone.mirrored ? -amount : amount);
        }
        for (auto& [slot, shown] : build.showings) figure.clothes.Add(Skin::Piece{slot, shown, {}});
    }

    void ReadAnimation(const std::string& name, const Data& data) {
        Animation animation;
        if (auto like = data.kind == Data::Text ? &data : data.Find("like")) {
            if (auto other = figure.FindAnimation(like->text))
                animation = *other;
            else
                Problem(*like, "there is no animation '" + like->text + "'");
        }
        Pose base;
        if (auto time = data.Find("time")) StretchTo(animation, Number(*time));
        for (size_t i = 0; i < data.names.size(); ++i) {
            auto& entryName = data.names[i];
            auto& entry = data.items[i];
            if (entryName == "like" || entryName == "time") continue;
            if (entryName == "once")
                animation.once = entry.Bool().value_or(false);
            else if (entryName == "origin")
                ReadOrigin(animation, entry);
            else if (Data time{.kind = Data::Text, .text = entryName}; time.Number())
                ReadFrame(animation, float(*time.Number()), entry);
            else
                ReadPoseEntry(base, entryName, entry);
        }
        LayReaches(animation, base);
        Lay(animation, base);
        std::ranges::stable_sort(animation.changes, {}, [](auto& change) { return change.first; });
        for (auto& move : animation.moves) move.curve.Finish(animation.length, animation.once);
        animation.name = name;
        figure.otherNames.erase(name);
        figure.animations.Change().insert_or_assign(name, std::move(animation));
    }

    void ReadOrigin(Animation& animation, const Data& data) const {
        animation.origin = FindBones(data.text);
        if (animation.origin.empty() || figure.anchor < 0) Problem(data, "'" + data.text + "' cannot be the origin");
    }

    /// A new reach, or an angle for the limb's upper bone, takes the place of an inherited reach.
    void LayReaches(Animation& animation, const Pose& base) const {
        for (auto& reach : animation.reaches) Lengthen(animation, reach, 1);
        for (auto [value, amount] : base.values)
            std::erase_if(animation.reaches, [&, value = value](auto& old) {
                return value == SkeletonData::ValueOf(Parent(Parent(old.end)), Angle);
            });
        for (auto& reach : base.reaches) {
            std::erase_if(animation.reaches, [&](auto& old) { return old.end == reach.end; });
            animation.reaches.push_back(reach);
        }
    }
    void Lengthen(Animation& animation, Reach& reach, float factor) const {
        if (factor == reach.lengthened) return;
        for (int bone : {Parent(reach.end), Parent(Parent(reach.end))}) {
            float& stretch = MoveOf(animation, SkeletonData::ValueOf(bone, StretchY)).base;
            stretch = (1 + stretch) * factor / reach.lengthened - 1;
        }
        reach.lengthened = factor;
    }

    /// Works out what in an animation's still pose depends on the figure's build.
    void Fit(Animation& animation) const {
        std::vector<float> values;
        std::vector<Affine> places;
        auto place = [&] {
            values.assign(figure.ColorOf(int(figure.slots.size())), 0);
            for (auto& move : animation.moves) values[move.value] = move.base;
            figure.PlaceBones(values, {}, places);
        };
        for (auto& reach : animation.reaches) {
            Lengthen(animation, reach, 1);
            place();
            Solve(animation, reach, values, places);
        }
        if (animation.origin.empty() || figure.anchor < 0) return;
        auto shift = [&](Vector2 by) {
            MoveOf(animation, SkeletonData::ValueOf(figure.anchor, X)).base = by.x;
            MoveOf(animation, SkeletonData::ValueOf(figure.anchor, Y)).base = by.y;
        };
        shift({});
        place();
        Vector2 middle;
        for (int bone : animation.origin) middle += places[bone].origin / float(animation.origin.size());
        shift(-(places[figure.anchor].Inverse() * middle));
    }

    /// The law of cosines, for bones that point down at angle 0.
    void Solve(Animation& animation, Reach& reach, const std::vector<float>& values,
               const std::vector<Affine>& places) const {
        const int lower = Parent(reach.end), upper = Parent(lower);
        const Vector2 goal = places[reach.target] * (reach.point * figure.StretchOf(reach.target, values));
        Vector2 way = places[Parent(upper)].Inverse().Direction(goal - places[upper].origin);
        if (figure.bones[upper].mirrored) way.x = -way.x;
        const float distance = std::hypot(way.x, way.y);
        float a = -figure.bones[lower].at.y * figure.StretchOf(upper, values).y;
        float b = -figure.bones[reach.end].at.y * figure.StretchOf(lower, values).y;
        if (a <= 0 || b <= 0) return;
        const float factor = std::max(1.f, distance / (a + b) * 1.01f);
        Lengthen(animation, reach, factor);
        a *= factor;
        b *= factor;
        const float joint =
            reach.bend * std::acos(std::clamp((distance * distance - a * a - b * b) / (2 * a * b), -1.f, 1.f));
        float turn = Degrees(std::atan2(way.x, -way.y) - std::atan2(b * std::sin(joint), a + b * std::cos(joint)));
        if (turn < -135) turn += 360;  // a limb is raised outwards, not across the body
        MoveOf(animation, SkeletonData::ValueOf(upper, Angle)).base = turn - figure.bones[upper].angle;
        MoveOf(animation, SkeletonData::ValueOf(lower, Angle)).base = Degrees(joint) - figure.bones[lower].angle;
    }

    static void StretchTo(Animation& animation, float length) {
        float factor = length / animation.length;
        animation.length = length;
        for (auto& move : animation.moves) move.curve.Stretch(factor);
        for (auto& change : animation.changes) change.first *= factor;
        for (auto& event : animation.events) event.first *= factor;
    }

    void ReadNames(const Data& written) {
        auto& data = written.kind == Data::Text ? Data::Load("characters/" + written.text + ".yaml") : written;
        ForEach(data, [&](auto& animation, auto& others) {
            if (!figure.FindAnimation(animation)) Problem(others, "there is no animation '" + animation + "'");
            for (auto& other : others.items) figure.otherNames[other.text] = animation;
        });
    }

    static Animation::Move& MoveOf(Animation& animation, int value) {
        for (auto& move : animation.moves)
            if (move.value == value) return move;
        return animation.moves.emplace_back(Animation::Move{.value = value});
    }

    void ReadFrame(Animation& animation, float time, const Data& data) const {
        Pose pose;
        KeyEase ease = KeyEase::Smooth;
        ForEach(data, [&](auto& name, auto& entry) {
            if (name == "ease")
                ease = ReadKeyEase(entry);
            else if (name == "event")
                animation.events.emplace_back(time, entry.text);
            else
                ReadPoseEntry(pose, name, entry);
        });
        if (!pose.reaches.empty()) Problem(data, "'to' belongs to the still pose, not to a key");
        for (auto [value, amount] : pose.values) MoveOf(animation, value).curve.Set({time, amount, ease});
        if (!pose.showings.empty() || !pose.order.empty()) {
            pose.values.clear();
            animation.changes.emplace_back(time, std::move(pose));
        }
    }
    /// Puts an animation's moves upon a still pose.
    static void Lay(Animation& animation, Pose& base) {
        for (auto [value, amount] : base.values) MoveOf(animation, value).base = amount;
        base.values.clear();
        if (base.showings.empty() && base.order.empty()) return;
        for (auto& [time, change] : animation.changes)  // an inherited frame gives way
            std::erase_if(change.showings, [&](auto& old) {
                return time == 0 && std::any_of(base.showings.begin(), base.showings.end(),
                                                [&](auto& one) { return one.first == old.first; });
            });
        animation.changes.insert(animation.changes.begin(), {0, base});
    }

    SkeletonData& figure;
};

std::shared_ptr<const SkeletonData> SkeletonData::Read(const Data& data) {
    auto figure = std::make_shared<SkeletonData>();
    const std::string folder = data.file ? data.file->substr(0, data.file->rfind('/')) : "";
    if (auto like = data.Find("like")) {
        const std::string beside = folder + "/" + like->text + ".yaml";
        const bool isBeside = data.file && beside != *data.file && Files::Find(beside);
        auto other = Load(isBeside ? beside : "characters/" + like->text + ".yaml");
        if (!other) return {};
        *figure = *other;
    }
    if (data.file) figure->folder = folder;
    SkeletonReader(*figure).Read(data);
    return figure;
}

namespace {
struct KeptFigure {
    std::shared_ptr<const SkeletonData> figure;
    bool isWanted = true;  // since the last Forget
};
Files::Kept<std::map<std::string, KeptFigure, std::less<>>> loaded;
}  // namespace

void SkeletonData::Forget(const std::string& dataFolder) {
    AssertMainThread("Skeleton data");
    std::erase_if(*loaded, [prefix = dataFolder + "/"](auto& entry) { return entry.first.starts_with(prefix); });
    // Shared figures go too once a level has done without them, or the whole cast would pile up.
    std::erase_if(*loaded, [](auto& entry) { return !entry.second.isWanted && entry.second.figure.use_count() <= 1; });
    for (auto& [path, kept] : *loaded) kept.isWanted = false;
}

std::shared_ptr<const SkeletonData> SkeletonData::Load(std::string_view dataPath) {
    AssertMainThread("Skeleton data");
    if (auto known = loaded->find(dataPath); known != loaded->end()) {
        known->second.isWanted = true;
        return known->second.figure;
    }
    auto& data = Data::Load(dataPath);
    auto figure = data.kind == Data::Map ? Read(data) : nullptr;
    return (*loaded)[std::string(dataPath)].figure = figure;
}

std::shared_ptr<const SkeletonData> SkeletonData::Find(const std::string& folder, const std::string& name) {
    for (auto& path : {folder + "/" + name + ".yaml", "characters/" + name + ".yaml"})
        if (Files::Find(path)) return Load(path);
    return nullptr;
}

void SkeletonData::LoadCast(const Data& scene) {
    for (size_t i = 0; i < scene.items.size(); ++i) {
        const Data& item = scene.items[i];
        const bool isFigure = i < scene.names.size() && (scene.names[i] == "who" || scene.names[i] == "like");
        if (isFigure && item.kind == Data::Text) Find(item.file->substr(0, item.file->rfind('/')), item.text);
        LoadCast(item);
    }
}

std::vector<Color> SkeletonData::FindColors(std::string_view word) const {
    if (auto paint = paints.find(word); paint != paints.end()) return paint->second;
    if (auto color = ParseColor(word)) return {*color};
    return {};
}

std::vector<Ink> SkeletonData::FindInks(std::string_view ink, std::string_view word) const {
    auto colors = FindColors(word);
    auto drawn = inks.find(ink);
    if (drawn == inks.end() || colors.empty()) return {};
    std::vector<Ink> found = {{drawn->second[0], colors[0]}};
    if (drawn->second.size() > 1)
        found.push_back({drawn->second[1], colors.size() > 1 ? colors[1] : Shaded(colors[0])});
    if (drawn->second.size() > 2) found.push_back({drawn->second[2], Mix(found[0].now, found[1].now, 0.4f)});
    return found;
}

std::vector<std::pair<int, std::string>> SkeletonData::FindVariant(std::string_view kind,
                                                                   const std::string& word) const {
    auto filled = FindSlots(kind);
    std::vector<std::pair<int, std::string>> shown;
    for (int slot : filled) shown.emplace_back(slot, "");
    if (word != "none" && shown.size() == 1 && FindAttachment(filled[0], word)) return {{filled[0], word}};

    if (auto wardrobe = wardrobes->find(kind); wardrobe != wardrobes->end())
        if (auto variant = wardrobe->second.variants.find(word); variant != wardrobe->second.variants.end()) {
            for (auto& [slot, name] : variant->second)
                for (auto& one : shown)
                    if (one.first == slot) one.second = name;
            return shown;
        }
    if (word == "none") return shown;
    bool isKnown = false;
    for (auto& [slot, name] : shown)
        for (auto& one : {std::string(kind) + "-" + word, word})  // a torso has drawings of several kinds
            if (name.empty() &&
                (drawings->contains(slots[slot].folder + "/" + one) || (*attachments)[slot].contains(one))) {
                name = one;
                isKnown = true;
            }
    return isKnown ? shown : decltype(shown){};
}

std::optional<Skin> SkeletonData::FindClothing(std::string_view kind, std::string_view what) const {
    auto words = Words(what);
    if (words.empty()) return {};
    bool isOfWholeFigure = inks.contains(kind), isColorAlone = !FindColors(words[0]).empty();
    if (isColorAlone) words.insert(words.begin(), "plain");

    Skin skin;
    std::vector<Ink> own;
    std::vector<std::string_view> inkNames = {"cloth", "trim"};
    if (isOfWholeFigure) inkNames = {kind};
    if (auto wardrobe = wardrobes->find(kind); wardrobe != wardrobes->end() && !wardrobe->second.ink.empty())
        inkNames[0] = wardrobe->second.ink;
    for (size_t i = 1; i < words.size(); ++i) {
        auto found = i <= inkNames.size() ? FindInks(inkNames[i - 1], words[i]) : std::vector<Ink>{};
        if (found.empty()) return {};
        for (auto& ink : found) isOfWholeFigure ? skin.Add(ink) : own.push_back(ink);
    }
    auto shown = FindVariant(kind, words[0]);
    if (shown.empty() && !(isOfWholeFigure && isColorAlone)) return {};
    for (auto& [slot, name] : shown) skin.Add(Skin::Piece{slot, name, own});
    return skin;
}

void SkeletonData::PlaceBones(const std::vector<float>& values, const std::map<int, Affine>& held,
                              std::vector<Affine>& places) const {
    auto place = [&](float lift) {
        places.resize(bones.size());
        for (int i = 0; i < int(places.size()); ++i) {
            auto& bone = bones[i];
            auto value = [&](BoneValue which) { return values[ValueOf(i, which)]; };
            Vector2 at = bone.at + Vector2{bone.mirrored ? -value(X) : value(X), value(Y) + (i == standing ? lift : 0)};
            Vector2 scale = bone.scale * Vector2{1 + value(ScaleX), 1 + value(ScaleY)};
            Affine own = Affine::Turned(bone.angle + value(Angle), scale);
            if (bone.mirrored) own = Affine{{-1, 0}, {0, 1}, {}} * own;
            if (bone.parent < 0) {
                own.origin = at;
                places[i] = own;
            } else {
                Affine joint = places[bone.parent];
                at.x *= SwellOf(bone.parent, values).WidthAt(at.y);
                joint.origin = joint * (at * StretchOf(bone.parent, values));
                if (bone.upright)
                    joint = Affine::Turned(0, Vector2{1, 1} * std::sqrt(std::abs(joint.Determinant())), joint.origin);
                places[i] = joint * own;
            }
            if (auto hold = held.find(i); hold != held.end())
                places[i] = Affine::Turned(0, Vector2{1, 1} * pixelsPerUnit) * hold->second;
        }
    };
    place(0);
    if (standing < 0) return;
    Affine ground = places[bones[standing].parent].Inverse();
    float lowest = 1e9f;
    for (int foot : feet) lowest = std::min(lowest, (ground * places[foot].origin).y);
    if (!held.empty()) return place(-lowest);

    // Without held bones, lifting only shifts the standing bone and all below it.
    const int parent = bones[standing].parent;
    const Vector2 shift = places[parent].Direction(Vector2{0, -lowest} * StretchOf(parent, values));
    std::vector<char> isLifted(bones.size());
    for (size_t i = size_t(standing); i < bones.size(); ++i) {
        isLifted[i] = int(i) == standing || (bones[i].parent >= 0 && isLifted[size_t(bones[i].parent)]);
        if (isLifted[i]) places[i].origin += shift;
    }
}

Vector2 SkeletonData::StretchOf(int bone, const std::vector<float>& values) const {
    return bones[bone].stretch * Vector2{1 + values[ValueOf(bone, StretchX)], 1 + values[ValueOf(bone, StretchY)]};
}

Swell SkeletonData::SwellOf(int bone, const std::vector<float>& values) const {
    auto& [widths, length] = bones[bone].swell;
    return {widths * Vector2{1 + values[ValueOf(bone, SwellNear)], 1 + values[ValueOf(bone, SwellFar)]}, length};
}

int SkeletonData::FindBone(std::string_view name) const { return IndexOf(bones, name); }

std::vector<int> SkeletonData::FindSlots(std::string_view name) const {
    if (auto other = slotNames.find(name); other != slotNames.end()) return other->second;
    if (auto kind = wardrobes->find(name); kind != wardrobes->end()) return kind->second.slots;
    std::vector<int> found;
    for (size_t i = 0; i < slots.size(); ++i)
        if (slots[i].name == name || (slots[i].folder == name && slots[i].folder != slots[i].name))
            found.push_back(int(i));
    return found;
}

const Animation* SkeletonData::FindAnimation(std::string_view name) const {
    for (int hops = 0; hops < 8; ++hops) {
        if (auto found = animations->find(name); found != animations->end()) return &found->second;
        auto other = otherNames.find(name);
        if (other == otherNames.end()) return nullptr;
        name = other->second;
    }
    return nullptr;
}

const Skin* SkeletonData::FindSkin(std::string_view name) const {
    auto found = skins.find(name);
    return found == skins.end() ? nullptr : &found->second;
}

std::optional<Attachment> SkeletonData::FindAttachment(int slot, std::string_view name) const {
    if (auto own = (*attachments)[slot].find(name); own != (*attachments)[slot].end()) return own->second;
    if (auto drawing = drawings->find(slots[slot].folder + "/" + std::string(name)); drawing != drawings->end())
        return Attachment{.art = drawing->second};
    if (slots[slot].width > 0) return Attachment{.art = std::string(name), .width = slots[slot].width};
    return {};
}

std::vector<std::string> SkeletonData::Variants(std::string_view kind) const {
    std::vector<std::string> names;
    if (auto wardrobe = wardrobes->find(kind); wardrobe != wardrobes->end())
        for (auto& [name, variant] : wardrobe->second.variants) names.push_back(name);
    return names;
}
