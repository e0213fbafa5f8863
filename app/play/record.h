// What was seen and heard in every frame of a play, and where the finger was. `./dev same` plays the same touches with
// other data, and compares.
#pragma once

#include <functional>
#include <string>

#include "engine/graphics/painter.h"

struct Differences {
    int frames = 0;
    std::string text;  // a line for each stretch of them
};

class Record {
  public:
    Record() { sketch.OnlySum(); }

    /// Call after every frame.
    void AddFrame() { text += Touches() + "|" + Outcome() + "\n"; }
    const std::string& Text() const { return text; }

    /// Plays the touches of a record, a line a frame, whatever lies beneath them now. `savePicture` is called with the
    /// second in which something else begins to be seen or heard, or for each of the given seconds.
    static Differences Repeat(const std::string& text, const std::string& seconds,
                              const std::function<void(const std::string& name)>& savePicture);

  private:
    static std::string Touches();
    std::string Outcome();

    Painter sketch;
    std::string text;
};
