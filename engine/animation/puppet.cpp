/*
 * Plays animations on numbered tracks and turns them into a posed, dressed list of pictures.
 * Advance moves the clocks, starts queued entries and calls Apply, which resets the values that
 * tracks drive, lays the tracks over them in rising order and places the bones. Pieces then reads
 * bones, colours and looks, resolving art on first use. `values` holds the bones' offsets first
 * and then four colour numbers per slot; what code writes there lasts until a track drives it or
 * the pose is rested. Clothes and skin meet in Dress, which decides what each slot shows at rest.
 */
#include "engine/animation/puppet.h"

#include <algorithm>
#include <cstdio>

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace {
/// What nobody has drawn changes nothing. The data check names it. Returns false.
bool Unknown(std::string_view kind, std::string_view name) {
    LogWarning("there is no " + std::string(kind) + " '" + std::string(name) + "'");
    return false;
}

// Starts and ends with no speed: 0.25 gives about 0.16, 0.5 gives 0.5. Expects a part from 0 to 1.
float Eased(float part) { return part * part * (3 - 2 * part); }

/// A drawing in its own colours, or in others. Its joint lies on the origin of its coordinates.
struct Drawing {
    std::shared_ptr<Art> art;
    Rect frame;
};

// Rounds each channel, so 0.5 becomes 80. The buffer fits exactly seven characters and the
// terminator, which holds for channels from 0 to 1.
std::string Hex(Color color) {
    auto byte = [](float part) { return int(part * 255 + 0.5f); };
    char text[8];
    std::snprintf(text, sizeof text, "#%02X%02X%02X", byte(color.r), byte(color.g), byte(color.b));
    return text;
}

// SVG counts y downwards and the figure upwards, so y is negated and its bounds swap: a box from y
// -20 to 5 becomes a frame from -5 to 20.
Rect Frame(const std::string& svg) {
    const Rect box = Art::ViewBox(svg);
    return {{box.min.x, -box.max.y}, {box.max.x, -box.min.y}};
}

Drawing FindDrawing(const std::string& path, const std::vector<Ink>& inks) {
    // Weak pointers let art be shared while somebody holds it, without keeping it alive. The inks
    // are part of the key, so each colouring has its own art.
    static Files::Kept<std::map<std::string, std::pair<std::weak_ptr<Art>, Rect>>> known;
    std::string key = path;
    for (auto& ink : inks) key += Hex(ink.drawn) + Hex(ink.now);
    auto& [kept, frame] = (*known)[key];
    if (auto art = kept.lock()) return {art, frame};

    std::string svg = Files::Read(Files::Find(path).value_or("")).value_or(""), inked = svg;
    for (auto& ink : inks) {
        std::string drawn = Hex(ink.drawn), now = Hex(ink.now);
        // Searches the untouched text and writes into the copy, so that swapping two colours does
        // not recolour what was just replaced. Positions agree because both codes are seven
        // characters long. The match is exact, with capital hex digits.
        for (size_t at = 0; (at = svg.find(drawn, at)) != svg.npos; at += drawn.size())
            inked.replace(at, now.size(), now);
    }
    frame = Frame(svg);
    if (frame.Size().x <= 0) LogError(path + " has no viewBox");
    auto art = Art::MakeFromSvg(std::move(inked));
    kept = art;
    return {art, frame};
}
}  // namespace

Puppet::Puppet(std::shared_ptr<const SkeletonData> figure) { Become(std::move(figure)); }

// Entries and `life` point into the figure's data, and held bones, values and looks go by its
// indices, so all of them are renewed together. The time scale, life time and event handler stay.
void Puppet::Become(std::shared_ptr<const SkeletonData> figure) {
    data = std::move(figure);
    life = data->FindAnimation("life");
    tracks.clear();
    held.clear();
    skin = Skin();
    clothes = data->clothes;
    // The colour index one past the last slot is also the number of all values.
    values.assign(data->ColorOf(int(data->slots.size())), 0);
    driven.clear();
    looks.assign(data->slots.size(), {});
    shownByTrack.clear();
    // Must come before Rest, which shows the resting looks that Dress writes.
    Dress();
    Rest();
    Apply();
}

