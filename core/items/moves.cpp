/*
 * Turns the moves that an author wrote, such as `drag Cup to Girl`, into data for objects and
 * components, as if he had written those himself. Page lays out the areas of pictures, collects
 * the names of dragged things, and then splits each move into verb, things and place for the
 * method of that verb. New objects gather in `laidOut`, and fields for named things in `things`,
 * where several moves can add to one component. Objects() joins both into one list. Acts does the
 * like for named lists of steps.
 */
#include "core/items/moves.h"

#include <map>
#include <set>

#include "core/acting/given.h"
#include "core/items/item_bases.h"
#include "core/items/pressable.h"
#include "core/level/staged_level.h"

namespace Acting {
namespace {

// Data as an author would have written it

/// Where data is expected, a text will do.
struct Value : Data {
    Value(const Data& data) : Data(data) {}
    Value(const std::string& words) : Data{.kind = Text, .text = words} {}
    Value(const char* words) : Value(std::string(words)) {}
};

// Value adds no fields to Data, so nothing is lost when the items are copied into a list of Data.
Data List(const std::vector<Value>& items) { return {.kind = Data::List, .items = {items.begin(), items.end()}}; }

// names[i] belongs to items[i], and the order of adding is kept: Answer and AddItem reach for a
// field by its index. A name that is there already is not noticed here, so GiveHint and Answer ask
// Has first.
void Add(Data& map, const std::string& name, const Value& value) {
    map.names.push_back(name);
    map.items.push_back(value);
}
Data Map(const std::vector<std::pair<std::string, Value>>& fields = {}) {
    Data map{.kind = Data::Map};
    for (auto& [name, value] : fields) Add(map, name, value);
    return map;
}

/// What he has not written himself stands where he wrote the move.
Data Placed(Data data, const Data& where) {
    // Data with a file has its place already. The walk stops there, so the author's own lines
    // inside made-up data keep their file and line when a problem is reported.
    if (data.file) return data;
    data.file = where.file;
    data.line = where.line;
    for (auto& item : data.items) item = Placed(item, where);
    return data;
}

// Lines: `{hint: hint_1, takes: Drinks}`, or only what happens

bool HasHint(const Data& line) { return line.Has("hint"); }
bool IsTaken(const Data& line) { return line.Has("takes"); }
/// Objects are written with a capital.
bool IsField(const std::string& name) {
    // Read tells a single line from a map of conditions by this. `takes` is a field; `Opens` is
    // none because of its capital, and `not Opens` because of its space. A condition of one
    // lower-case word would therefore be read as a field.
    return name != "else" && std::ranges::all_of(name, [](unsigned char letter) { return std::isalpha(letter); }) &&
           std::islower(static_cast<unsigned char>(name[0]));
}
bool IsLine(const Data& written) { return written.kind != Data::Map || std::ranges::any_of(written.names, IsField); }
/// What happens where nothing is taken.
const Data& AnswerOf(const Data& line) {
    return line.kind != Data::Map ? line : line[IsTaken(line) ? "refuses" : "then"];
}
// The conditions stay as names and each line shrinks to its answer: `{Opens: {hint: hint_1, then:
// A}, else: B}` becomes `[When: {Opens: A, else: B}]`.
Data FirstAnswer(const Data& lines) {
    Data answers = lines;
    // AnswerOf can return a reference into `line` itself, so the answer is copied out before the
    // assignment replaces what holds it.
    for (auto& line : answers.items) line = Data(AnswerOf(line));
    return List({Map({{"When", answers}})});
}

/// What stands before and behind the first of these words.
std::pair<std::string, std::string> Cut(const std::string& text, std::string_view at) {
    // Without a match find gives npos, so both limits fall back to the size: "tap" cut at a space
    // is "tap" and an empty text.
    const size_t end = std::min(text.size(), text.find(at));
    return {text.substr(0, end), text.substr(std::min(text.size(), end + at.size()))};
}

/// `Cup, Jug`
std::vector<std::string> Names(const std::string& list) {
    std::vector<std::string> names;
    // `Cup, Jug` gives Cup, then Jug with nothing behind it, and the empty name after that ends
    // the loop. An empty list gives no names.
    for (auto rest = Cut(list, ", "); !rest.first.empty(); rest = Cut(rest.second, ", ")) names.push_back(rest.first);
    return names;
}

class Page {
  public:
    Page(const Object& place, const Data& moves) : place(place), areas(moves["areas"]) {
        // The areas of pictures are laid out before the moves are read, because what the moves add
        // there is written as a change of these objects and has to come later in the list.
        for (size_t i = 0; i < areas.names.size(); ++i)
            if (IsPart(areas.names[i])) AddPlace(areas.names[i], areas.items[i]);
        // The dragged things must be known before the first move is read: Tap and Drag ask
        // IsDragged, and the line that drags a thing may stand further down.
        for (auto& move : moves.names)
            if (const Words words(move); words.verb == "drag") dragged.insert(words.things.begin(), words.things.end());
        for (size_t i = 0; i < moves.names.size(); ++i)
            if (moves.names[i] != "areas") Read(moves.names[i], moves.items[i]);
    }

