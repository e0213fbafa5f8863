/*
 * Looks names up in a figure's data and reports those it lacks, with near matches, as problems at
 * a given place in the data. Each check passes when its lookup succeeds; otherwise it gathers
 * candidates from the matching lists and hands them to Report.
 */
#include "engine/animation/figure_names.h"

#include "engine/animation/skeleton.h"

// Only a reference to `where` is kept, so the data must outlive this object.
FigureNames::FigureNames(std::shared_ptr<const SkeletonData> figure, const Data& where)
    : figure(std::move(figure)), where(where) {}
FigureNames::FigureNames(const Skeleton* skeleton, const Data& where)
    : FigureNames(skeleton ? skeleton->who.data : nullptr, where) {}

void FigureNames::Report(std::string_view what, std::string_view name, const Nearest& nearest) const {
    Reader::Problem(where,
                    "the character has no " + std::string(what) + " '" + std::string(name) + "'" + nearest.Question());
}

/// Among bones or slots.
static Nearest NearestIn(const auto& parts, std::string_view name) {
    Nearest nearest(name);
    for (auto& part : parts) nearest.Offer(part.name);
    return nearest;
}

// Dereferences the figure, so callers test it first.
Nearest FigureNames::NearestSlot(std::string_view name) const {
    return NearestIn(figure->slots, name).Among(*figure->looks);
}

void FigureNames::CheckAnimation(std::string_view name) const {
    if (figure && !name.empty() && !figure->FindAnimation(name))
        Report("animation", name, Nearest(name).Among(*figure->animations).Among(figure->otherNames));
}

void FigureNames::CheckSkin(std::string_view name) const {
    if (figure && !name.empty() && !figure->FindSkin(name)) Report("skin", name, Nearest(name).Among(figure->skins));
}

void FigureNames::CheckSlot(std::string_view name) const {
    if (figure && !name.empty() && !figure->looks->contains(name) && figure->FindSlots(name).empty())
        Report("slot", name, NearestSlot(name));
}

void FigureNames::CheckBone(std::string_view name) const {
    if (figure && !name.empty() && figure->FindBone(name) < 0) Report("bone", name, NearestIn(figure->bones, name));
}

void FigureNames::CheckAttachment(std::string_view slot, std::string_view attachment) const {
    if (!figure || slot.empty()) return;
    auto looks = figure->looks->find(slot);
    if (looks != figure->looks->end() && looks->second.contains(attachment)) return;
    auto slots = figure->FindSlots(slot);
    // A name unknown both as a slot and as a look is reported as a slot; past this point the
    // attachment is to blame.
    if (slots.empty() && looks == figure->looks->end()) return Report("slot", slot, NearestSlot(slot));
    // An empty attachment clears a slot, so it fits each of them.
    auto canShow = [&](int one) { return attachment.empty() || figure->FindAttachment(one, attachment); };
    // all_of is true for an empty list, so a look with no slots of its name needs the first test
    // to be reported.
    if (slots.empty() || !std::ranges::all_of(slots, canShow)) Report("attachment", attachment, Nearest(attachment));
}

void FigureNames::CheckClothing(std::string_view kind, std::string_view what) const {
    if (figure && !what.empty() && !figure->FindClothing(kind, what))
        Report(kind, what, Nearest(what).Among(figure->Variants(kind)));
}

// A lone value counts as argument 0. The view points into `arguments` and must not outlive it.
std::string_view FigureNames::Argument(const Data& arguments, size_t index) {
    if (arguments.kind != Data::List) return index == 0 ? std::string_view(arguments.text) : "";
    return index < arguments.items.size() ? std::string_view(arguments.items[index].text) : "";
}