// Tracks

bool Puppet::Find(std::string_view animation, bool loop, float mix, Entry& entry) const {
    // The name is kept as requested. A negative mix stands for the figure's default, while 0
    // remains a hard cut.
    entry = {.name = std::string(animation),
             .animation = data->FindAnimation(animation),
             .loop = loop,
             .mix = mix < 0 ? data->mix : mix};
    return entry.animation || Unknown("animation", entry.name);
}

bool Puppet::Play(std::string_view animation, bool loop, int track, float mix) {
    Entry entry;
    // Returns before touching `tracks`, so an unknown name neither drops the queue nor creates a
    // track.
    if (!Find(animation, loop, mix, entry)) return false;
    tracks[track].queued.clear();
    Start(tracks[track], std::move(entry));
    return true;
}

bool Puppet::Queue(std::string_view animation, bool loop, int track, float delay, float mix) {
    Entry entry;
    if (!Find(animation, loop, mix, entry)) return false;
    entry.delay = delay;
    Add(tracks[track], std::move(entry));
    return true;
}

// An entry without an animation moves nothing, so Mix draws what older entries moved back to where
// it stood below this track.
void Puppet::PlayEmpty(int track, float mix) {
    tracks[track].queued.clear();
    Start(tracks[track], {.mix = mix});
}

void Puppet::QueueEmpty(int track, float mix, float delay) { Add(tracks[track], {.mix = mix, .delay = delay}); }

void Puppet::Start(Track& track, Entry entry) {
    // Without a fade the older entries would never be seen again, so they go at once.
    if (entry.mix <= 0) track.playing.clear();
    track.playing.push_back(std::move(entry));
}

void Puppet::Add(Track& track, Entry entry) {
    // With nothing to wait for, the entry starts now and its delay is ignored.
    if (track.playing.empty()) return Start(track, std::move(entry));
    if (entry.delay <= 0) {
        auto& before = track.queued.empty() ? track.playing.back() : track.queued.back();
        float length = before.animation ? before.animation->length : 0;
        // The end of the round under way: a loop of length 2 at time 5 is in its third round,
        // which ends at 6. With a mix of 0.25 the next entry starts at 5.75, so that the fade is
        // over when the round is. A queued entry still has time 0 and counts one round.
        float rounds = before.loop && length > 0 ? std::floor(before.time / length) + 1 : 1;
        entry.delay = std::max(0.f, length * rounds - entry.mix + entry.delay);
    }
    track.queued.push_back(std::move(entry));
}

// Forgets the track's values and slots as well, because the next Apply would otherwise reset them
// to rest and the pose would not stay.
void Puppet::ClearTrack(int number) {
    auto track = tracks.find(number);
    if (track == tracks.end()) return;
    for (auto& entry : track->second.playing) {
        if (!entry.animation) continue;
        for (auto& move : entry.animation->moves) std::erase(driven, move.value);
        for (auto& change : entry.animation->changes)
            for (auto& showing : change.second.showings) std::erase(shownByTrack, showing.first);
    }
    tracks.erase(track);
}

void Puppet::ClearTracks() {
    while (!tracks.empty()) ClearTrack(tracks.begin()->first);
}

// The view points into the entry, so it holds only while that entry plays. An empty animation has
// an empty name and reads as nothing playing.
std::string_view Puppet::Playing(int number) const {
    auto track = tracks.find(number);
    return track == tracks.end() || track->second.playing.empty() ? ""
                                                                  : std::string_view(track->second.playing.back().name);
}

bool Puppet::IsLooping(int number) const { return !Playing(number).empty() && tracks.at(number).playing.back().loop; }

// Needs an animation, so callers test for null first. At time 5 with length 2, a loop is at 1 and
// a one-shot stays at 2.
float Puppet::Entry::LocalTime() const {
    return loop && animation->length > 0 ? std::fmod(time, animation->length) : std::min(time, animation->length);
}