    Data Objects() const {
        // New objects come before the changes, since a change can name one of them, such as the
        // `GirlArea` that AreaFor lays out and Answer then fills.
        Data all{.kind = Data::List, .items = laidOut};
        for (auto& [name, thing] : things) {
            std::vector<Value> components;
            for (auto& component : thing.components) components.emplace_back(Map({component}));
            all.items.push_back(Placed(Map({{"change", name}, {"components", List(components)}}), thing.where));
        }
        return all;
    }

  private:
    /// What the moves add to something that is there: fields by component.
    struct Thing {
        Data where;
        std::map<std::string, Data> components;
    };

    /// `drag Cup, Jug to Girl`
    struct Words {
        explicit Words(const std::string& move) {
            std::string what;
            std::tie(verb, what) = Cut(move, " ");
            isElsewhere = verb == "drag" && what.ends_with(" elsewhere");
            // `swipe Cord down` is cut at the space into Cord and down, `drag Cup elsewhere`
            // leaves the place empty, and `drag Cup, Jug to Girl` gives two things and Girl. `tap
            // Bell` has no ` to `, so all of it is names.
            const auto [names, place] = Cut(what, verb == "swipe" ? " " : isElsewhere ? " elsewhere" : " to ");
            things = Names(names);
            where = place;
        }
        std::string verb, where;
        std::vector<std::string> things;
        bool isElsewhere = false;
    };

    void Read(const std::string& move, const Data& written) {
        const Words words(move);
        if (words.verb == "when") return When(Cut(move, " ").second, written);
        // Each thing reads its own version of the lines, with its name given as `thing`. A single
        // line is wrapped as `else`, so that the methods below always get a map from conditions to
        // lines.
        for (auto& thing : words.things) {
            const Data own = Give(written, Map({{"thing", thing}}));
            const Data lines = IsLine(own) ? Placed(Map({{"else", own}}), written) : own;
            const auto rest = std::ranges::find(lines.names, "else");
            if (rest != lines.names.end() && rest + 1 != lines.names.end())
                Reader::Problem(lines.items.back(), "this line comes after `else`, and never counts");
            Read(move, words, thing, lines);
        }
    }
    void Read(const std::string& move, const Words& words, const std::string& thing, const Data& lines) {
        const auto& [verb, where, things, isElsewhere] = words;
        // Drag goes first because it checks for repeated moves by itself, for each pair of thing
        // and place: `drag Cup to Girl, Boy` and `drag Cup to Boy` meet at Boy.
        if (verb == "drag" && !where.empty()) return Drag(thing, Names(where), lines);
        const std::string to = isElsewhere ? " elsewhere" : where.empty() ? "" : " " + where;
        CheckOnce(verb + " " + thing + to, lines);
        for (size_t i = 0; i < lines.names.size(); ++i) CheckAnswer(lines.items[i], lines.names[i]);
        if (isElsewhere) return DragElsewhere(thing, lines);
        if (verb == "tap") return Tap(thing, lines);
        if (verb == "touch") return Touch("Acting::Locked", thing, lines);
        if (verb == "press") return Press<Pressable>(thing, lines, "Pressable", "PressActions");
        if (verb == "pull") return Press<Pullable>(thing, lines, "Pullable", "PulledActions");
        if (verb == "swipe" && !where.empty()) return Swipe(thing, where, lines);
        Reader::Problem(lines,
                        "'" + move + "' is no move, such as `drag Cup to Girl`, `tap Bell` or `swipe Cord down`");
    }

    void CheckOnce(const std::string& move, const Data& written) {
        if (!known.insert(move).second) Reader::Problem(written, "'" + move + "' is written twice");
    }
    static void CheckFields(const Data& line, std::initializer_list<std::string_view> known) {
        for (auto& name : line.names)
            if (std::ranges::find(known, name) == known.end())
                Reader::Problem(line, "'" + name + "' means nothing here" + Nearest(name).Among(known).Question());
    }

