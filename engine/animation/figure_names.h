// For the data check: reports the names that a figure does not know, with file and line.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/nearest.h"

class Data;
class Skeleton;
class SkeletonData;

/// Passes empty names, and all names when there is no figure.
class FigureNames {
  public:
    FigureNames(std::shared_ptr<const SkeletonData> figure, const Data& where);
    FigureNames(const Skeleton* skeleton, const Data& where);

    void CheckAnimation(std::string_view name) const;
    void CheckSkin(std::string_view name) const;
    void CheckSlot(std::string_view name) const;
    void CheckBone(std::string_view name) const;
    void CheckAttachment(std::string_view slot, std::string_view attachment) const;
    void CheckClothing(std::string_view kind, std::string_view what) const;

    /// The text of a call's argument, whether it is written alone or in a list; empty when it is missing.
    static std::string_view Argument(const Data& arguments, size_t index);

  private:
    Nearest NearestSlot(std::string_view name) const;
    void Report(std::string_view what, std::string_view name, const Nearest& nearest) const;

    std::shared_ptr<const SkeletonData> figure;
    const Data& where;
};