void Puppet::Advance(float seconds) {
    seconds *= timeScale;
    lifeTime += seconds;
    std::vector<std::string> events;
    for (auto& [number, track] : tracks) AdvanceTrack(track, seconds, events);
    // Handlers run after the pose is complete and the tracks have been walked, so they see the new
    // pose and may start or clear animations.
    Apply();
    for (auto& event : events)
        if (onEvent) onEvent(event);
}

void Puppet::AdvanceTrack(Track& track, float seconds, std::vector<std::string>& events) {
    if (track.playing.empty()) return;
    for (auto& entry : track.playing) entry.time += seconds;

    auto raise = [&](const Entry& entry, float from) {
        if (!entry.animation) return;
        float length = entry.animation->length;
        bool isRepeated = entry.loop && length > 0;
        // Goes through each round that the step touches. With length 2 and a step from 1.9 to 2.1,
        // an event at 0.05 is found in the second round, at 2.05.
        for (float round = isRepeated ? std::floor(from / length) : 0; round * length <= entry.time; ++round) {
            // The start counts and the end does not, so an event on the border of two steps is
            // raised once, by the later one.
            for (auto& [time, event] : entry.animation->events)
                if (float at = round * length + time; from <= at && at < entry.time) events.push_back(event);
            if (!isRepeated) break;
        }
    };
    // Only the current entry raises events; those fading out are silent.
    raise(track.playing.back(), track.playing.back().time - seconds);

    while (!track.queued.empty() && track.playing.back().time >= track.queued.front().delay) {
        Entry next = std::move(track.queued.front());
        track.queued.pop_front();
        // The new entry takes over the time by which the step overshot: due at 1.5 and reached at
        // 1.6, it starts at 0.1. Its events are then raised from 0, and a long step can start
        // several entries in turn.
        next.time = track.playing.back().time - next.delay;
        Start(track, std::move(next));
        raise(track.playing.back(), 0);
    }
    auto& playing = track.playing;
    // From the newest back, the first entry that has faded in completely hides all before it. The
    // oldest has nothing before it and needs no test.
    for (size_t i = playing.size(); i-- > 1;)
        if (playing[i].time >= playing[i].mix) {
            playing.erase(playing.begin(), playing.begin() + long(i));
            break;
        }
}

// The pose

void Puppet::Apply() {
    const int colors = data->ColorOf(0);
    // At rest a bone value is an offset of 0 and a colour value is a factor of 1.
    auto rest = [&](int value) { values[value] = value < colors ? 0.f : 1.f; };
    // Resets what tracks drove last time, so that values no longer animated return to rest. What
    // code set and no track drove is left alone.
    for (int value : driven) rest(value);
    driven.clear();
    for (auto& [number, track] : tracks)
        for (auto& entry : track.playing)
            if (entry.animation)
                for (auto& move : entry.animation->moves) {
                    // Mixing starts from rest and not from the previous result, or fades would
                    // build up from frame to frame.
                    rest(move.value);
                    driven.push_back(move.value);
                }

    order.clear();
    const auto shownBefore = std::exchange(shownByTrack, {});
    // The map is sorted by track number, so higher tracks come later and win.
    for (auto& [number, track] : tracks) {
        Mix(track, values);
        Change(track);
    }
    // Slots that an animation showed last time but not now go back to their resting look.
    for (int slot : shownBefore)
        if (!std::ranges::count(shownByTrack, slot)) Show(slot, looks[slot].rest);
    PlaceBones();
}

/// A mirrored foot turns over half-way: in between it would be as thin as a splinter. The root turns like a card.
static float Blend(int value, float from, float to, float part) {
    const int channel = value % BoneValues;
    // Scales are offsets from 1, so the product is negative when the two scales differ in sign.
    // From 0 to -2, half-way would give -1, a scale of zero. Values below BoneValues belong to
    // bone 0, the root. Colours from 0 to 1 cannot pass the sign test.
    const bool turnsOver = value >= BoneValues && (channel == ScaleX || channel == ScaleY) && (1 + from) * (1 + to) < 0;
    return Mix(from, to, turnsOver ? std::round(part) : part);
}