    /// Of a line where nothing is taken.
    static void CheckAnswer(const Data& line, const std::string& condition) {
        CheckFields(line, {"then", "hint", "hintIf"});
        // A hint takes the condition of its line as its `hintIf`, but `else` names no state that
        // would tell when the step is done.
        if (HasHint(line) && !line.Has("hintIf") && condition == "else")
            Reader::Problem(line["hint"], "when is this step done? Begin its line with that, such as `not Opens:`");
    }

    template <class Base>
    Base* Find(const std::string& name) const {
        auto object = place.FindBelow(name);
        return object ? object->Get<Base>() : nullptr;
    }
    Data& ComponentOf(const std::string& name, const std::string& component, const Data& where) {
        // try_emplace leaves an existing entry alone, so all moves of a thing share its
        // components, and `where` stays that of the first move. The returned reference stays valid
        // while more is added, as both maps are std::map.
        auto& thing = things.try_emplace(name, Thing{.where = where}).first->second;
        return thing.components.try_emplace(component, Map()).first->second;
    }
    /// Of the item that the thing is already, or else is to be.
    template <class Base>
    Data& ItemOf(const std::string& name, const Data& where, const std::string& otherwise = {}) {
        // A component that is there is named by its real class, which may be derived from Base, so
        // the fields are meant for it and not for a second item. `otherwise` may be left out only
        // where the caller has found the component already, as Tap does.
        auto known = Find<Base>(name);
        if (!known) CheckTouchable(name, where);
        return ComponentOf(name, known ? ClassDescription::Of(*known)->name : otherwise, where);
    }

    bool IsDragged(const std::string& name) const { return dragged.contains(name) || Find<BaseDraggableObject>(name); }
    void CheckTouchable(const std::string& name, const Data& where) const {
        // A name without an object passes, because it can be an area of a picture.
        auto object = place.FindBelow(name);
        if (object && !object->Get<Collider>())
            Reader::Problem(where, "'" + name + "' can be touched only with a `collider:`");
    }
    /// Whether it is an area of a picture, and no object.
    bool IsPart(const std::string& name) const { return !place.FindBelow(name) && areas.Has(name); }

    // Hints

    static void GiveHint(Data& item, const Data& line, const std::string& condition) {
        if (!HasHint(line)) return;
        if (item.Has("hint")) Reader::Problem(line["hint"], "its item has a hint already, of another line");
        Add(item, "hint", line["hint"]);
        // The line's own `hintIf` counts before the condition that the caller offers.
        Add(item, "hintIf", line.Has("hintIf") ? line["hintIf"] : Value(condition));
    }
    /// Of steps that no item stands for.
    void AddHints(const Data& lines, const std::vector<Value>& hand) {
        for (size_t i = 0; i < lines.names.size(); ++i) {
            const Data& line = lines.items[i];
            // The hint of a line with `takes` is left out here, since Describe gives it to an
            // item.
            if (!HasHint(line) || IsTaken(line)) continue;
            Data step = Map({{"hand", List(hand)}});
            GiveHint(step, line, lines.names[i]);
            LayOut(Map({{"object", line["hint"]}, {"components", List({Map({{"StepHint", step}})})}}), line);
        }
    }

    // Moves

    void LayOut(const Data& object, const Data& where) { laidOut.push_back(Placed(object, where)); }

    void When(const std::string& condition, const Data& steps) {
        const Data reaction = Map({{"condition", condition}, {"steps", InSteps(steps)}});
        LayOut(Map({{"object", "when " + condition}, {"components", List({Map({{"Whenever", reaction}})})}}), steps);
    }

    /// A case of `refuses:` or `wrongDrop:` for each line that has an answer. Where a target may take the thing, `move`
    /// has the lines: another one does not answer for the first.
    void Answer(const std::string& who, const std::string& component, const std::string& other, const Data& lines,
                const std::string& move = {}) {
        std::vector<Value> cases;
        for (size_t i = 0; i < lines.names.size(); ++i) {
            // For the lines `Opens: {takes: Drinks}` and `else: Talk` of `drag Cup to Girl`, the
            // second case holds while `shown CupToGirl2`. Describe builds the same names from the
            // move and the line's number, counted from 1, so both must be changed together.
            const std::string holds = move.empty() ? lines.names[i] : "shown " + move + std::to_string(i + 1);
            if (const Data& answer = AnswerOf(lines.items[i]); answer.kind)
                cases.emplace_back(Placed(Map({{other, InSteps(answer)}, {"onlyIf", holds}}), lines.items[i]));
        }
        if (cases.empty()) return;
        // An object with an entry in `areas` answers through a child that has this area. A part of
        // a picture is such an area itself, and a wrong drop belongs to the dragged thing, so
        // these need no child.
        const bool hasArea = component == refuses && areas.Has(who) && !IsPart(who);
        Data& fields = ComponentOf(hasArea ? AreaFor(who, lines) : who, component, lines);
        if (!fields.Has("cases")) Add(fields, "cases", List({}));
        // `cases` is field 0: nothing but this method writes to these two components, and it adds
        // `cases` first.
        std::ranges::copy(cases, std::back_inserter(fields.items[0].items));
    }

    /// What gives the answers there, where its area is not that of the thing itself.
    std::string AreaFor(const std::string& where, const Data& lines) {
        const std::string name = where + "Area";
        // The set of moves also remembers the areas made. They cannot be mistaken for moves, whose
        // entries have a space after the verb. Later calls for the same place just get the name,
        // so the area is laid out once.
        if (!known.insert(name).second) return name;
        Data area = Map({{"object", name}, {"components", List({Map({{"SortingGroup", Map({{"order", "60"}})}})})}});
        PutInto(where, area, true);
        LayOutAt(where, area, lines);
        return name;
    }

    void DragElsewhere(const std::string& what, const Data& lines) {
        // Called for what it does, not for its result: it enters the thing as draggable even if no
        // field is added.
        ItemOf<BaseDraggableObject>(what, lines, "Item::ItemDrag");
        Answer(what, "Acting::WrongDrop", "else", lines);
        AddHints(lines, {});
    }

    void Drag(const std::string& what, const std::vector<std::string>& places, const Data& lines) {
        const bool isAnything = what == "anything";
        for (auto& where : places) {
            const bool isItem = Find<BaseDroppableObject>(where), isFirst = &where == &places.front();
            CheckOnce("drag " + what + " to " + where, lines);
            for (size_t i = 0; i < lines.names.size(); ++i)
                CheckDrag(lines.items[i], lines.names[i], what, where, isItem);
            const Move move{what + "To" + where, what, where, lines};
            const bool isTaken = std::ranges::any_of(lines.items, IsTaken);
            // The answers are entered for any thing, but the target below only where a line takes
            // it. Without such a line there is no PlayerMove whose shown line could be asked, so
            // the plain conditions count.
            Answer(where, refuses, isAnything ? "else" : what, lines, isTaken ? move.name : "");
            if (isAnything) continue;
            Data& thing = ItemOf<BaseDraggableObject>(what, lines, "Item::ItemDrag");
            if (isFirst) AddHints(lines, {what, where});
            if (!isTaken) continue;
            Data target = Map({{"takes", what}}), told = Map();
            if (IsDragged(where)) Add(target, "takesFor", where);  // it can be brought to the thing, too
            // A step at several places is one step: the thing has its hint, as it has for a target that is an item.
            Data& hinted = !isItem && places.size() == 1 ? target : isFirst ? thing : told;
            // For Cup at Girl and Boy, the thing gets the hint with `shown CupToGirl1`. At Boy the
            // hint is written into `told` and dropped, since a second one on the thing would be
            // reported as a problem.
            isItem ? AddTo(move, hinted) : AddItem(move, "Item::ItemDrop", target, hinted);
        }
    }

    void CheckDrag(const Data& line, const std::string& condition, const std::string& what, const std::string& where,
                   bool isItem) const {
        const bool isNeverTaken = what == "anything" || Find<Item::LooseDrag>(what);
        if (IsTaken(line) && isNeverTaken)
            Reader::Problem(line, "nobody can take '" + what + "': write `then:`");
        else if (IsTaken(line))
            CheckFields(line, {"takes", "hint", "hintIf", isItem ? "refuses" : "takes"});
        else if (HasHint(line) && !isNeverTaken)
            Reader::Problem(line, "a step is done when '" + where + "' takes '" + what + "': write `takes:`");
        else
            CheckAnswer(line, condition);
    }