/// Lays the track's animations over the pose below it, from the oldest that still fades to the newest.
void Puppet::Mix(const Track& track, std::vector<float>& pose) {
    if (track.playing.size() == 1) {  // nothing fades: nearly every frame
        auto& entry = track.playing[0];
        if (!entry.animation) return;
        const float time = entry.LocalTime();
        for (auto& move : entry.animation->moves) pose[move.value] = move.base + move.curve.At(time);
        return;
    }
    std::vector<std::pair<int, float>> below;  // what the older ones moved, and where it stood without them
    for (size_t i = 0; i < track.playing.size(); ++i) {
        auto& entry = track.playing[i];
        // The oldest entry counts in full, since there is nothing left to fade it from.
        float part = i == 0 || entry.mix <= 0 ? 1 : Eased(std::min(1.f, entry.time / entry.mix));
        auto moves = [&](int value) {
            return entry.animation && std::any_of(entry.animation->moves.begin(), entry.animation->moves.end(),
                                                  [&](auto& move) { return move.value == value; });
        };
        // What older entries moved and this one does not returns to its base: an angle of 40 over
        // a base of 0 stands at 20 when half faded.
        for (auto [value, base] : below)
            if (!moves(value)) pose[value] = Blend(value, pose[value], base, part);
        if (!entry.animation) continue;
        float time = entry.LocalTime();
        for (auto& move : entry.animation->moves) {
            bool isKnown = std::any_of(below.begin(), below.end(), [&](auto& one) { return one.first == move.value; });
            // Notes the value before the first entry changes it, so the base includes lower tracks
            // but nothing of this one.
            if (!isKnown) below.emplace_back(move.value, pose[move.value]);
            pose[move.value] = Blend(move.value, pose[move.value], move.base + move.curve.At(time), part);
        }
    }
}

/// What slots show does not fade: the newest animation decides.
void Puppet::Change(const Track& track) {
    if (track.playing.empty() || !track.playing.back().animation) return;
    auto& entry = track.playing.back();
    float time = entry.LocalTime();
    std::map<int, const std::string*> now;
    for (auto& [at, pose] : entry.animation->changes) {
        // Relies on changes sorted by time. Later ones overwrite earlier ones per slot, so a jump
        // in time still gives the right look.
        if (at > time) break;
        for (auto& [slot, name] : pose.showings) now[slot] = &name;
        for (auto& one : pose.order) order.push_back(one);
    }
    for (auto& [slot, name] : now) {
        Show(slot, *name);
        shownByTrack.push_back(slot);
    }
}

void Puppet::PlaceBones() {
    // Breathing is added to a copy; added to `values` itself, it would pile up on values that no
    // track resets.
    living = values;
    if (life)
        for (auto& move : life->moves)
            living[move.value] += move.base + move.curve.At(std::fmod(lifeTime, life->length));
    data->PlaceBones(living, held, places);
}

// Only the origin is a distance in pixels; the axes keep their scale.
Affine Puppet::Place(int bone) const {
    Affine place = places[bone];
    place.origin = place.origin / data->pixelsPerUnit;
    return place;
}

// Looks

bool Puppet::SetSkin(std::string_view name) {
    static const Skin bare;
    auto found = name.empty() ? &bare : data->FindSkin(name);
    if (!found) return Unknown("skin", name);
    SetSkin(*found);
    return true;
}

void Puppet::SetSkin(Skin worn) {
    skin = std::move(worn);
    Dress();
}

bool Puppet::ChangeSkin(std::string_view name) {
    if (!SetSkin(name)) return false;
    Rest();
    return true;
}