    void Tap(const std::string& what, const Data& lines) {
        // There are three ways: an item that is there gets the lines; a dragged thing, or an
        // object without hints, gets a plain OnTap; a part of a picture or an object with a hint
        // gets an ItemTap of its own, which can carry the hint.
        const Move move{"Tap" + what, {}, what, lines};
        if (Find<BaseTappableObject>(what)) return AddTo(move, ItemOf<BaseTappableObject>(what, lines));
        // An item above a thing to drag would be in the way.
        if (IsDragged(what) || !(IsPart(what) || std::ranges::any_of(lines.items, HasHint)))
            return Touch("Acting::OnTap", what, lines);
        Data item = Map();
        AddItem(move, "Item::ItemTap", item, item);
    }

    /// Answers touches while one of the lines holds.
    void Touch(const std::string& component, const std::string& what, const Data& lines) {
        std::string any;
        // The lines `Opens: A` and `Rings: B` give "Opens or Rings". While neither holds the touch
        // is not answered; otherwise the `When` picks the first answer.
        for (auto& condition : lines.names) any += (any.empty() ? "" : " or ") + condition;
        AddHints(lines, {what});
        Data& fields = ComponentOf(what, component, lines);
        Add(fields, "onlyIf", any);
        Add(fields, "steps", FirstAnswer(lines));
    }

    /// One item has all lines.
    template <class Base>
    void Press(const std::string& what, const Data& lines, const std::string& itemClass, const std::string& steps) {
        Data& item = ItemOf<Base>(what, lines, itemClass);
        Add(item, "needsInput", "true");
        Add(item, steps, FirstAnswer(lines));
        // No PlayerMove is laid out here, so the hint waits for the line's own condition. As all
        // lines share the item, a second line with a hint is reported.
        for (size_t i = 0; i < lines.names.size(); ++i) GiveHint(item, lines.items[i], lines.names[i]);
    }

    void Swipe(const std::string& what, std::string direction, const Data& lines) {
        Data& item = ItemOf<BaseSwipeableObject>(what, lines, "Item::ItemSwipe");
        // `down` becomes `Down`. There is a first letter, because Read comes here only with a
        // direction.
        direction[0] = char(std::toupper(direction[0]));
        Add(item, "swipeDirection", direction);
        AddTo({"Swipe" + what, {}, what, lines}, item);
    }

    // What an item does

    struct Move {
        std::string name, thing, where;  // no thing where that itself is touched
        // Refers to the caller's lines, so a Move must not be kept beyond the call that made it.
        const Data& lines;
    };

    /// An object for each line, of which the first that holds is shown. `hinted` is the item that has the hint.
    Data Describe(const Move& move, Data& hinted, std::vector<Value> components = {}) const {
        std::vector<Value> conditions, objects;
        for (size_t i = 0; i < move.lines.names.size(); ++i) {
            const Data& line = move.lines.items[i];
            const std::string own = move.name + std::to_string(i + 1);
            conditions.emplace_back(move.lines.names[i]);
            // A line that does not take the thing still gets its object, without `onUse`. It has
            // to be shown when its condition holds first, or a later line would take the thing in
            // its stead, and the numbers in Answer would no longer fit.
            Data& object = objects.emplace_back(Map({{"object", own}, {"hidden", "true"}}));
            if (!move.thing.empty() && !IsTaken(line)) continue;
            Add(object, "onUse", InSteps(move.thing.empty() ? AnswerOf(line) : line["takes"]));
            // The hint waits until this line's object is shown, so it keeps quiet while an earlier
            // line holds.
            GiveHint(hinted, line, "shown " + own);
        }
        Data fields = Map({{"lines", List(conditions)}});
        if (!move.thing.empty()) Add(fields, "thing", move.thing);
        if (IsPart(move.where)) Add(fields, "place", move.where);
        components.emplace_back(Map({{"PlayerMove", fields}}));
        return Map({{"object", move.name}, {"components", List(components)}, {"children", List(objects)}});
    }

    /// As a part of what it belongs to: it moves along, and is held and hidden with it.
    void LayOutAt(const std::string& where, const Data& object, const Data& lines) {
        LayOut(Map({{"change", where}, {"children", List({object})}}), lines);
    }

    /// To the item that is there.
    void AddTo(const Move& move, Data& hinted) { LayOutAt(move.where, Describe(move, hinted), move.lines); }

    /// An item for this move alone, with the area of the thing or place.
    void AddItem(const Move& move, const char* itemClass, Data& fields, Data& hinted) {
        const bool isTap = move.thing.empty();
        // Above the things; what is tapped hides no place for others.
        const Data order = Map({{"order", isTap ? "59" : "60"}});
        // Describe has to run before `fields` is copied on the next line: `hinted` can be the same
        // data, as for a tap, and the hint would be missing from the copy.
        Data item = Describe(move, hinted, {Map({{"SortingGroup", order}})});
        // Index 1 is `components` in the map that Describe returns, behind `object` and before
        // `children`.
        item.items[1].items.push_back(Map({{itemClass, fields}}));
        PutInto(move.where, item, !isTap);
        LayOutAt(move.where, item, move.lines);
    }

    /// Areas are written in the scene's own measure.
    static void PutAt(Data& target, const Data& at, const Object& owner) {
        auto pair = [](Vector2 both) { return List({std::to_string(both.x), std::to_string(both.y)}); };
        Vector2 middle;
        Reader reader;
        ReadValue(reader, at, middle);
        const Vector2 scale = owner.WorldScale();
        // The part lies below its owner, so the owner's place and scale are taken out again. For
        // an unturned owner at 10, 0 with a scale of 2, a middle of 14, 0 becomes 2, 0, and the
        // scale of 0.5 keeps the written size true in the scene.
        Add(target, "at", pair(owner.World().Inverse() * middle));
        Add(target, "scale", pair({1 / scale.x, 1 / scale.y}));
    }

    /// Gives a part of the thing or place the area that counts there.
    void PutInto(const std::string& where, Data& part, bool isForThings) const {
        const Data& area = areas[where];
        // An object with a written size gets that size. Otherwise the collider is `like` another
        // one: that of the object which a text names, or that of the place itself, which for a
        // part of a picture is the one from AddPlace.
        const bool isOwn = area.Has("size") && !IsPart(where);
        Data collider =
            isOwn ? Map({{"size", area["size"]}}) : Map({{"like", area.kind == Data::Text ? area : Value(where)}});
        if (isForThings) Add(collider, "enabled", "false");  // until one is dragged
        Add(part, "collider", collider);
        // FindBelow cannot give null here: an area with `at` has an entry in `areas`, and such a
        // name is a part unless an object below the place bears it.
        if (area.Has("at") && !IsPart(where)) PutAt(part, area["at"], *place.FindBelow(where));
    }

    /// An area where nothing is to be seen lies behind everything.
    void AddPlace(const std::string& name, const Data& area) {
        Data collider = Map({{"size", area["size"]}});
        if (area.Has("enabled")) Add(collider, "enabled", area["enabled"]);
        const Data nothing = Map({{"color", "clear"}, {"order", "-1000"}});
        LayOut(Map({{"object", name}, {"at", area["at"]}, {"collider", collider}, {"picture", nothing}}), area);
    }

    static constexpr const char* refuses = "Acting::Refuses";

    // Both refer to what the caller owns; the Page is used up within the one expression in
    // Moves::LayOut.
    const Object& place;
    const Data& areas;
    std::map<std::string, Thing> things;
    std::vector<Data> laidOut;
    std::set<std::string> known;    // moves
    std::set<std::string> dragged;  // things
};
}  // namespace

// Makes an object with `steps` of each named list. On the object of a StagedLevel, a lower-case
// name is a field of the level instead: the list is written as a change of `self`, under the
// level's real class name. Without such a level, lower-case names give objects, too.
Data Acts::LayOut(const Object& place, const Data& lists) {
    Data objects{.kind = Data::List};
    auto level = place.Get<StagedLevel>();
    for (size_t i = 0; i < lists.names.size(); ++i) {
        const std::string& name = lists.names[i];
        const Data& steps = lists.items[i];
        Data list = Map({{"object", name}, {"steps", steps}});
        if (level && std::islower(static_cast<unsigned char>(name[0]))) {  // objects are written with a capital
            const Data own = Map({{ClassDescription::Of(*level)->name, Map({{name, steps}})}});
            list = Map({{"change", "self"}, {"components", List({own})}});
        }
        objects.items.push_back(Placed(list, steps));
    }
    return objects;
}

Data Moves::LayOut(const Object& place, const Data& moves) { return Page(place, moves).Objects(); }

}  // namespace Acting

COMPONENT(Acting::Acts, Component)
SHORT_FORM(Acting::Acts, "acts", acts)
COMPONENT(Acting::Moves, Component)
SHORT_FORM(Acting::Moves, "moves", moves)