std::vector<std::string> Puppet::SetSkins(std::string name, const std::vector<std::string>& merged) {
    Skin worn(std::move(name));
    std::vector<std::string> unknown;
    // Unknown skins are skipped, and the others are still worn.
    for (auto& one : merged) {
        if (auto found = data->FindSkin(one))
            worn.Add(*found);
        else
            unknown.push_back(one);
    }
    for (auto& one : unknown) Unknown("skin", one);
    SetSkin(std::move(worn));
    return unknown;
}

bool Puppet::Wear(std::string_view kind, std::string_view what) {
    auto found = data->FindClothing(kind, what);
    if (found)
        PutOn(*found);
    else
        LogError("there is no '" + std::string(kind) + ": " + std::string(what) + "'");
    return found.has_value();
}

void Puppet::PutOn(const Skin& worn) {
    // The skin lies over the clothes in Dress, so its pieces on the same slots would hide what is
    // being put on.
    for (auto& piece : worn.pieces)
        std::erase_if(skin.pieces, [&](auto& covering) { return covering.slot == piece.slot; });
    clothes.Add(worn);
    Dress();
}

/// False when the slot is no look, or has none of this name.
bool Puppet::TakeLook(std::string_view slot, std::string_view name) {
    auto looks = data->looks->find(slot);
    if (looks == data->looks->end()) return false;
    auto look = looks->second.find(name);
    if (look == looks->second.end()) return false;
    PutOn(look->second);
    return true;
}

/// Slots that code or an animation changed keep what they show.
void Puppet::Dress() {
    // Layers from the bottom: the slot's own setting, then the clothes, then the skin. For pieces
    // on one slot the last wins.
    Skin now = clothes;
    now.Add(skin);
    std::vector<Look> resting(looks.size());
    for (size_t slot = 0; slot < looks.size(); ++slot) resting[slot].shows = data->slots[slot].shows;
    for (auto& piece : now.pieces) {
        resting[piece.slot].shows = piece.shows;
        resting[piece.slot].inks = piece.inks;
    }
    for (int slot = 0; slot < int(looks.size()); ++slot) {
        auto& look = looks[slot];
        auto& rest = resting[slot];
        rest.inks.insert(rest.inks.begin(), now.inks.begin(), now.inks.end());  // its own come later and win
        // Compared before `rest` is replaced; afterwards a slot at rest could not be told from a
        // changed one.
        bool isAtRest = look.shows == look.rest;
        // Drawings are made per set of inks, so new inks need new art even under the same name.
        if (look.inks != rest.inks) look.isFound = false;
        look.inks = std::move(rest.inks);
        look.rest = rest.shows;
        if (isAtRest) Show(slot, look.rest);
    }
}

void Puppet::Show(int slot, const std::string& name) {
    if (looks[slot].shows == name) return;
    looks[slot].shows = name;
    looks[slot].isFound = false;
}

void Puppet::FindArt(int slot) const {
    auto& look = looks[slot];
    // Set before the search, so that a missing picture is logged once and not on each draw.
    look.isFound = true;
    auto attachment = look.shows.empty() ? std::nullopt : data->FindAttachment(slot, look.shows);
    look.art = nullptr;
    if (!attachment) return;
    look.place = Affine::Turned(attachment->angle, {1, 1}, attachment->at);
    // Width 0 marks an SVG drawing, which takes the inks and its frame from its viewBox. Other
    // pictures ignore inks and are sized by their width: 2 wide from 400 by 200 pixels is 1 high.
    if (attachment->width == 0) {
        auto drawing = FindDrawing(attachment->art, look.inks);
        look.art = drawing.art;
        look.frame = drawing.frame;
    } else if ((look.art = Art::Find(attachment->art, data->folder))) {
        Vector2 natural = look.art->NaturalSize();
        look.frame = Rect::Around({}, {attachment->width, attachment->width * natural.y / natural.x});
    }
    if (!look.art) LogError("there is no picture '" + attachment->art + "'");
}

bool Puppet::SetAttachment(std::string_view slot, std::string_view attachment) {
    // A look of this name comes before slots of the same name.
    if (TakeLook(slot, attachment)) return true;
    auto slots = data->FindSlots(slot);
    std::string name(attachment);
    for (int one : slots) {
        if (!name.empty() && !data->FindAttachment(one, name)) return Unknown("attachment", name);
        Show(one, name);
    }
    return !slots.empty() || Unknown("slot", slot);
}

bool Puppet::SetSlotAlpha(std::string_view slot, float alpha) {
    // A look answers by changing clothes, through its `shown` or `hidden` variant, so a partial
    // alpha counts as shown.
    if (TakeLook(slot, alpha > 0 ? "shown" : "hidden")) return true;
    auto slots = data->FindSlots(slot);
    // Alpha is the last of the slot's four values.
    for (int one : slots) values[data->ColorOf(one) + 3] = alpha;
    return !slots.empty() || Unknown("slot", slot);
}

Color Puppet::SlotColor(std::string_view slot) const {
    auto slots = data->FindSlots(slot);
    if (slots.empty()) return {};
    const float* color = &values[data->ColorOf(slots[0])];
    return {color[0], color[1], color[2], color[3]};
}

std::string_view Puppet::Showing(std::string_view slot) const {
    auto slots = data->FindSlots(slot);
    return slots.empty() ? "" : std::string_view(looks[slots[0]].shows);
}

void Puppet::SetColor(int slot, Color color) {
    float parts[] = {color.r, color.g, color.b, color.a};
    std::copy(std::begin(parts), std::end(parts), values.begin() + data->ColorOf(slot));
}

void Puppet::SetAllSlotsAlpha(float alpha) {
    for (int slot = 0; slot < int(looks.size()); ++slot) values[data->ColorOf(slot) + 3] = alpha;
}

void Puppet::RestBones() {
    // Clears the bones' part only; colours begin at ColorOf(0).
    std::fill(values.begin(), values.begin() + data->ColorOf(0), 0.f);
    PlaceBones();
}

void Puppet::RestSlots() {
    // Uses the resting look from Dress, so clothes and skin stay on.
    for (int slot = 0; slot < int(looks.size()); ++slot) {
        SetColor(slot, {});
        Show(slot, looks[slot].rest);
    }
}

std::vector<Puppet::Piece> Puppet::Pieces() const {
    std::vector<int> changed;
    if (!order.empty()) changed = data->order;
    for (auto [slot, upon] : order) {
        std::erase(changed, slot);
        // Puts the slot directly in front of the other: with 1, 2, 3 from back to front, the pair
        // 1 upon 3 gives 2, 3, 1. Pairs apply in turn, each on the result of the last.
        changed.insert(std::find(changed.begin(), changed.end(), upon) + 1, slot);
    }
    const std::vector<int>& backToFront = order.empty() ? data->order : changed;
    auto scaled = [](Vector2 by) { return Affine{{by.x, 0}, {0, by.y}, {}}; };
    const Affine toUnits = scaled(Vector2{1, 1} / data->pixelsPerUnit);
    std::vector<Piece> pieces;
    pieces.reserve(backToFront.size());
    for (int slot : backToFront) {
        auto& look = looks[slot];
        const float* color = &values[data->ColorOf(slot)];
        // Invisible slots are passed over before FindArt, so their art is not loaded until it is
        // needed.
        if (color[3] <= 0 || look.shows.empty()) continue;
        if (!look.isFound) FindArt(slot);
        if (!look.art) continue;
        int bone = data->slots[slot].bone;
        // Read from the right: the art is placed on the bone, stretched with it, moved to the
        // bone's place and only then scaled from pixels to units. Stretch comes from `living`, so
        // that it includes breathing.
        Affine place = toUnits * places[bone] * scaled(data->StretchOf(bone, living)) * look.place;
        pieces.push_back(
            {slot, look.art, look.frame, place, {color[0], color[1], color[2], color[3]}, data->SwellOf(bone, living)});
    }
    return pieces;
}
